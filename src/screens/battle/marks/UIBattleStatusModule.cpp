/*
 * Shows the battle's statistics whenever a layout enters the module, after the base class has done
 * its own part of entering.
 */
#include "screens/battle/marks/UIBattleStatusModule.h"

ComponentParts UIBattleStatusModule::Parts() {
  static constexpr Member fields[] = MEMBERS(UIBattleStatusModule, BattleTotalDamage, _battleStatisticsItem);
  // OnExitModule is the inherited one.
  static constexpr NamedOperation operations[] = {OPERATION(UIBattleStatusModule, OnEnterModule),
                                                  OPERATION(UIBattleStatusModule, OnExitModule)};
  return {fields, operations};
}

void UIBattleStatusModule::OnEnterModule() {
  MonoUIModule::OnEnterModule();
  ShowBattleStatistics(_battleStatisticsItem);
}
