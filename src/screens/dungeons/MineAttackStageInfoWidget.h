#pragma once
#include "screens/campaign/StageInfoWidget.h"
#include "screens/dungeons/MineFloors.h"

// Tells of a floor of the mine, and starts its battle. An invaded one has other monsters and other rewards.
class MineAttackStageInfoWidget : public StageInfoWidget {
 public:
  Ref<Text> _titleText, _rewardTitleText;
  Ref<RewardItemUIModule> _goldCashrewardItemUIModule;  // what the floor yields each day
  Ref<ButtonUIModule> _startButtonUIModule;

  void Set(const MineFloors::Floor::Handle& floor);
  void StartIngame() override;
  static ComponentParts Parts();

 private:
  MineFloors::Floor::Handle floor_;
  MineFloors::Invasion::Handle invasion_;  // or none
};

// What a battle on a floor brings, with the words above it: that of its invasion, or of its first clear without one.
void ShowMineReward(const MineFloors::Floor& floor, const MineFloors::Invasion::Handle& invasion,
                    const Ref<Text>& title, const Ref<RewardItemUIModule>& rewards);
// What the floor yields each day.
void ShowMineProfit(const MineFloors::Floor& floor, const Ref<RewardItemUIModule>& rewards);
