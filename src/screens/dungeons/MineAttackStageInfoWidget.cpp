/*
 * Shows one floor of the mine and starts its battle. Set keeps the floor and looks up its invasion
 * once; that handle then picks the reward, its title and the monster, and tells StartIngame which
 * kind of battle to begin. The two free functions need no widget, so the result page shows its
 * rewards through them too.
 */
#include "screens/dungeons/MineAttackStageInfoWidget.h"

#include "screens/dungeons/DungeonStart.h"
#include "ui/UIExtension.h"

using UIExtension::TextExtension;

ComponentParts MineAttackStageInfoWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(MineAttackStageInfoWidget, _titleText, _rewardTitleText,
                                             _goldCashrewardItemUIModule, _startButtonUIModule);
  return {fields, {}};
}

void ShowMineReward(const MineFloors::Floor& floor, const MineFloors::Invasion::Handle& invasion,
                    const Ref<Text>& title, const Ref<RewardItemUIModule>& rewards) {
  constexpr int kForDrivingOut = 160287, kForClearing = 130226;
  SetText(title, TextExtension::GetText(invasion ? kForDrivingOut : kForClearing));
  if (!rewards) return;
  RewardItemCollection collection;
  const auto add = [&collection](int gold, int cash, int item, int quantity) {
    collection.AddRewards({.gold = gold, .cash = cash});
    // An item id of 0 or below stands for no item, while gold and cash are handed over even when
    // they are 0.
    if (item > 0) collection.Additem(item, quantity);
  };
  if (invasion) {
    add(invasion->Reward_Gold, invasion->Reward_Cash, invasion->Reward_ID, invasion->Reward_quantity);
  } else {
    add(floor.Cleare_Reward_Gold, floor.Cleare_Reward_Cash, floor.Cleare_Reward_ID, floor.Cleare_Reward_quantity);
  }
  rewards->SetInfo(collection);
}

void ShowMineProfit(const MineFloors::Floor& floor, const Ref<RewardItemUIModule>& rewards) {
  if (!rewards) return;
  RewardItemCollection profit;
  // Here the gold goes in as an item with a quantity, unlike in ShowMineReward, which passes it as
  // gold.
  profit.Additem(kGoldItem, floor.Profit_reward);
  rewards->SetInfo(profit);
}

void MineAttackStageInfoWidget::Set(const MineFloors::Floor::Handle& floor) {
  floor_ = floor;
  // Read from the player's present state, so the floor handle must not be null here.
  invasion_ = MineFloors().MonsterOf(*floor);
  SetText(_titleText, floor->InfiniteDungeon_Title);
  SetMineStartButton(_startButtonUIModule, {this, &MineAttackStageInfoWidget::StartIngame});
  ShowMineProfit(*floor, _goldCashrewardItemUIModule);
  ShowMineReward(*floor, invasion_, _rewardTitleText, _rewardItemUIModule);
  SetMonsterInfoUI(std::array{invasion_ ? invasion_->MainMonster : floor->MainMonster});
  // A refresh runs Set again on the kept floor, which looks up the invasion anew.
  RegRefreshAction({this, [this] { Set(floor_); }});
}

void MineAttackStageInfoWidget::StartIngame() { StartMineFloor(this, floor_, invasion_ != nullptr); }
