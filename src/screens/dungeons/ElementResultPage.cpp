/*
 * Shows the rewards of a daily dungeon after the battle and offers the way back or another try.
 * `OnEnterPage` takes the dungeon out of the battle's result first, because the rewards and the
 * retry button both depend on it.
 */
#include "screens/dungeons/ElementResultPage.h"

#include "core/Global.h"
#include "network/BattleResultData.h"
#include "screens/dungeons/DungeonNpc.h"
#include "screens/dungeons/DungeonStart.h"
#include "ui/PageManager.h"
#include "ui/data/DungeonData.h"

ComponentParts ElementResultPage::Parts() {
  static constexpr Member fields[] = MEMBERS(ElementResultPage, _npcSlotTransform, _rewardItemUIModule,
                                             _confirm_ButtonUIModule, _retry_ButtonUIModule, _limitText);
  return {fields, {}};
}

Task ElementResultPage::OnEnterPage(Value battleResultData) {
  const auto result = ResultIn(battleResultData);
  dungeon_ = result ? result->tbl_DailyDungeon : nullptr;
  // A result without a daily dungeon has nothing to show, so the page goes back before anything is
  // set up.
  if (!dungeon_) {
    Global::PageManager()->OnBackPage();
    co_return;
  }
  co_await npc_.Show(kDungeonNpc, _npcSlotTransform);
  Set();
  co_await Page::OnEnterPage(battleResultData);
}

void ElementResultPage::Set() {
  SetClearReward();
  if (_confirm_ButtonUIModule) {
    const auto leave = [this] { OnPageTransitions("DungeonPage", DungeonData{DungeonContents::Daily}); };
    _confirm_ButtonUIModule->SetButtonAction(true, {this, leave});
  }
  // Shares the entry check with the dungeon's panel, so the retry is locked once today's entries
  // are used up.
  SetDailyStartButton(_retry_ButtonUIModule, _limitText, {this, [this] { StartDailyDungeon(this, dungeon_); }});
}

// By the table as it is now: it may have changed during the battle.
void ElementResultPage::SetClearReward() {
  if (!_rewardItemUIModule) return;
  RewardItemCollection rewards;
  // If the row is no longer in the table, the list is shown empty instead of with old rewards.
  if (const auto row = TBL::MonsterAssaultTable::DailyDungeon::Find(dungeon_->DailyDungeon_ID)) {
    rewards.AddRewards({.gold = row->DailyReward_Gold, .cash = row->DailyReward_Cash});
    for (std::size_t i = 0; i < row->DailyReward.size(); ++i) {
      rewards.Additem(row->DailyReward[i], row->DailyReward_quantity[i], eRewardItemType::DailyDungeonReward);
    }
  }
  _rewardItemUIModule->SetInfo(rewards);
}
