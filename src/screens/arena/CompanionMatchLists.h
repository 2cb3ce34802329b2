#pragma once
#include "screens/arena/CompanionMatchList.h"
#include "ui/Widget.h"

// The battles that the player's companions have fought.
class CompanionMatchRecordWidget : public Widget {
 public:
  Ref<Text> _winPer;
  Ref<CompanionMatchGrid> _matchGrid;
  Ref<SceneObject> _emptyMessage;

  void InitializeWidget() override;
  using Widget::InitializeWidget;
  static ComponentParts Parts();
};

// What a part of the ranking gets each week.
class CompanionMatchRewardListElement : public Component {
 public:
  Ref<Text> _rank;
  std::vector<Ref<Image>> _rewardIcon;
  std::vector<Ref<Text>> _rewardCount;

  void Set(int index);
  static ComponentParts Parts();
};

class CompanionMatchRewardListWidget : public Widget {
 public:
  Ref<CompanionMatchRewardListElement> _rewardListElement;  // made for each part

  void InitializeWidget() override;
  using Widget::InitializeWidget;
  static ComponentParts Parts();
};
