#pragma once
#include "player/LoginEvent.h"
#include "ui/controls/ButtonUIModule.h"

// The way into an event: a button that opens its window, or says why it is closed. That is decided once, when it is
// shown first.
class EventModule : public Component {
 public:
  Ref<ButtonUIModule> _buttonUIModule;
  Ref<Text> _titleText;
  Ref<Image> _iconImage;

  using EventScheduler = TBL::EventSystemTable::EventScheduler;
  bool IsValid() const;  // whether the event is open now
  void OnStarted() override;
  static ComponentParts Parts();

 protected:
  EventModule(EventScheduler::Handle (*find)(), const char* window) : find_(find), window_(window) {}

 private:
  EventScheduler::Handle (*find_)();
  const char* window_;
  EventScheduler::Handle tbl_eventScheduler_;
};

class LoginEventModule : public EventModule {
 public:
  LoginEventModule() : EventModule(FindLoginEvent, "Widgets/LoginEventWidget") {}
};

class LevelUpEventModule : public EventModule {
 public:
  LevelUpEventModule() : EventModule([] { return EventScheduler::Find(3000); }, "Widgets/LevelUpEventWidget") {}
};
