/*
 * Fills the rows of the chat's lists and keeps a list's place while lines come and go. A row gets
 * its line through Set and those that react to a touch keep it, since the touch comes later. An
 * invitation also runs a countdown: Set decides whether it is still open, Update redraws the time
 * left, and accepting it asks the server for the room and goes to its page. The grid measures
 * whether the player is at the end before it changes its lines, and scrolls afterwards.
 */
#include "screens/chat/ChatLines.h"

#include "base/Numbers.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "network/NetworkManager.h"
#include "network/requests/PartyRaidRequests.h"
#include "protocol/PlayerState.h"
#include "screens/chat/ChatWidget.h"
#include "tables/Lookups.h"
#include "tables/Messages.h"
#include "tables/MonsterAssaultTable.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/data/ArenaData.h"

using UIExtension::TextExtension;
using Code = GameSlice::eErrorCode;

// ---- Who speaks

ComponentParts ChatMessageElement::Parts() {
  static constexpr Member fields[] =
      MEMBERS(ChatMessageElement, _classiconResources, _classiconImage, _usernameText, _msgText, _levelText);
  return {fields, {}};
}

void ChatMessageElement::Set(const ChatMessage& chatMessage) {
  UIExtension::SetClassIcon(_classiconImage, _classiconResources, static_cast<int>(chatMessage.class_type));
  UIExtension::SetPlayerText(_usernameText, chatMessage.player_name);
  UIExtension::SetPlayerText(_msgText, chatMessage.message);
  SetText(_levelText, Numbers::Format(std::int64_t{chatMessage.player_Level}, "n0"));
}

// ---- A line

ComponentParts ChatListElement::Parts() {
  static constexpr Member fields[] =
      MEMBERS(ChatListElement, _player_ChatMessageElement, _other_ChatMessageElement, _buttonUIModule);
  return {fields, {}};
}

// Both looks lie in the same row and one of them is switched off, so a row can be given an own
// line and later somebody else's. An own line gets an empty action: there is no card to show for
// it.
void ChatListElement::Set(const ChatLine& line) {
  line_ = line;
  const bool isOwn = line->player_uid == Global::DataManager()->GameDataTable()->uid;
  SetActive(_player_ChatMessageElement, isOwn);
  SetActive(_other_ChatMessageElement, !isOwn);
  if (const auto& shown = isOwn ? _player_ChatMessageElement : _other_ChatMessageElement) shown->Set(*line);
  if (!_buttonUIModule) return;
  _buttonUIModule->SetButtonAction(true, isOwn ? Callback<>() : Callback<>(this, &ChatListElement::OnFriendCard));
}

void ChatListElement::OnFriendCard() {
  const auto chat = Host()->GetAbove<ChatWidget>();
  // The card belongs to the chat's window and is looked up from the row at the touch. In a battle
  // the touch does nothing.
  if (chat && chat->_friendCard && !Global::IsInGame()) chat->_friendCard->Set(line_);
}

ComponentParts NoticeListElement::Parts() {
  static constexpr Member fields[] = MEMBERS(NoticeListElement, _msgText);
  return {fields, {}};
}

// ---- An invitation

ComponentParts InviteChatListElement::Parts() {
  static constexpr Member fields[] = MEMBERS(InviteChatListElement, _classiconResources, _classiconImage, _levelText,
                                             _msgText, _remianTimeText, _accept_ButtonUIModule);
  return {fields, {}};
}

static constexpr int kIsOver = 11000299;

// How long it has been open, and how long it may be; it is over where the tables don't say.
static std::pair<double, double> TimeOf(const ChatMessage& line) {
  // The limit of -1 for a missing table value is below any time that has passed since the line
  // came, so the invitation counts as over at once.
  return {(Global::NetworkManager()->Now() - line.receiveTime).TotalSeconds(),
          UIExtension::Table::GlobalWeight::Function::GetValue("MonsterDen_InviteWatingTime", -1)};
}

void InviteChatListElement::Set(const ChatLine& line) {
  constexpr int kInvites = 11000289;
  line_ = line;
  UIExtension::SetClassIcon(_classiconImage, _classiconResources, static_cast<int>(line->class_type));
  SetText(_levelText, Numbers::Format(std::int64_t{line->player_Level}, "n0"));
  const std::string name = fmt::format("<color=#47afff>{}</color>", Plain(line->player_name));
  SetText(_msgText, StringUtil::Format(System::Linq::MessageExtentions::SystemMessage(kInvites, "{0}"), name));
  const auto [passed, allowed] = TimeOf(*line_);
  // Set before ShowTime runs, which locks the button itself if it finds the flag still up after
  // the time has run out.
  isOpen_ = passed <= allowed;
  if (_accept_ButtonUIModule) {
    isOpen_ ? _accept_ButtonUIModule->SetButtonAction(true, {this, &InviteChatListElement::OnJoingRoom})
            : _accept_ButtonUIModule->Lock(TextExtension::GetMessageText(kIsOver));
  }
  ShowTime();
}

