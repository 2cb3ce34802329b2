#pragma once
#include "core/EventHanlder.h"
#include "player/EventPopups.h"
#include "tables/EventSystemTable.h"
#include "ui/Widget.h"

// The red dot of the menu of events: some mission can be rewarded.
class EventButtonNotify : public EventHanlder {
 public:
  Ref<SceneObject> NotifyImage;

  void OnEnabled() override;
  void OnCSChangeGameDataTable(const ChangedNames&) override { SetNotify(); }
  void SetNotify();
  static ComponentParts Parts();
};

// Tells of one thing that has become possible. Then the next notice has its turn.
class EventNotificationWidget : public Widget {
 public:
  Ref<Text> _msgText;

  void InitializeWidget(const Value& eventNotificationData) override;
  using Widget::InitializeWidget;
  void FinalizeWidget() override;
  static ComponentParts Parts();
};

// The banner of the hot time: there while it runs, with the time left. A touch tells what it brings.
class HotTimeEventModule : public Component {
 public:
  bool IsEnableActive = true;  // looks by itself whenever it is shown
  int _tbl_eventScheduler_EventType_Value = -1;
  Ref<SceneObject> _Obj, _msgPopup;
  Ref<ButtonUIModule> _buttonUIModule;
  Ref<Text> _titleText, _msgText, _remainTimeText;
  Ref<Image> _iconImage;

  void CheckHotTime(int eventType);
  void Set_msgPopup(bool on) { SetActive(_msgPopup, on); }
  void OnEnabled() override;
  static ComponentParts Parts();
};
