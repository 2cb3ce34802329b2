/*
 * Draws the login calendar and lets the player take the reward of the day. LoginEventWidget
 * chooses the rows for ordinary or returning players and hands them to its elements, which work
 * out from the player's record and the shared Event_id_list whether a day is due, received or
 * still to come. A press on a due day goes back to the widget, which strikes the row from that
 * list, sends the request and restores the list if the reward was refused. After a success the
 * redraw comes from the change of the record, not from the answer.
 */
#include "screens/shops/LoginEventWidget.h"

#include "core/Changes.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "core/util/StringUtil.h"
#include "network/NetworkManager.h"
#include "network/requests/ShopRequests.h"
#include "player/ContentsManager.h"
#include "protocol/Containers.h"
#include "protocol/Quests.h"
#include "screens/shops/EventRewards.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

#include <algorithm>

using UIExtension::TextExtension;

// The group picks both the calendar's rows and the player's record, so the two have to agree; the
// other number is the ID of the schedule that turns the calendar into the one for returning
// players.
static constexpr int kEventGroup = 10020, kReturningPlayers = 1200;

// What the player has taken so far; null before the first day.
static auto FindRecord() {
  return FindRow(Global::DataManager()->GameDataTable()->m_t_event_system_login_reward_List,
                 &Database::game::t_event_system_login_reward::event_group_id, kEventGroup);
}
static int Today() { return Global::NetworkManager()->Now().DayNumber(); }

// ---- A day

ComponentParts LoginEventElement::Parts() {
  using Element = LoginEventElement;
  static constexpr Member fields[] = MEMBERS(Element, _rewardItemElement, _eventType_ValueText, _completeMark,
                                             _today_login_Mark, _disableMark, _buttonUIModule);
  return {fields, {}};
}

void LoginEventElement::Set(LoginReward::Handle row, Callback<int> action) {
  tbl_LoginReward_ = std::move(row);
  action_ = std::move(action);
  const auto reward = RewardOf(*tbl_LoginReward_, eRewardItemType::LoginEvent);
  if (_rewardItemElement) _rewardItemElement->Set(reward->Count() > 0 ? &reward->GetList()[0] : nullptr);
  SetText(_eventType_ValueText, StringUtil::Format("{0:n0}", tbl_LoginReward_->EventType_Value));
  Set_completeMark();
}

// Whoever has never taken one begins with the first day; else the server says at the login which day it is.
bool LoginEventElement::Is_today_login() const {
  const auto& records = Global::DataManager()->GameDataTable()->m_t_event_system_login_reward_List;
  const auto& due = Global::ContentsManager()->Event_id_list;
  // The due list holds row IDs, not day numbers, and isn't looked at while the player has no
  // record.
  return records.empty() ? tbl_LoginReward_->EventType_Value == 1
                         : std::ranges::find(due, tbl_LoginReward_->ID) != due.end();
}

bool LoginEventElement::IsReceived() const {
  const auto record = FindRecord();
  if (!record) return false;
  // Whoever has taken the returning players' first day goes on with the ordinary ones, which the record counts then.
  if (tbl_LoginReward_->User_Type != 0 && record->user_type == 0) return tbl_LoginReward_->EventType_Value == 1;
  // A count of 0 dated today means that the round was completed today, so the days still show as
  // received until the date changes.
  const bool isOver = record->reward_count == 0 && record->reward_date == Today();
  // With a count of 3, days 1 to 3 are received and day 4 is not.
  return isOver || record->reward_count >= tbl_LoginReward_->EventType_Value;
}

void LoginEventElement::Set_completeMark() {
  constexpr int kReceived = 160431;
  // Being due outranks being received, so exactly one of the three marks is shown.
  const bool isToday = Is_today_login(), isReceived = !isToday && IsReceived();
  SetActive(_today_login_Mark, isToday);
  SetActive(_completeMark, isReceived);
  SetActive(_disableMark, !isToday && !isReceived);
  if (!_buttonUIModule) return;
  const auto sayReceived = [] { Global::UIManager()->ShowToast(TextExtension::GetText(kReceived)); };
  // The first entry whose condition holds gives the button its action, so the last one, which is
  // true in any case, serves the days to come.
  _buttonUIModule->BindFirst({{isToday, true, {this, &LoginEventElement::OnReward}},
                              {isReceived, true, {this, sayReceived}},
                              {true, true, {this, &LoginEventElement::OnToolTip}}});
}

