/*
 * Fills the panels for friends, recommended players and friend requests, and sends what their
 * buttons ask for. Friends and requests come from the player's local tables: their panels fill on
 * being enabled, and again when a change names their table. Recommendations are fetched from the
 * server each time their panel is enabled. Rows bind their buttons in Set. Since a row may show
 * somebody else by the time an answer comes, the answers work with copied values and not with the
 * row.
 */
#include "screens/friends/FriendPanels.h"

#include "core/Changes.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "network/NetworkManager.h"
#include "protocol/Friends.h"
#include "protocol/PlayerState.h"
#include "protocol/Social.h"
#include "screens/chat/ChatWidget.h"
#include "screens/friends/FriendsInviteWidget.h"
#include "tables/CharacterTable.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

using UIExtension::TextExtension;

// The date is kept as a day number, so a gift counts as sent until Now() reaches another day, not
// for 24 hours: one sent at 23:50 no longer counts at 0:10.
static bool IsSentToday(const Database::game::t_friend& friendOf) {
  return friendOf.friendship_date == Global::NetworkManager()->Now().DayNumber();
}

// ---- A friend

ComponentParts FriendListElement::Parts() {
  static constexpr Member fields[] = MEMBERS(FriendListElement, _friendShipSend_ButtonUIModule, _breakUp_ButtonUIModule,
                                             _whisper_ButtonUIModule, _invite_ButtonUIModule, _friendShipSend_Notify);
  return {fields, {}};
}

void FriendListElement::Set(const Friend& t_friend) {
  // Has to come first, because Set_breakUp_ButtonUIModule reads the date of the friendship from
  // friend_.
  friend_ = t_friend;
  SetPlayer(*t_friend);
  SetText(_last_api_dateText, Friendship::LastSeen(t_friend->last_api_date));
  Set_FriendShipSend_ButtonUIModule(IsSentToday(*t_friend));
  Set_breakUp_ButtonUIModule();
  const auto whisper = [this] {
    // Looked up on the press and not when the row is filled. A character the table doesn't know is
    // taken as class 1, so the chat still gets a class.
    const auto character = TBL::CharacterTable::Character::Find(friend_->character_id);
    const int type = character ? character->class_type : 1;
    ChatWidget::Whisper(friend_->uid, friend_->nick_name, friend_->level,
                        static_cast<GameSlice::eCharacterClassType>(type));
    Host()->GetAbove<Widget>()->OnRemoveSelf();  // the chat lies beneath
  };
  if (_whisper_ButtonUIModule) _whisper_ButtonUIModule->SetButtonAction(true, {this, whisper});
  BindInvite(_invite_ButtonUIModule, t_friend->uid, t_friend->nick_name);
}

void FriendListElement::Set_FriendShipSend_ButtonUIModule(bool isSent) {
  constexpr int kSentToday = 11000307;
  // Set before the check for the button, so that a layout with the mark alone still shows it
  // right.
  SetActive(_friendShipSend_Notify, !isSent);
  if (!_friendShipSend_ButtonUIModule) return;
  isSent ? _friendShipSend_ButtonUIModule->Lock(TextExtension::GetMessageText(kSentToday))
         : _friendShipSend_ButtonUIModule->SetButtonAction(true, {this, &FriendListElement::RequestFriendShipSend});
}

void FriendListElement::Set_breakUp_ButtonUIModule() {
  constexpr int kTooNew = 160324, kAsk = 11000128;
  if (!_breakUp_ButtonUIModule) return;
  const TimeSpan known = Global::NetworkManager()->Now() - friend_->regist_date;
  // A friend of 23 hours can't be dropped yet, one of 24 hours can. This is decided when the row
  // is filled, so a locked button stays locked until Set runs again.
  if (known.TotalDays() < 1) return _breakUp_ButtonUIModule->Lock(TextExtension::GetText(kTooNew));
  const auto ask = [this] {  // the row may show another friend by the time of the answer
    // The uid is copied when the question opens, so a yes drops the friend who was asked about,
    // even if the row has changed since.
    Global::UIManager()->OnPopUp(ePopup::TwoBtn, MessageAbout(kAsk, friend_->nick_name),
                                 {Global::UIManager(), [uid = friend_->uid] { RequestBreakUp(uid); }});
  };
  _breakUp_ButtonUIModule->SetButtonAction(true, {this, ask});
}

