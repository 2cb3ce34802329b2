#pragma once
#include "screens/arena/CompanionMatchList.h"
#include "screens/campaign/PartySettingElement.h"
#include "ui/Widget.h"
#include "ui/controls/AccumulateRewardButtonUIModule.h"
#include "ui/rewards/RewardItemElement.h"

// Where the player sends his companions against those of others. Each day's honour brings rewards.
class CompanionMatchRoomWidget : public Widget {
 public:
  std::vector<Ref<PartySettingElement>> _companionElements;
  Ref<Text> _battlePower, _rank, _tickets, _refreshTime, _honorCount;
  std::vector<Ref<SceneObject>> _rewardGauge;                    // a mark for each honour
  std::vector<Ref<AccumulateRewardButtonUIModule>> _rewardIcon;  // one for each step
  std::vector<Ref<RewardItemElement>> _rewardItem;               // what it holds
  Ref<CompanionMatchGrid> _matchGrid;
  Ref<Image> _timeGauge;
  Ref<Text> _remainTime;
  Ref<Component> _rewardTooltip;

  void InitializeWidget(const Value& standing) override;
  using Widget::InitializeWidget;
  void FinalizeWidget() override;
  void OnCSChangeGameDataTable(const ChangedNames&) override;

  void OnClickChangeCompanion();
  void OnClilckBattleRecord();
  void OnClickRefresh();
  void OnClickRewardTooltip();
  static ComponentParts Parts();

 private:
  void InitUser();
  void InitCompanion();
  void InitReward();
  void PrintTickets();
  void OnClickReward(int step);
};
