/*
 * Shows what a finished raid gave and then leads back to the room. OnEnterPage waits for the NPC,
 * fills three reward lists from the result and starts a timer of five seconds. The confirm button
 * and the timer both go to the room page without data, which makes that page join the room of the
 * last battle again.
 */
#include "screens/raids/LowRaidResultPage.h"

#include "core/Global.h"
#include "engine/Time.h"
#include "protocol/Battles.h"
#include "protocol/Matches.h"
#include "protocol/Rewards.h"
#include "screens/dungeons/DungeonNpc.h"
#include "screens/raids/LowRaidStageInfoWidget.h"
#include "ui/PageManager.h"

static constexpr const char* kRoom = "LowRaidRoomSettingPage";

ComponentParts LowRaidResultPage::Parts() {
  static constexpr Member fields[] =
      MEMBERS(LowRaidResultPage, _npcSlotTransform, _rewardItemUIModule, _contribution_RewardItemUIModule,
              _join_RewardItemUIModule, _confirm_ButtonUIModule);
  return {fields, {}};
}

Task LowRaidResultPage::OnEnterPage(Value battleResultData) {
  const auto result = ResultIn(battleResultData);
  // A result without its den can't be shown, so the page goes back before anything is filled.
  if (!result || !result->tbl_MonsterDen) {
    Global::PageManager()->OnBackPage();
    co_return;
  }
  co_await npc_.Show(kDungeonNpc, _npcSlotTransform);
  Set(*result);
  co_await Page::OnEnterPage(battleResultData);
}

void LowRaidResultPage::Set(const BattleResultData& result) {
  const LowRaidStageInfoBaseWidget::MonsterDen& den = *result.tbl_MonsterDen;
  const bool isWon = result.GameResult == GameSlice::eGameResult::GameResult_Win;
  if (_rewardItemUIModule) _rewardItemUIModule->SetInfo(LowRaidStageInfoBaseWidget::RewardsOf(den));
  RewardItemCollection joined, contribution;
  // The friendship points depend on the outcome, as a lost raid has an amount of its own.
  joined.Additem(kFriendshipItem, isWon ? den.SuccessReward_FriendShipPoint : den.LoseReward_FriendShipPoint);
  if (_join_RewardItemUIModule) _join_RewardItemUIModule->SetInfo(joined);
  // The item lists of all rewards are gathered into one collection; if it stays empty, its module
  // is hidden below.
  for (const auto& reward : result.rewardList) {
    for (const auto& item : reward->reward_item_list) contribution.Additem(item->item_id, item->item_count);
  }
  if (_contribution_RewardItemUIModule) _contribution_RewardItemUIModule->SetInfo(contribution);
  SetActive(_contribution_RewardItemUIModule, contribution.Count() > 0);
  if (_confirm_ButtonUIModule) {
    _confirm_ButtonUIModule->SetButtonAction(true, {this, [this] { OnPageTransition(kRoom); }});
  }
  StartCustomCoroutine(GoOn());
}

Task LowRaidResultPage::GoOn() {
  co_await Seconds(5);
  OnPageTransition(kRoom);
}
