#include "battle/stats/CombatPower.h"

#include "battle/character/CharacterManager.h"
#include "battle/stats/StatusManager.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "player/DataExtension.h"
#include "protocol/Characters.h"
#include "protocol/Companions.h"

namespace DataExtension {

int GetPartyCombatPower() {
  const auto& tables = Global::DataManager()->GameDataTable();
  const auto& player = tables ? tables->m_t_character : nullptr;
  const auto status = player ? CharacterManager::GetPlayerStatusManager(*player) : nullptr;
  return (status ? status->GetCombatPoint() : 0) + GetCompanionGroupCombatPower();
}

int GetCompanionGroupCombatPower() {
  const auto& tables = Global::DataManager()->GameDataTable();
  if (!tables || !tables->m_t_companion_hunt_group) return 0;
  int power = 0;
  for (const int id : tables->m_t_companion_hunt_group->selected_character_ids) {
    const auto companion = Function::GetCompanionData(*tables, id);
    if (companion) power += CharacterManager::GetCompanionStatusManager(companion)->GetCombatPoint();
  }
  return power;
}

}  // namespace DataExtension
