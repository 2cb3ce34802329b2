/*
 * Turns a button into the way to an event. The subclass supplies a function that finds the event
 * and the name of a window; OnStarted calls the function once and keeps the result for the touch.
 */
#include "screens/shops/EventModule.h"

#include "core/Global.h"
#include "network/NetworkManager.h"
#include "tables/HotTimes.h"
#include "ui/ScreenLinks.h"
#include "ui/UIExtension.h"

ComponentParts EventModule::Parts() {
  static constexpr Member fields[] = MEMBERS(EventModule, _buttonUIModule, _titleText, _iconImage);
  return {fields, {}};
}

bool EventModule::IsValid() const {
  // False until OnStarted has looked for the event.
  return tbl_eventScheduler_ && IsOpen(*tbl_eventScheduler_, Global::NetworkManager()->Now());
}

void EventModule::OnStarted() {
  constexpr int kClosed = 160416;
  tbl_eventScheduler_ = find_();
  const EventScheduler::Handle& event = tbl_eventScheduler_;
  SetText(_titleText, event ? event->Icon_BottomText : "");
  SetActive(_iconImage, event != nullptr);
  if (event) UIExtension::ImageExtension::SetSprite(_iconImage, event->Icon_Path);
  if (!_buttonUIModule) return;
  if (!IsValid()) {
    // An event outside its time gives its own reason, an unknown one the general message.
    return _buttonUIModule->Lock(UIExtension::TextExtension::GetText(event ? event->EventLock_MessageID : kClosed));
  }
  _buttonUIModule->SetButtonAction(true, {this, [this] { OpenScreen(window_, tbl_eventScheduler_); }});
}
