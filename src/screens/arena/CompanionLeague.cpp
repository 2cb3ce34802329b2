/*
 * Reads the player's league record afresh on each call and works out what several screens show
 * from it, so they agree without sharing a state of their own. The record must exist before these
 * functions are called.
 */
#include "screens/arena/CompanionLeague.h"

#include "battle/stats/CombatPower.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "player/DataExtension.h"
#include "player/OpeningHours.h"
#include "ui/ScreenLinks.h"
#include "ui/controls/Countdown.h"

const Database::game::t_companion_battle& CompanionLeague::Record() {
  return *Global::DataManager()->GameDataTable()->m_t_companion_battle;
}

std::vector<int> CompanionLeague::Party() {
  const auto& ids = Record().selected_character_ids;
  return {ids.begin(), ids.end()};
}

bool CompanionLeague::IsPartyFull() {
  const std::vector<int> party = Party();
  // The check for an empty list is needed because all_of is true for one.
  return !party.empty() && std::ranges::all_of(party, [](int id) { return id > 0; });
}

int CompanionLeague::PartyPower() {
  int power = 0;
  for (const int id : Party()) {
    const auto companion = DataExtension::Function::GetCompanionData(*Global::DataManager()->GameDataTable(), id);
    if (companion) power += DataExtension::GetCombatPower(companion);
  }
  return power;
}

int CompanionLeague::WinRate() {
  const auto& record = Record();
  // Draws count as battles: 2 won, 1 drawn and 3 lost give 200 / 6, cut to 33. Returning early
  // without a win also avoids dividing by zero before the first battle.
  return record.win < 1 ? 0 : record.win * 100 / (record.win + record.draw + record.lose);
}

void CompanionLeague::ShowHours(const Ref<Image>& gauge, const Ref<Text>& label) {
  if (const auto window = IsCompanionMatchOpen()) return DayWindow::Show(gauge, label, window->open, window->close);
  Countdown::Stop(label);
  SetText(label, NotOpenYet());
}
