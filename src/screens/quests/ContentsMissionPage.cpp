/*
 * Runs the page of daily and weekly missions, with its chests for the number done, and the page of
 * achievements. Both hand lists from the player's state to a ContentsMissionList and do so again
 * on every change of that state. On the mission page, OnToggle picks the records and their
 * category, Show counts those done, and SetRewardBox sets each chest's look and what a touch on it
 * does. Claiming a chest only sends a request and shows the rewards; its new look comes with the
 * changed state.
 */
#include "screens/quests/ContentsMissionPage.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "network/requests/QuestRequests.h"
#include "protocol/ContentTypes.h"
#include "protocol/PlayerState.h"
#include "tables/MissionTable.h"
#include "tables/TableIndex.h"
#include "ui/PageManager.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/data/CampaignData.h"
#include "ui/rewards/Rewards.h"

#include <algorithm>

using TBL::MissionTable::MissionReward;
using UIExtension::TextExtension;

// The player's state must be there before either page is used, as this dereferences it without
// asking.
static const Database::game::GameTables& Player() { return *Global::DataManager()->GameDataTable(); }

ComponentParts ContentsMissionPage::Parts() {
  using Page = ContentsMissionPage;
  static constexpr Member fields[] =
      MEMBERS(Page, _buttonUIModules, ContentsMissionList, _rewardPointText, _accumulateRewardButtonUIModules);
  return {fields, {}};
}

Task ContentsMissionPage::OnEnterPage(Value data) {
  // The handler is bound before a tab is selected, so that it is in place when Select runs. The
  // index is the one of the last visit, or 0 at first.
  tabs_.Bind(_buttonUIModules, {this, &ContentsMissionPage::OnToggle});
  tabs_.Select(toggleindex);
  co_await Page::OnEnterPage(data);
}

void ContentsMissionPage::OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) {
  // Draws the open tab again whatever has changed, since missions and taken chests are in
  // different lists of the state.
  OnToggle(toggleindex);
  Page::OnCSChangeGameDataTable(modifiedDataTypes);
}

void ContentsMissionPage::OnToggle(int index) {
  using enum GameSlice::eMissionCategoryType;
  toggleindex = index;
  // Index 0 is daily, and any other index is weekly.
  if (index == 0) {
    Show(static_cast<int>(MISSION_CATEGORY_DAILY), Player().m_t_daily_mission_List);
  } else {
    Show(static_cast<int>(MISSION_CATEGORY_WEEKLY), Player().m_t_weekly_mission_List);
  }
}

void ContentsMissionPage::Show(int category, const auto& missions) {
  if (ContentsMissionList) ContentsMissionList->OnSet(missions);
  // A mission counts as done once its reward is taken; reaching its objective is not enough. With
  // three of five taken, the text says "3 / 5".
  const auto done = std::ranges::count_if(missions, [](const auto& mission) { return mission->is_reward; });
  SetRewardBox(category, static_cast<int>(done), static_cast<int>(missions.size()));
}

static bool CheckCompleteReward(int rewardID) {
  // The IDs of taken chests are spread over several records, each with a list of its own, so all
  // of them are searched.
  return std::ranges::any_of(Player().m_t_mission_reward_List,
                             [rewardID](const auto& taken) { return std::ranges::count(taken->ids, rewardID) > 0; });
}

void ContentsMissionPage::SetRewardBox(int category, int currentCount, int maxCount) {
  constexpr int kNeeded = 160243, kTaken = 160431;
  SetText(_rewardPointText, StringUtil::Format("{0} / {1}", currentCount, maxCount));
  const auto rewards = TableIndex<&MissionReward::MissionCategory>::Find(static_cast<std::int16_t>(category));
  for (std::size_t i = 0; i < _accumulateRewardButtonUIModules.size(); ++i) {
    const Ref<AccumulateRewardButtonUIModule>& button = _accumulateRewardButtonUIModules[i];
    // The chests are shown only if the category has exactly as many rewards as there are buttons.
    // Four rewards for five buttons hide all five, rather than leaving one without a meaning.
    SetActive(button, rewards.size() == _accumulateRewardButtonUIModules.size());
    // Guards the access to rewards[i] when there are more buttons than rewards.
    if (!button || i >= rewards.size()) continue;
    const MissionReward& reward = *rewards[i];
    button->SetText(TextExtension::GetText(kNeeded, reward.NeedCount));
    // Taken comes first, because a taken chest also has its count reached. With 3 missions done,
    // an untaken chest that needs 2 can be opened, while one that needs 4 shows a preview.
    if (CheckCompleteReward(reward.ID)) {
      button->SetAccumulateRewardState(AccumulateRewardState::clear);
      button->SetButtonAction(true, {this, [] { Global::UIManager()->ShowToast(TextExtension::GetText(kTaken)); }});
    } else if (currentCount < reward.NeedCount) {
      using enum CampaignStageRewardInfoClass::eParentPageType;
      const CampaignStageRewardInfoClass preview{._collection = GetRewardCollection(reward),
                                                 ._parentPageType = Mission};
      // The preview is captured by value, as it has to outlive this turn of the loop.
      const auto show = [preview] {
        Global::PageManager()->AddWidget("Widgets/CampaignStageRewardWindowWidget", preview);
      };
      // The chest only looks disabled: its button stays active, so that a touch can show what is
      // in it.
      button->SetAccumulateRewardState(AccumulateRewardState::disable);
      button->SetButtonAction(true, {this, show});
    } else {
      button->SetAccumulateRewardState(AccumulateRewardState::able);
      button->SetButtonAction(true, {this, [this, id = reward.ID] { RequestMissionProgressRewardAsync(id); }});
    }
  }
}

void ContentsMissionPage::RequestMissionProgressRewardAsync(int rewardID) {
  const auto received = [](int id, bool result) {
    // The row is looked up by the ID in the answer. If the claim was refused or the tables don't
    // know that ID, nothing is shown.
    const auto row = MissionReward::Find(id);
    if (!result || !row) return;
    Global::UIManager()->ShowRewards(row->Descriptions,
                                     std::make_shared<RewardItemCollection>(GetRewardCollection(*row)));
  };
  Requests<QuestRequests>().RequestMissionProgressRewardAsync(rewardID, {this, received}, ShowFailure());
}

// ---- Achievements

ComponentParts AchievementPage::Parts() {
  static constexpr Member fields[] = MEMBERS(AchievementPage, ContentsMissionList);
  return {fields, {}};
}

Task AchievementPage::OnEnterPage(Value data) {
  // The list is filled before the base class goes on with entering the page.
  Set();
  co_await Page::OnEnterPage(data);
}

void AchievementPage::OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) {
  Set();
  Page::OnCSChangeGameDataTable(modifiedDataTypes);
}

void AchievementPage::Set() {
  if (ContentsMissionList) ContentsMissionList->OnSet(Player().m_t_achievement_List);
}
