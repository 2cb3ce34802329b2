#pragma once
#include "tables/EventSystemTable.h"
#include "ui/Widget.h"
#include "ui/rewards/RewardItemElement.h"

// A day of the login calendar: received, to be taken today, or yet to come.
class LoginEventElement : public Component {
 public:
  Ref<RewardItemElement> _rewardItemElement;
  Ref<Text> _eventType_ValueText;  // which day it is
  Ref<SceneObject> _completeMark, _today_login_Mark, _disableMark;
  Ref<ButtonUIModule> _buttonUIModule;

  using LoginReward = TBL::EventSystemTable::LoginReward;
  void Set(LoginReward::Handle row, Callback<int> action);
  bool Is_today_login() const;  // whether it can be taken now
  void OnReward() { action_(tbl_LoginReward_->ID); }
  void OnToolTip();
  static ComponentParts Parts();

 private:
  void Set_completeMark();
  bool IsReceived() const;

  LoginReward::Handle tbl_LoginReward_;
  Callback<int> action_;
};

// The login calendar: a reward for each day on which the player comes. Opened with the event's schedule.
class LoginEventWidget : public Widget {
 public:
  Ref<Text> _titleText;
  Ref<LoginEventElement> _loginEventElement;  // made as often as there are days

  void InitializeWidget(const Value& eventScheduler) override;
  using Widget::InitializeWidget;
  void OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) override;
  void RequestEventSystemDaysLoginReward(int groupid);
  static ComponentParts Parts();

 private:
  void Set();
  void RecieveEventSystemDaysLoginReward(int groupid, bool success);

  TBL::EventSystemTable::EventScheduler::Handle tbl_eventScheduler_;
};
