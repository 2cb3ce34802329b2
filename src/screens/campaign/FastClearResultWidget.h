#pragma once
#include "network/BattleResultData.h"
#include "ui/Widget.h"
#include "ui/icons/CharacterExpGauge.h"
#include "ui/rewards/RewardItemElement.h"

// What tickets have won. Completed hunt missions are told of once it has closed.
class FastClearResultWidget : public Widget {
 public:
  std::vector<Ref<CharacterExpGauge>> _characterExpGauges;
  Ref<RewardItemUIModule> _rewardItemUIModule;
  Ref<Text> _moppingUpResultText, _expText, _goldText;

  void InitializeWidget(const Value& battleResultData) override;
  void FinalizeWidget() override;
  using Widget::InitializeWidget;
  static ComponentParts Parts();

 private:
  std::shared_ptr<BattleResultData> _battleResultData;
};