void FriendListElement::RequestFriendShipSend() {
  constexpr int kSent = 11000308;
  const auto tell = [name = friend_->nick_name](bool isDone, std::int64_t uid) {
    // The toast needs more than success: Friendship::Has must still find the uid when the answer
    // comes. The name was copied at the press, so it is that of the friend who got the gift.
    if (isDone && Friendship::Has(uid)) Global::UIManager()->ShowToast(MessageAbout(kSent, name));
  };
  Requests<FriendRequests>().RequestFriendShipSend(friend_->uid, {Global::UIManager(), tell}, ShowFailure());
}

// Static, as the answer to the popup may come when the row is no longer there. Success isn't
// handled here; the list is filled again once m_t_friend_List is reported as changed.
void FriendListElement::RequestBreakUp(std::int64_t uid) {
  Requests<FriendRequests>().RequestFriendCancel(uid, {}, ShowFailure());
}

// ---- All friends

ComponentParts FriendListPanel::Parts() {
  static constexpr Member fields[] =
      MEMBERS(FriendListPanel, _friendListGrid, _friendShipSendAll_ButtonUIModule, _emptyFriendsListMessage);
  return {fields, {}};
}

void FriendListPanel::OnEnabled() {
  EventHanlder::OnEnabled();
  Init();
}

// Other tables change too, and filling the grid for them would be wasted, so the names are checked
// first.
void FriendListPanel::OnCSChangeGameDataTable(const ChangedNames& names) {
  if (HasAny(names, {"m_t_friend_List"})) Init();
}

// Can run any number of times: it sets the grid, the message and the button anew from the table.
void FriendListPanel::Init() {
  constexpr int kAllHaveGifts = 11000322;
  const auto& friends = Global::DataManager()->GameDataTable()->m_t_friend_List;
  if (_friendListGrid) _friendListGrid->Set(friends);
  SetActive(_emptyFriendsListMessage, friends.empty());
  SetActive(_friendShipSendAll_ButtonUIModule, !friends.empty());
  if (!_friendShipSendAll_ButtonUIModule) return;
  // With gifts sent to two of three friends the button still works; with all three it is locked.
  // An empty list counts as all sent too, but then the button was hidden above.
  std::ranges::all_of(friends, [](const auto& each) { return IsSentToday(*each); })
      ? _friendShipSendAll_ButtonUIModule->Lock(TextExtension::GetMessageText(kAllHaveGifts))
      : _friendShipSendAll_ButtonUIModule->SetButtonAction(true, {this, &FriendListPanel::RequestFriendShipSendAll});
}

void FriendListPanel::RequestFriendShipSendAll() {
  constexpr int kAllSent = 11000309;
  const auto tell = [](bool isDone) {
    if (isDone) Global::UIManager()->ShowToast(TextExtension::GetMessageText(kAllSent));
  };
  Requests<FriendRequests>().RequestFriendShipSendAll({this, tell}, ShowFailure());
}

// ---- Recommended players

ComponentParts RecommandFriendsElement::Parts() {
  static constexpr Member fields[] = MEMBERS(RecommandFriendsElement, _friend_Apply_ButtonUIModule);
  return {fields, {}};
}

void RecommandFriendsElement::Set(const FriendRequests::Player& displayGameFriendInfo) {
  SetPlayer(*displayGameFriendInfo);
  Friendship::BindRequest(_friend_Apply_ButtonUIModule, displayGameFriendInfo->uid, displayGameFriendInfo->nick_name);
}

