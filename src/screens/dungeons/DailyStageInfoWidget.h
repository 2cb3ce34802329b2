/*
 * Declares a stage panel that remembers the dungeon it was last given, so that its rewards and its
 * start button speak of the same one.
 */
#pragma once
#include "screens/campaign/StageInfoWidget.h"
#include "tables/MonsterAssaultTable.h"

// Tells of a daily dungeon, and starts it.
class DailyStageInfoWidget : public StageInfoWidget {
 public:
  Ref<Text> _titleText, _limitText;
  Ref<ButtonUIModule> _startButtonUIModule;

  void Set(const TBL::MonsterAssaultTable::DailyDungeon::Handle& row);
  void StartIngame() override;
  static ComponentParts Parts();

 private:
  void SetReward();

  TBL::MonsterAssaultTable::DailyDungeon::Handle row_;
};
