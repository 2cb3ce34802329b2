/*
 * Adds up combat power from the status managers that CharacterManager hands out. Whatever is
 * missing on the way, be it tables, character or companion, counts as 0 instead of failing, so the
 * sums can be asked for early.
 */
#include "battle/stats/CombatPower.h"

#include "battle/character/CharacterManager.h"
#include "battle/stats/StatusManager.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "player/DataExtension.h"
#include "protocol/Characters.h"
#include "protocol/Companions.h"

namespace DataExtension {

int GetPartyCombatPower() { return GetPlayerCombatPower() + GetCompanionGroupCombatPower(); }

int GetPlayerCombatPower() {
  const auto& tables = Global::DataManager()->GameDataTable();
  const auto& player = tables ? tables->m_t_character : nullptr;
  // Each step hands a null on to the next, and the last one turns it into 0.
  const auto status = player ? CharacterManager::GetPlayerStatusManager(*player) : nullptr;
  return status ? status->GetCombatPoint() : 0;
}

int GetCombatPower(const std::shared_ptr<Database::game::t_companion>& companion) {
  const auto status = companion ? CharacterManager::GetCompanionStatusManager(companion) : nullptr;
  return status ? status->GetCombatPoint() : 0;
}

int GetCompanionGroupCombatPower() {
  const auto& tables = Global::DataManager()->GameDataTable();
  if (!tables || !tables->m_t_companion_hunt_group) return 0;
  int power = 0;
  for (const int id : tables->m_t_companion_hunt_group->selected_character_ids) {
    // A null companion adds 0 and leaves the rest of the sum intact; an id listed twice counts
    // twice.
    power += GetCombatPower(Function::GetCompanionData(*tables, id));
  }
  return power;
}

}  // namespace DataExtension
