/*
 * Writes combat power as text: a stage's recommendation coloured by how far the party falls short,
 * and the party's own power, drawn anew whenever the component is enabled or the game data
 * changes.
 */
#include "ui/icons/BattlePower.h"

#include "base/Numbers.h"
#include "battle/stats/CombatPower.h"
#include "core/DataManager.h"
#include "core/Global.h"

// One point below is yellow, more is red.
std::string PartyPower::Text(int recommended, int party) {
  // Widened before subtracting, so that no pair of ints can overflow.
  const std::int64_t missing = std::int64_t{recommended} - party;
  // For a recommended 1000, a party of 1000 gets the first colour, 999 the second and 998 the
  // third.
  const char* const color = missing <= 0 ? "#89FF42" : missing == 1 ? "#F5D465" : "#F53252";
  return fmt::format("<color={}>{}</color>", color, Numbers::Format(std::int64_t{recommended}, "n0"));
}

ComponentParts BattlePower::Parts() {
  static constexpr Member fields[] = MEMBERS(BattlePower, BattlePowerText);
  return {fields, {}};
}

void BattlePower::OnEnabled() {
  EventHanlder::OnEnabled();
  Set();
}

void BattlePower::Set() {
  // Before there is a table, the text and the last value stay as they are.
  if (!Global::DataManager()->GameDataTable()) return;
  battlePow_ = DataExtension::GetPartyCombatPower();
  SetText(BattlePowerText, Numbers::Format(std::int64_t{battlePow_}, "n0"));
}
