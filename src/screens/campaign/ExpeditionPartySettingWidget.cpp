/*
 * Keeps companions that are on a local mission out of the party, whether the player touches a tile
 * or asks for an automatic choice. Both ways use the same check, which reads the mission list of
 * the current game tables at each call.
 */
#include "screens/campaign/ExpeditionPartySettingWidget.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "protocol/Companions.h"
#include "protocol/PlayerState.h"

#include <algorithm>

bool ExpeditionPartySettingWidget::GetLocalMissonProgressing(int characterid) {
  // The state of a mission isn't looked at: being named in one listed mission is enough.
  return std::ranges::any_of(
      Global::DataManager()->GameDataTable()->m_t_companion_local_mission_List,
      [=](const auto& mission) { return std::ranges::count(mission->selected_character_ids, characterid) > 0; });
}

void ExpeditionPartySettingElement::OnButtonUIModule(bool isrelease, Callback<> action) {
  const Companion& companion = GetCompanionInfo();
  // A tile may have no companion. It then counts as not here, and the id isn't read.
  const bool isHere = companion && !ExpeditionPartySettingWidget::GetLocalMissonProgressing(companion->character_id);
  PartySettingElement::OnButtonUIModule(isHere && isrelease, isHere ? std::move(action) : Callback<>());
}

void ExpeditionPartySettingWidget::OnSetAutoSelectButtonUIModule() {
  Companions companions = OwnedCompanions();
  // Those who are away are taken out first, so the automatic choice is made among the rest.
  std::erase_if(companions, [](const Companion& each) { return GetLocalMissonProgressing(each->character_id); });
  AutoSelect(std::move(companions));
}
