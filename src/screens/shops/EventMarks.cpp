/*
 * Shows three separate marks of events: a red dot for missions, a notice and the banner of the hot
 * time. They share no state and differ in when they look. The dot is worked out at each enabling
 * and each change of the game data; the notice chooses its text once, at opening, and asks for a
 * refresh when it ends; the banner checks the schedule and sets a countdown that calls the check
 * again.
 */
#include "screens/shops/EventMarks.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "player/ContentsMission.h"
#include "player/HotTime.h"
#include "player/NotificationManager.h"
#include "tables/HotTimes.h"
#include "ui/UIExtension.h"
#include "ui/controls/Countdown.h"

#include <algorithm>

using UIExtension::TextExtension;

// ---- The red dot

ComponentParts EventButtonNotify::Parts() {
  static constexpr Member fields[] = MEMBERS(EventButtonNotify, NotifyImage);
  return {fields, {}};
}

void EventButtonNotify::OnEnabled() {
  EventHanlder::OnEnabled();
  SetNotify();
}

void EventButtonNotify::SetNotify() {
  const auto& player = Global::DataManager()->GameDataTable();
  const auto isDone = [](const auto& mission) {
    return UIExtension::Table::ContentsMission::ConditionFunction::CheckCanCompleteMission(*mission);
  };
  // One mission from either list is enough. The player is tested first, as the lists can't be read
  // before the game data is there; until then the dot is hidden.
  SetActive(NotifyImage, player && (std::ranges::any_of(player->m_t_daily_mission_List, isDone) ||
                                    std::ranges::any_of(player->m_t_weekly_mission_List, isDone)));
}

// ---- The notice

ComponentParts EventNotificationWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(EventNotificationWidget, _msgText);
  return {fields, {}};
}

void EventNotificationWidget::InitializeWidget(const Value& eventNotificationData) {
  using enum EventNotificationType;
  const auto* const data = eventNotificationData.Get<EventNotificationData>();
  if (!data) return OnRemoveSelf();
  constexpr std::pair<EventNotificationType, int> messages[] = {
      {daily, 15000050}, {weekly, 15000060}, {achievement, 15000080}};
  constexpr int kLevelUp = 130066;
  // The level-up is missing from the pairs because its text comes from GetText and not from
  // GetMessageText. A type that is neither there nor a level-up gives an empty notice.
  const auto message = std::ranges::find(messages, data->type, &std::pair<EventNotificationType, int>::first);
  SetText(_msgText, message != std::end(messages) ? TextExtension::GetMessageText(message->second)
                    : data->type == levelup       ? TextExtension::GetText(kLevelUp)
                                                  : "");
  Widget::InitializeWidget(eventNotificationData);
}

void EventNotificationWidget::FinalizeWidget() {
  Widget::FinalizeWidget();
  // Comes after the base has finalized this notice, so that the refresh finds it finished.
  Global::NotificationManager()->EventNotifyRefresh();
}

// ---- The hot time

ComponentParts HotTimeEventModule::Parts() {
  using Module = HotTimeEventModule;
  static constexpr Member fields[] =
      MEMBERS(Module, IsEnableActive, _tbl_eventScheduler_EventType_Value, _Obj, _msgPopup, _buttonUIModule, _titleText,
              _msgText, _remainTimeText, _iconImage);
  return {fields, {}};
}

void HotTimeEventModule::OnEnabled() {
  Set_msgPopup(false);
  // With IsEnableActive off, nothing is checked here, and the owner has to call CheckHotTime with
  // the type it wants.
  if (IsEnableActive) CheckHotTime(_tbl_eventScheduler_EventType_Value);
}

void HotTimeEventModule::CheckHotTime(int eventType) {
  constexpr int kNoEvent = 160416;
  if (!_buttonUIModule) return;
  const auto row = TBL::EventSystemTable::EventScheduler::Find(kHotTimeSchedule);
  const auto end = HotTimeEnd(eventType);
  SetActive(_Obj, end.has_value());
  // No end means that no hot time runs. The lock shows the schedule's own message, or a general
  // one if there is no schedule row.
  if (!end) return _buttonUIModule->Lock(TextExtension::GetText(row ? row->EventLock_MessageID : kNoEvent));
  SetText(_msgText, TextExtension::GetText(row->Icon_ClickMessageID));
  SetText(_titleText, row->Icon_BottomText);
  UIExtension::ImageExtension::SetSprite(_iconImage, row->Icon_Path);
  // Each touch turns the explanation on or off, by the state it has at that moment.
  _buttonUIModule->SetButtonAction(true, {this, [this] { Set_msgPopup(!_msgPopup->IsActiveSelf()); }});
  // At zero the whole check runs again: the banner disappears and the button locks, unless another
  // end is found.
  CountDown(_remainTimeText, *end, {this, [this, eventType] { CheckHotTime(eventType); }});
}
