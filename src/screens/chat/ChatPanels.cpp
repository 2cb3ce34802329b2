/*
 * Shows the lines of one kind in a tab and sends what the player writes there. While a panel is
 * enabled it listens to the chat manager, which owns the lines: a new line is appended, and a
 * refresh fills the list again through Init. SendMsg checks the text and leaves the sending to the
 * virtual Send. The whisper panel overrides these steps to work on one conversation, the one whose
 * player is `target_`, and keeps the list of conversations and the send button in step with it.
 */
#include "screens/chat/ChatPanels.h"

#include "base/Numbers.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "multiplayer/ChatManager.h"
#include "protocol/PlayerState.h"
#include "tables/Lookups.h"
#include "tables/Messages.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

using UIExtension::TextExtension;

static bool IsOwn(const ChatMessage& line) { return line.player_uid == Global::DataManager()->GameDataTable()->uid; }

// ---- Any panel

ComponentParts ChatPanel::Parts() {
  static constexpr Member fields[] = MEMBERS(ChatPanel, _chatGrid, _emptyMessage, _send_ButtonUIModule, _InputField);
  return {fields, {}};
}

void ChatPanel::OnEnabled() {
  ChatManager& chat = *Global::ChatManager();
  // These are virtual methods, so the whisper panel's own versions are called from here as well.
  // OnDisabled has to remove the same pairs.
  chat.OnChannelChatEvent.Add({this, &ChatPanel::AddChattingMessage});
  chat.OnRefreshEvent.Add({this, &ChatPanel::OnRefresh});
  if (_InputField) {
    _InputField->Set("");
    // The field outlives a change of tabs. Without this, each return to the tab would add one more
    // sender and a line would go out several times.
    _InputField->onSubmit.RemoveAll();
    const auto sendAndGoOn = [this](const std::string&) {
      // Goes through the button, so that a locked one also stops the enter key. Selecting the
      // field again lets the player write on.
      _send_ButtonUIModule ? _send_ButtonUIModule->OnClick() : SendMsg();  // it may be locked
      _InputField->Select();
    };
    _InputField->onSubmit.Add({this, sendAndGoOn});
  }
  if (_send_ButtonUIModule) _send_ButtonUIModule->SetButtonAction(true, {this, &ChatPanel::SendMsg});
  // Reads `kind`, which therefore has to be set before the panel is switched on;
  // ChatWidget::OnList keeps to that order.
  Init();
  if (_chatGrid) _chatGrid->GoToEnd();
}

void ChatPanel::OnDisabled() {
  // The manager may be gone already when the panels are switched off.
  if (!Global::ChatManager()) return;
  Global::ChatManager()->OnChannelChatEvent.Remove({this, &ChatPanel::AddChattingMessage});
  Global::ChatManager()->OnRefreshEvent.Remove({this, &ChatPanel::OnRefresh});
}

void ChatPanel::Init() { Fill(Global::ChatManager()->Lines(kind)); }

void ChatPanel::Fill(const std::vector<ChatLine>& lines) {
  SetActive(_emptyMessage, lines.empty());
  if (_chatGrid) _chatGrid->Renew(lines);
}

void ChatPanel::Append(const ChatLine& line) {
  SetActive(_emptyMessage, false);
  if (_chatGrid) _chatGrid->Add(line, IsOwn(*line));
}

void ChatPanel::AddChattingMessage(const ChatLine& line) {
  // The event brings the lines of other channels too.
  if (line->eChannelType == kind) Append(line);
}

void ChatPanel::SendMsg() {
  constexpr int kBanned = 10000029;
  constexpr std::size_t kMost = 60;
  if (!_InputField || _InputField->text.empty()) return;
  // Shortened before the check for banned words, so that what is checked is what is sent. The
  // field is emptied first, and a refused text is therefore gone as well.
  const std::string text = Shorten(_InputField->text, kMost, kMost - 1);
  _InputField->Set("");
  if (!HasBannedWord(text)) return Send(text);
  Global::UIManager()->OnPopUp(ePopup::OneBtn, System::Linq::MessageExtentions::SystemMessage(kBanned, "Banned Words"));
}

void ChatPanel::Send(const std::string& text) { Global::ChatManager()->SendChattingMassage(text, kind); }

// ---- Whom one whispers with

ComponentParts WhisperUserElement::Parts() {
  static constexpr Member fields[] = MEMBERS(WhisperUserElement, _classiconResources, _classiconImage, _usernameText,
                                             _levelText, _buttonUIModule, _onLineMark, _offLineMark, _notifyMark);
  return {fields, {}};
}

