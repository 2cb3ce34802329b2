#include "ui/controls/ContentsNotify.h"

#include "core/Global.h"
#include "engine/widgets/Box.h"
#include "player/NotificationManager.h"

#include <algorithm>

ComponentParts ContentsNotify::Parts() {
  static constexpr Member fields[] = MEMBERS(ContentsNotify, _new_contentsConditionsAttribs, _contentsConditionsAttribs,
                                             _newNotifyImage, _notifyImage);
  return {fields, {}};
}

void ContentsNotify::OnNotify() {
  const auto isLit = [](ContentsConditionsAttrib badge) {
    return Global::NotificationManager()->GetContentsNotify(badge);
  };
  const Ref<Button> button = Host()->GetAbove<Button>();
  const bool isOpen = !button || !button->locked;  // else the lock says enough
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
