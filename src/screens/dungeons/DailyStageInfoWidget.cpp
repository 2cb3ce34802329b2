/*
 * Fills the panel of one daily dungeon with its texts, monsters and rewards, and sets up its start
 * button. `Set` keeps the row, which both `SetReward` and a later press of the button read.
 */
#include "screens/dungeons/DailyStageInfoWidget.h"

#include "screens/dungeons/DungeonStart.h"

ComponentParts DailyStageInfoWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(DailyStageInfoWidget, _titleText, _limitText, _startButtonUIModule);
  return {fields, {}};
}

void DailyStageInfoWidget::Set(const TBL::MonsterAssaultTable::DailyDungeon::Handle& row) {
  // Kept before `SetReward` reads it. The handle must not be null, as the next lines look into it.
  row_ = row;
  SetText(_titleText, row->DailyDungeon_Title);
  SetText(_huntDescText, row->DailyDungeon_Description);
  SetReward();
  std::vector<int> monsters = {row->MainMonster};
  monsters.insert(monsters.end(), row->SubMonster.begin(), row->SubMonster.end());
  SetMonsterInfoUI(monsters);
  SetDailyStartButton(_startButtonUIModule, _limitText, {this, &DailyStageInfoWidget::StartIngame});
}

// What the player may expect; the result lists what came.
void DailyStageInfoWidget::SetReward() {
  if (!_rewardItemUIModule) return;
  RewardItemCollection rewards;
  rewards.AddRewards({.gold = row_->DailyReward_Gold, .cash = row_->DailyReward_Cash});
  for (std::size_t i = 0; i < row_->DailyReward.size(); ++i) {
    // Rewards and quantities are matched by position, and empty places are left out: quantities 5,
    // 0, 2 add the first and the third item.
    if (row_->DailyReward_quantity[i] > 0) rewards.Additem(row_->DailyReward[i], row_->DailyReward_quantity[i]);
  }
  _rewardItemUIModule->SetInfo(rewards);
}

void DailyStageInfoWidget::StartIngame() { StartDailyDungeon(this, row_); }