void LoginEventElement::OnToolTip() {
  if (_rewardItemElement) _rewardItemElement->OnTooltip();
}

// ---- The calendar

ComponentParts LoginEventWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(LoginEventWidget, _titleText, _loginEventElement);
  return {fields, {}};
}

void LoginEventWidget::InitializeWidget(const Value& eventScheduler) {
  const auto* const event = eventScheduler.Get<TBL::EventSystemTable::EventScheduler::Handle>();
  // Set reads the schedule's ID, so without a schedule the widget goes away before it draws
  // anything.
  if (!event || !*event) return OnRemoveSelf();
  tbl_eventScheduler_ = *event;
  Set();
  Widget::InitializeWidget(eventScheduler);
}

void LoginEventWidget::OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) {
  if (HasAny(modifiedDataTypes, {"m_t_event_system_login_reward_List"})) Set();
}

void LoginEventWidget::Set() {
  constexpr int kTitle = 160418, kWelcomeBack = 160421;
  const bool isBack = tbl_eventScheduler_->ID == kReturningPlayers;
  SetText(_titleText, TextExtension::GetText(isBack ? kWelcomeBack : kTitle));
  std::vector<LoginEventElement::LoginReward::Handle> days;
  for (const auto& row : LoginEventElement::LoginReward::All()) {
    if (row->EventGroup_ID == kEventGroup && row->User_Type == (isBack ? 1 : 0)) days.push_back(row);
  }
  if (days.empty()) return;
  const auto elements = Global::UIManager()->GetListElementArray(_loginEventElement, static_cast<int>(days.size()));
  for (std::size_t i = 0; i < elements.size(); ++i) {
    elements[i]->Set(days[i], {this, &LoginEventWidget::RequestEventSystemDaysLoginReward});
  }
}

// The day is taken before the answer redraws the calendar, and comes back where there was no reward. There was one
// where only the answer was lost.
void LoginEventWidget::RequestEventSystemDaysLoginReward(int groupid) {
  // A press while the network is busy ends before the list is touched. A second request would copy
  // a list from which the first day is already struck, and could later restore that one.
  if (Global::NetworkManager()->IsNotworkProcessing()) return;
  std::vector<int>& due = Global::ContentsManager()->Event_id_list.Items();
  // With 5 and 6 due, taking 5 leaves 6 in the list; a refusal puts 5 and 6 back.
  const std::vector<int> before = due;
  std::erase(due, groupid);
  const auto giveBack = [this, before] {
    const auto record = FindRecord();
    if (!record || record->reward_date != Today()) Global::ContentsManager()->Event_id_list.Items() = before;
    Set();
  };
  const auto received = [this, giveBack](int id, bool success) {
    success ? RecieveEventSystemDaysLoginReward(id, success) : giveBack();
  };
  const auto failed = [giveBack](GameSlice::eErrorCode code, const std::exception_ptr&) {
    giveBack();
    Global::UIManager()->ShowError(code);
  };
  Requests<ShopRequests>().RequestEventSystemDaysLoginReward(groupid, {this, received}, {this, failed});
}

// Despite its name, groupid is the ID of a single row, the one that OnReward handed over.
void LoginEventWidget::RecieveEventSystemDaysLoginReward(int groupid, bool success) {
  constexpr int kRewardOfDay = 160420;
  const auto row = LoginEventElement::LoginReward::Find(groupid);
  if (!success || !row) return;
  Global::UIManager()->ShowRewards(StringUtil::Format(TextExtension::GetText(kRewardOfDay), row->EventType_Value),
                                   RewardOf(*row, eRewardItemType::LoginEvent));
}
