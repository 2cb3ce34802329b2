#pragma once
#include "tables/EventSystemTable.h"
#include "ui/Widget.h"
#include "ui/controls/Effects.h"
#include "ui/rewards/RewardItemElement.h"

// A level with its reward.
class LevelUpEventElement : public Component {
 public:
  Ref<RewardItemElement> _rewardItemElement;
  Ref<Text> _titleText;
  Ref<SceneObject> _completeMark, notifyMark;
  Ref<ButtonUIModule> _buttonUIModule;

  using LevelReward = TBL::EventSystemTable::LevelReward;
  void Set(LevelReward::Handle row, Callback<int> action);
  void RequestLevelUpReward() { action_(tbl_LevelReward_->ID); }
  static ComponentParts Parts();

 private:
  void Set_buttonUIModule(bool isReceived);

  LevelReward::Handle tbl_LevelReward_;
  Callback<int> action_;
};

// The rewards for the levels that the player reaches.
class LevelUpEventWidget : public Widget {
 public:
  Ref<LevelUpEventElement> _levelUpEventElement;  // made as often as there are rewards

  void InitializeWidget(const Value& data) override;
  using Widget::InitializeWidget;
  void OnCSChangeGameDataTable(const ChangedNames&) override { Set(); }
  void RequestLevelUpReward(int index);
  static ComponentParts Parts();

 private:
  void Set();
  void ReceiveLevelUpReward(int index, bool success);
};

// Celebrates a new level for a moment. Then the next notice has its turn.
class LevelUpWidget : public Widget {
 public:
  Ref<SceneObject> _obj;  // appears once the level stands there
  Ref<UIAnimationTrigger> _uIAnimationTrigger;
  Ref<Text> _levelText;

  void InitializeWidget(const Value& data) override;
  using Widget::InitializeWidget;
  void FinalizeWidget() override;
  void OnExitTrigger(const std::string& trigger);
  static ComponentParts Parts();

 private:
  Task Leave();
};
