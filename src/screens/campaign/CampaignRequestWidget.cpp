/*
 * Lists the hunt missions on offer and lets the player pick one or ask for a new set. Set() prints
 * the counters and hands the missions to the list with the last picked id, and it runs again when
 * the game data changes. A click on a row goes through the list's action to Open(). FillPanel()
 * keeps the picked id, fills the stage panel and marks the row, and ClearMarks() forgets the pick.
 * The widget and the list both hold a picked_, which these two methods keep the same.
 */
#include "screens/campaign/CampaignRequestWidget.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "network/requests/SingleGameRequests.h"
#include "player/OpeningHours.h"
#include "protocol/PlayerState.h"
#include "screens/shops/CashPopupWidget.h"
#include "tables/Lookups.h"
#include "ui/PageManager.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

using TBL::HuntMissionTable::HuntMission;
using UIExtension::TextExtension;
using UIExtension::Table::GlobalWeight::Function;

static constexpr int kAllDone = 11000228;

// ---- A mission

ComponentParts CampaignMissionListElement::Parts() {
  static constexpr Member fields[] = MEMBERS(CampaignMissionListElement, _titleText, _objectiveText,
                                             _rewardItemUIModule, _buttonUIModule, _modeImages);
  return {fields, {}};
}

void CampaignMissionListElement::Set(int missionId, Callback<int> action) {
  id_ = missionId;
  const auto mission = HuntMission::Find(missionId);
  SetText(_titleText, mission ? mission->HuntMissionTitle : "");
  SetText(_objectiveText, mission ? mission->HuntMissionObjectiveString : "");
  RewardItemCollection rewards;
  if (mission) {
    rewards.AddRewards({.gold = mission->Reward_gold});
    rewards.Additem(mission->Reward_item, mission->Reward_quantity);
  }
  if (_rewardItemUIModule) _rewardItemUIModule->SetInfo(rewards);
  const auto stage = mission ? TBL::HuntTable::MonsterHunt::Find(mission->LinkHuntGroup_ID) : nullptr;
  for (std::size_t i = 0; i < _modeImages.size(); ++i) {
    // Image 0 goes with Hunt_Type 0 and the later ones with other types. Without a stage they are
    // all off.
    SetActive(_modeImages[i], stage && (stage->Hunt_Type == 0) == (i == 0));
  }
  if (!_buttonUIModule) return;
  // The unknown mission is tested first, so its button is off even while missions can be played. A
  // known one that can't be played is locked with a message instead.
  if (!mission) {
    _buttonUIModule->SetButtonAction(false, {});
  } else if (GetHuntMissionPlayable()) {
    _buttonUIModule->SetButtonAction(true, {this, [action = std::move(action), missionId] { action(missionId); }});
  } else {
    _buttonUIModule->Lock(TextExtension::GetMessageText(kAllDone));
  }
}

void CampaignMissionListElement::SetPicked(int missionId) {
  // Compares instead of only switching on, so the same call also takes the mark off the other
  // rows.
  if (_buttonUIModule) _buttonUIModule->SetChosen(missionId == id_);
}

void CampaignMissionListElement::OnClick() {
  // Goes through the button, so it runs the action that Set() has bound to it.
  if (_buttonUIModule) _buttonUIModule->OnClick();
}

// ---- All of them

void CampaignMissionList::Set(Missions missions, int picked, Callback<int> action) {
  missions_ = std::move(missions);
  action_ = std::move(action);
  const auto found = std::ranges::find_if(missions_, [=](const auto& each) { return each->hunt_mission_id == picked; });
  // Of the missions 5, 7 and 9, a picked 7 gives index 1, while an 8 that has gone gives 0. With
  // nothing picked or an empty list, -1 matches no row.
  target_ = picked == 0 || missions_.empty() ? -1
            : found == missions_.end()       ? 0
                                             : static_cast<int>(found - missions_.begin());
  // Has to come last, because OnAddItem() uses the missions, the action and the target set above.
  SetContents(static_cast<int>(missions_.size()));
}

void CampaignMissionList::OnAddItem(const Ref<DynamicListElement>& element, int index) {
  const auto row = CastTo<CampaignMissionListElement>(element);
  if (!row) return;
  row->Set(missions_[static_cast<std::size_t>(index)]->hunt_mission_id, action_);
  // Set() must have run by now, as it gives the button its action. While no mission can be played
  // the button is locked, so the row is only marked.
  if (index == target_ && GetHuntMissionPlayable()) return row->OnClick();  // which marks it
  row->SetPicked(picked_);
}

