#include "ui/icons/BattlePower.h"

#include "base/Numbers.h"
#include "battle/stats/CombatPower.h"
#include "core/DataManager.h"
#include "core/Global.h"

ComponentParts BattlePower::Parts() {
  static constexpr Member fields[] = {MEMBER(BattlePower, BattlePowerText)};
  return {fields, {}};
}

void BattlePower::OnEnabled() {
  EventHanlder::OnEnabled();
  Set();
}

void BattlePower::Set() {
  if (!Global::DataManager()->GameDataTable()) return;
  battlePow_ = DataExtension::GetPartyCombatPower();
  SetText(BattlePowerText, Numbers::Format(std::int64_t{battlePow_}, "n0"));
}
