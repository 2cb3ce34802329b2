#pragma once
#include "screens/dungeons/DailyStageInfoWidget.h"
#include "ui/lists/SlideSection.h"

// One of the dungeons that a weekday has.
class DailyDungeonElement : public Component {
 public:
  Ref<Text> _titleText, _playAbleLevelText, _numText;
  Ref<ButtonUIModule> _buttonUIModule;
  Ref<SceneObject> _newNotifyImage;

  void Set(int indexnum, const TBL::MonsterAssaultTable::DailyDungeon& row, Callback<int> action);
  void SetPicked(int dungeonId);  // marks it if it is this one
  static ComponentParts Parts();

 private:
  bool SetButtonUIModule(const TBL::MonsterAssaultTable::DailyDungeon& row, Callback<int> action);

  int id_ = 0;
};

// The daily dungeons: from Monday to Friday only those of the day can be looked at, at the weekend all of them. Which
// of them can be entered depends on the day and the character's level.
class DailyDungeon : public SlideSection {
 public:
  enum WeekofDay { sun, mon, tue, wed, thu, fri, sat };

  Ref<DailyStageInfoWidget> _dailyStageInfoWidget;
  Ref<::DailyDungeonElement> DailyDungeonElement;  // made for each dungeon
  // `ButtonList` has a tab for each day from Monday to Friday.

  void InitializeWidget() override;
  using SlideSection::InitializeWidget;
  static ComponentParts Parts();

 protected:
  void FillPanel(int dungeonId) override;
  void ClearMarks() override;

 private:
  void SetToggles();
  void SetGrid(int weekday);

  std::vector<Ref<::DailyDungeonElement>> elements_;
};
