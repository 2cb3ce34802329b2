#pragma once
#include "multiplayer/ChatMessage.h"
#include "ui/Widget.h"

// Lines of the chat that show up over everything for a while. Both are opened with a `ChatLine`.

// One that the player would have missed.
class ChatAlarmWidget : public Widget {
 public:
  Ref<SceneObject> _panelObj;
  std::vector<Ref<SceneObject>> _titleObjs;  // by the kind of the line
  Ref<Text> _msgText;
  float _lifeTime = 1;

  void InitializeWidget(const Value& line) override;
  using Widget::InitializeWidget;
  void Update() override;
  // The chat's corner is where the left thumb steers in a battle: what lies there moves up then.
  static void LeaveRoomToSteer(const Ref<Component>& corner);
  static ComponentParts Parts();

 private:
  static std::string TextOf(const ChatMessage& line);

  float shownFor_ = 0;
};

// What the server tells everybody. It doesn't lie over the open chat, which lists it too.
class SystemNotifyMessageWidget : public Widget {
 public:
  Ref<SceneObject> _panelObj;
  Ref<Text> NotifyText;
  float _removetime = 20;
  int textCount = 20, termCount = 20;  // how often the text is repeated, and the gaps behind it

  void InitializeWidget(const Value& line) override;
  using Widget::InitializeWidget;
  void FinalizeWidget() override;
  void Update() override;
  static ComponentParts Parts();

 private:
  float shownFor_ = 0;
};