ComponentParts RecommandFriendsPanel::Parts() {
  static constexpr Member fields[] = MEMBERS(RecommandFriendsPanel, _recommandFriendsGrid, _emptyFriendsListMessage);
  return {fields, {}};
}

// The recommendations aren't read from the local tables, so there is no change to wait for, and
// each opening asks again.
void RecommandFriendsPanel::OnEnabled() {
  EventHanlder::OnEnabled();
  RequestFriendRecommendList();
}

void RecommandFriendsPanel::RequestFriendRecommendList() {
  const auto show = [this](bool isDone, const List<FriendRequests::Player>& players) {
    // A failure empties the grid so that no old players stay in it. The message for an empty list
    // is left as it was, since a failed request doesn't tell that there is nobody to recommend.
    if (_recommandFriendsGrid) _recommandFriendsGrid->Set(isDone ? players : List<FriendRequests::Player>());
    if (isDone) SetActive(_emptyFriendsListMessage, players.empty());
  };
  Requests<FriendRequests>().RequestFriendRecommendList({this, show}, ShowFailure());
}

// ---- Requests to the player

ComponentParts RequestFriendsElement::Parts() {
  static constexpr Member fields[] =
      MEMBERS(RequestFriendsElement, _friend_Accept_ButtonUIModule, _friend_Deny_ButtonUIModule);
  return {fields, {}};
}

void RequestFriendsElement::Set(const FriendRequests::Application& t_friend_apply) {
  constexpr int kIsFull = 11000132;
  application_ = t_friend_apply;
  SetPlayer(*t_friend_apply);
  if (_friend_Accept_ButtonUIModule) {
    // Asked when the row is filled. A full friend list locks accepting only; the request can still
    // be denied.
    Friendship::IsFull()
        ? _friend_Accept_ButtonUIModule->Lock(TextExtension::GetMessageText(kIsFull))
        : _friend_Accept_ButtonUIModule->SetButtonAction(true, {this, &RequestFriendsElement::Friend_Accept});
  }
  if (_friend_Deny_ButtonUIModule) {
    _friend_Deny_ButtonUIModule->SetButtonAction(true, {this, &RequestFriendsElement::Friend_Deny});
  }
}

void RequestFriendsElement::Friend_Accept() {
  constexpr int kAccepted = 11000311;
  // The answer brings the application along, so the toast takes the name from there and needs
  // nothing of the row.
  const auto tell = [](bool isDone, const FriendRequests::Application& from) {
    if (isDone) Global::UIManager()->ShowToast(MessageAbout(kAccepted, from->nick_name));
  };
  Requests<FriendRequests>().RequestFriendAccept(application_, {Global::UIManager(), tell}, ShowFailure());
}

// The row isn't removed here. It goes when m_t_friend_apply_List is reported as changed and the
// panel fills its grid again.
void RequestFriendsElement::Friend_Deny() {
  Requests<FriendRequests>().RequestFriendAcceptCancel(application_, {}, ShowFailure());
}

ComponentParts RequestFriendsPanel::Parts() {
  static constexpr Member fields[] = MEMBERS(RequestFriendsPanel, _requestFriendsGrid, _emptyFriendsListMessage);
  return {fields, {}};
}

void RequestFriendsPanel::OnEnabled() {
  EventHanlder::OnEnabled();
  Init();
}

void RequestFriendsPanel::OnCSChangeGameDataTable(const ChangedNames& names) {
  if (HasAny(names, {"m_t_friend_apply_List"})) Init();
}

// Shows the message for an empty list exactly when there are no applications, so it also appears
// after the last one is answered and the table has changed.
void RequestFriendsPanel::Init() {
  const auto& applications = Global::DataManager()->GameDataTable()->m_t_friend_apply_List;
  if (_requestFriendsGrid) _requestFriendsGrid->Set(applications);
  SetActive(_emptyFriendsListMessage, applications.empty());
}
