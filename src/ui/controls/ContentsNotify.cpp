/*
 * Shows at most one of three marks on a button: a running hot time goes before new content, and
 * new content before the rest. The choice is made again when the notification manager calls the
 * handler and when a hot time runs out. Under a locked button all three stay hidden.
 */
#include "ui/controls/ContentsNotify.h"

#include "core/Global.h"
#include "engine/widgets/Box.h"
#include "player/HotTime.h"
#include "player/NotificationManager.h"
#include "ui/controls/Countdown.h"

#include <algorithm>

ComponentParts ContentsNotify::Parts() {
  static constexpr Member fields[] =
      MEMBERS(ContentsNotify, _new_contentsConditionsAttribs, _contentsConditionsAttribs, _newNotifyImage, _notifyImage,
              _hotTimeImage, tbl_eventScheduler_EventType_Value);
  return {fields, {}};
}

void ContentsNotify::OnNotify() {
  const auto isLit = [](ContentsConditionsAttrib badge) {
    return Global::NotificationManager()->GetContentsNotify(badge);
  };
  const Ref<Button> button = Host()->GetAbove<Button>();
  const bool isOpen = !button || !button->locked;  // else the lock says enough
  const auto hotTimeEnd =
      isOpen && tbl_eventScheduler_EventType_Value > 0 ? HotTimeEnd(tbl_eventScheduler_EventType_Value) : std::nullopt;
  SetActive(_hotTimeImage, hotTimeEnd.has_value());
  if (hotTimeEnd) {
    SetActive(_newNotifyImage, false);
    SetActive(_notifyImage, false);
    // With an empty display the countdown serves only as a timer: at the end it calls back here
    // and the ordinary marks return. Repeated calls restart the same countdown instead of adding
    // more.
    return Countdown::Start(this, *hotTimeEnd, {}, {this, &ContentsNotify::OnNotify});
  }
  const bool isNew = isOpen && std::ranges::any_of(_new_contentsConditionsAttribs, isLit);
  SetActive(_newNotifyImage, isNew);
  SetActive(_notifyImage, isOpen && !isNew && std::ranges::any_of(_contentsConditionsAttribs, isLit));
}

void ContentsNotify::OnEnabled() {
  if (!Global::NotificationManager()) return;
  Global::NotificationManager()->ConnectNotifyhandler({this, &ContentsNotify::OnNotify});
  OnNotify();
}

void ContentsNotify::OnDisabled() {
  if (!Global::NotificationManager()) return;
  Global::NotificationManager()->DisConnectNotifyhandler({this, &ContentsNotify::OnNotify});
}
