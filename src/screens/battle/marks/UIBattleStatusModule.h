#pragma once
#include "screens/battle/end/BattleStatisticsItem.h"
#include "ui/controls/UIModule.h"

// The damage statistics of the present battle inside any panel, which enters it by its layout.
class UIBattleStatusModule : public MonoUIModule {
 public:
  Ref<Text> BattleTotalDamage;
  Ref<BattleStatisticsItem> _battleStatisticsItem;

  void OnEnterModule() override;
  static ComponentParts Parts();
};