void CampaignMissionList::SetPicked(int missionId) {
  picked_ = missionId;
  // Otherwise a row added again at that index would click itself and take the player back to the
  // old pick.
  target_ = -1;  // once
  // This reaches the rows that exist now. Those added later take their mark from picked_ in
  // OnAddItem().
  for (const auto& element : Host()->GetAllBelow<CampaignMissionListElement>()) element->SetPicked(missionId);
}

// ---- The section

ComponentParts CampaignRequestWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CampaignRequestWidget, _campaignMissionList, _completedMissionCountText, _resetCountText,
              _resetButtonUIModule, _cashResetButtonUIModule, _cashResetCostText, _campaignStageInfoWidget);
  return {fields, {}};
}

void CampaignRequestWidget::InitializeWidget() {
  SlideSection::InitializeWidget();
  Set();
}

void CampaignRequestWidget::Set() {
  constexpr int kDoneToday = 130391;
  const auto& missions = *Global::DataManager()->GameDataTable()->m_t_hunt_mission;
  SetText(_completedMissionCountText, TextExtension::GetText(kDoneToday, missions.complete_count,
                                                             Function::GetValue("HuntMission_CompleteCount", 0)));
  SetResetCount();
  if (_campaignMissionList) {
    // Handing on picked_ keeps the player's choice when new data rebuilds the list.
    _campaignMissionList->Set(missions.hunt_mission_list, picked_, {this, [this](int id) { Open(id); }});
  }
}

void CampaignRequestWidget::SetResetCount() {
  constexpr int kFreeSets = 110327;
  const auto used = static_cast<float>(Global::DataManager()->GameDataTable()->m_t_hunt_mission->reset_count);
  const float free = Function::GetValue("HuntMission_FreeRefreshCount", 0);
  // With 2 free sets and 3 used, the difference of -1 is shown as 0.
  SetText(_resetCountText, TextExtension::GetText(kFreeSets, std::max(free - used, 0.f), free));
  SetText(_cashResetCostText, StringUtil::Format("{0:n0}", Function::GetValue("HuntMission_CashRefresh_Cost", 0)));
  // With 2 free sets, 1 used still shows the free button, and 2 used brings the one for cash.
  SetResetButtonUIModule(used < free);
}

void CampaignRequestWidget::SetResetButtonUIModule(bool isRemainFree) {
  const auto bind = [](const Ref<ButtonUIModule>& button, bool isShown, Callback<> action) {
    if (!button) return;
    // The lock is independent of which button is shown: once no mission can be played, the visible
    // one stays in place but only gives the message.
    if (GetHuntMissionPlayable()) {
      button->SetButtonAction(true, std::move(action));
    } else {
      button->Lock(TextExtension::GetMessageText(kAllDone));
    }
    SetActive(button, isShown);
  };
  bind(_resetButtonUIModule, isRemainFree, {this, [this] { RequestHuntMissionRefresh(); }});
  // The opposite condition, so the two buttons are not shown together.
  bind(_cashResetButtonUIModule, !isRemainFree, {this, [this] { OnResetCashPopup(); }});
}

void CampaignRequestWidget::OnResetCashPopup() {
  constexpr int kTitle = 160001, kQuestion = 160002;
  // Read from the same entry as the price label, so the question names the same cost.
  const auto cost = static_cast<std::int64_t>(Function::GetValue("HuntMission_CashRefresh_Cost", 0));
  Global::PageManager()->AddWidget(
      "Widgets/CashPopupWidget",
      CashPopupData{
          TextExtension::GetText(kTitle), TextExtension::GetText(kQuestion), "", cost, {this, [this] {
                                                                                          RequestHuntMissionRefresh();
                                                                                        }}});
}

// The new missions come with the answer.
void CampaignRequestWidget::RequestHuntMissionRefresh() {
  // The free button and the confirmed purchase make the same call, and nothing in it tells them
  // apart.
  Requests<SingleGameRequests>().RequestHuntMissionRefresh({}, ShowFailure());
}

void CampaignRequestWidget::FillPanel(int missionId) {
  picked_ = missionId;
  if (_campaignStageInfoWidget) _campaignStageInfoWidget->Set(HuntMission::Find(missionId));
  if (_campaignMissionList) _campaignMissionList->SetPicked(missionId);
}

void CampaignRequestWidget::ClearMarks() {
  // With 0 kept here, the next Set() clicks no row. The stage panel is left as it is.
  picked_ = 0;
  if (_campaignMissionList) _campaignMissionList->SetPicked(0);
}