void WhisperUserElement::Set(const Conversation& conversation) {
  UIExtension::SetClassIcon(_classiconImage, _classiconResources, static_cast<int>(conversation->class_type));
  UIExtension::SetPlayerText(_usernameText, conversation->player_name);
  SetText(_levelText, Numbers::Format(std::int64_t{conversation->player_Level}, "n0"));
  SetActive(_onLineMark, conversation->isOnLine);
  SetActive(_offLineMark, !conversation->isOnLine);
  SetActive(_notifyMark, !conversation->_isRead);
  if (!_buttonUIModule) return;
  // Keeps the uid and not the conversation, and looks the panel up at the touch. The row has to
  // lie below a WhisperChatPanel.
  const auto open = [this, uid = conversation->player_uid] { Host()->GetAbove<WhisperChatPanel>()->OnWhisper(uid); };
  _buttonUIModule->SetButtonAction(true, {this, open});
}

void WhisperUserGrid::Mark(const Ref<DynamicListElement>& element, bool isChosen) {
  const auto user = CastTo<WhisperUserElement>(element);
  if (user && user->_buttonUIModule) user->_buttonUIModule->SetChosen(isChosen);
}

// ---- Whispers

ComponentParts WhisperChatPanel::Parts() {
  static constexpr Member fields[] = MEMBERS(WhisperChatPanel, _whisperUserGrid);
  return {fields, {}};
}

// Null when no conversation is chosen or the manager doesn't hold it. It is looked up anew each
// time, so a conversation that has been dropped there isn't used on.
Conversation WhisperChatPanel::Open() const {
  const auto& all = Global::ChatManager()->WhisperChatMessageDictionary();
  const auto found = all.find(target_);
  return found == all.end() ? nullptr : found->second;
}

void WhisperChatPanel::Init() {
  // Marked as read before the list is made, because both the order of the rows and their marks
  // depend on it.
  if (const Conversation open = Open()) open->_isRead = true;
  ListConversations();
  const Conversation open = Open();
  Fill(open ? open->_chatMessages : std::vector<ChatLine>());
  // Overrides what Fill has just set: the hint is for having no conversation open, and not for an
  // open one that has no lines yet.
  SetActive(_emptyMessage, !open);
  Set_send_ButtonUIModule();
}

// The open one first, then those that were read.
void WhisperChatPanel::ListConversations() {
  if (!_whisperUserGrid) return;
  std::vector<Conversation> all;
  for (const auto& [uid, conversation] : Global::ChatManager()->WhisperChatMessageDictionary()) {
    all.push_back(conversation);
  }
  // With 7 as the target, 5 read and 3 unread, the keys are 0, 1 and 2 and the order is 7, 5, 3.
  // Equal keys keep the dictionary's order.
  std::ranges::stable_sort(all, {}, [this](const Conversation& each) {
    return each->player_uid == target_ ? 0 : each->_isRead ? 1 : 2;
  });
  // The sort puts the target at index 0 if it is there at all, so looking at the first entry is
  // enough; -1 chooses none.
  _whisperUserGrid->Choose(!all.empty() && all[0]->player_uid == target_ ? 0 : -1);
  _whisperUserGrid->Set(all);
  SetActive(_whisperUserGrid, !all.empty());
}

void WhisperChatPanel::OnWhisper(std::int64_t playerUId) {
  // Comes before Init, which finds the conversation by it.
  target_ = playerUId;
  if (_InputField) _InputField->Set("");
  Init();
  if (_chatGrid) _chatGrid->GoToEnd();
}

void WhisperChatPanel::Set_send_ButtonUIModule() {
  constexpr int kIsAway = 11000334, kChooseFirst = 11000346;
  if (!_send_ButtonUIModule) return;
  const Conversation open = Open();
  // Locked with a reason: either the other player is away, or nobody has been chosen yet.
  open && open->isOnLine ? _send_ButtonUIModule->SetButtonAction(true, {this, &ChatPanel::SendMsg})
                         : _send_ButtonUIModule->Lock(TextExtension::GetMessageText(open ? kIsAway : kChooseFirst));
}

void WhisperChatPanel::AddChattingMessage(const ChatLine& line) {
  if (line->eChannelType != kind) return;
  const Conversation open = Open();
  // The uid of a line can't tell the conversation, since an own line carries the player's. Instead
  // the line must be the last one of the open conversation, which relies on the manager storing it
  // before it raises the event. A line for another conversation changes only the list.
  if (open && !open->_chatMessages.empty() && open->_chatMessages.back() == line) {
    open->_isRead = true;
    Append(line);
    Set_send_ButtonUIModule();
  }
  ListConversations();
}

void WhisperChatPanel::Send(const std::string& text) {
  // Holds the conversation that was open at the time of sending. If the player has opened another
  // one when the failure arrives, the right one is still marked as away, and the button is set for
  // the one open now.
  const auto fail = [this, to = Open()](const std::string& why, bool isAway) {
    Global::UIManager()->ShowToast(why);
    if (!isAway) return;
    to->isOnLine = false;
    ListConversations();
    Set_send_ButtonUIModule();
  };
  if (const Conversation to = Open()) Global::ChatManager()->WhisperAsync(to->player_uid, text, {this, fail});
}