void InviteChatListElement::Update() {
  if (isOpen_) ShowTime();
}

void InviteChatListElement::ShowTime() {
  constexpr int kExpired = 13000001, kLeft = 160280;
  const auto [passed, allowed] = TimeOf(*line_);
  if (passed <= allowed) {
    // Both times are cut to whole seconds before they are subtracted: with 30 allowed and 12.7
    // passed it shows 30 - 12 = 18. At exactly 30 it shows 0, and after that the invitation is
    // over.
    return SetText(_remianTimeText,
                   TextExtension::GetText(kLeft, static_cast<int>(allowed) - static_cast<int>(passed)));
  }
  SetText(_remianTimeText, TextExtension::GetMessageText(kExpired));
  // The exchange lets the lock happen once, at the moment of expiry. With the flag down, Update no
  // longer calls this method.
  if (std::exchange(isOpen_, false) && _accept_ButtonUIModule) {
    _accept_ButtonUIModule->Lock(TextExtension::GetMessageText(kIsOver));
  }
}

void InviteChatListElement::OnJoingRoom() {
  // Locked before the request goes out, so that a second touch doesn't send another while the
  // answer is on its way.
  _accept_ButtonUIModule->Lock(TextExtension::GetMessageText(kIsOver));
  RequestMonsterAssaultDenInviteJoinParty();
}

void InviteChatListElement::RequestMonsterAssaultDenInviteJoinParty() {
  const auto fail = [](Code code) {
    Global::UIManager()->ShowToast(System::Linq::EnumExtensions::GetErrorMessage(code));
  };
  // Holds its own copy of `line_` and no `this`, as the row may show another line by the time the
  // server answers.
  const auto enter = [fail, line = line_](bool isDone, const std::string& room) {
    if (!isDone) return fail(Code::FAILURE);
    const auto den = TBL::MonsterAssaultTable::MonsterDen::Find(line->contents_index);
    if (den) Global::Screens().GoToPage("LowRaidRoomSettingPage", LowRaidRoomSettingData(den, line->room_index, room));
  };
  Requests<PartyRaidRequests>().RequestMonsterAssaultDenInviteJoinParty(
      line_->contents_index, line_->room_index, {Global::UIManager(), enter},
      {Global::UIManager(), [fail](Code code, const std::exception_ptr&) { fail(code); }});
}

// ---- All of them

bool ChatGrid::IsAtEnd() const {
  constexpr float kNear = 200;
  // With a content of 1000, 500 scrolled and a view of 350, 150 are left below, which still counts
  // as the end. Content shorter than the view gives a negative number and counts too.
  return ContentSize().y - Scrolled() - ViewLength() < kNear;
}

// The line at the top stays there, or else the next one that is left.
void ChatGrid::Renew(const std::vector<ChatLine>& lines) {
  // Measured before Set, which changes the content's size.
  const bool follows = IsAtEnd();
  // Starting at the count leaves `read` empty when there are no rows. Otherwise it becomes the
  // smallest index among the rows that exist.
  int top = Count();
  for (const auto& row : Host()->GetAllBelow<ChatRow>()) top = std::min(top, row->SeqNumber);
  const std::vector<ChatLine> read(entries_.begin() + top, entries_.end());
  Set(lines);
  // With the lines A B C D E and C at the top, `read` is C D E. If the new lines are D E F, D is
  // the first one kept and the grid moves to its new index 0. If none is left, it goes to the end.
  const auto kept = std::ranges::find_first_of(read, lines);
  if (follows || kept == read.end()) return GoToEnd();
  MoveToGrid(static_cast<int>(std::ranges::find(lines, *kept) - lines.begin()));
}

void ChatGrid::Add(const ChatLine& line, bool isOwn) {
  // Asked before the line is added, because its height could push the end out of reach. An own
  // line scrolls down even if the player was reading older ones.
  const bool follows = isOwn || IsAtEnd();
  entries_.push_back(line);
  AddContents(1);
  if (follows) GoToEnd();
}
