/*
 * Runs the chat's window: its tabs, the dots for unread lines, and the alarm for a line that comes
 * while the window is closed. The kind of a line ties these together, as it is the index into both
 * `tabs` and `isUnread_`, and `kind_` holds the chosen one. Opening the frame sets the tabs up by
 * whether there is a room and selects one; OnList shows its panel and clears its dot. The chat
 * manager's events set and clear dots too. The static functions find the one chat widget for other
 * screens.
 */
#include "screens/chat/ChatWidget.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "multiplayer/ChatManager.h"
#include "network/NetworkManager.h"
#include "protocol/PlayerState.h"
#include "screens/chat/ChatNotices.h"
#include "ui/PageManager.h"
#include "ui/UIExtension.h"

static constexpr const char* kAlarm = "Widgets/ChatAlarmWidget";

// Pointers to members, so that one constant table serves whatever instance is asked. A place in
// the table is the number of a kind, and the order has to follow the enumeration.
struct ChatWidget::Tab {
  Ref<ButtonUIModule> ChatWidget::* button;
  Ref<ChatPanel> ChatWidget::* panel;
  Ref<SceneObject> ChatWidget::* dot;
};

// By the kind of their lines. Whispers have a panel of their own.
const std::array<ChatWidget::Tab, 6> ChatWidget::tabs = {{
    {&ChatWidget::_publicChat_ButtonUIModule, &ChatWidget::_publicChatPanel, &ChatWidget::_public_Notify},
    {&ChatWidget::_partyChat_ButtonUIModule, &ChatWidget::_partyChatPanel, &ChatWidget::_party_Notify},
    {&ChatWidget::_guildChat_ButtonUIModule, &ChatWidget::_guildChatPanel, &ChatWidget::_guild_Notify},
    {&ChatWidget::_noticeChat_ButtonUIModule, &ChatWidget::_noticeChatPanel, &ChatWidget::_notice_Notify},
    {&ChatWidget::_whisper_ButtonUIModule, nullptr, &ChatWidget::_whisper_Notify},
    {&ChatWidget::_inviteChat_ButtonUIModule, &ChatWidget::_inviteChatPanel, &ChatWidget::_invite_Notify},
}};

ComponentParts ChatWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(ChatWidget, GlobalNotifyObject, _chatFrameObj, _panel_ButtonUIModule, _close_ButtonUIModule,
              _noticeChatPanel, _publicChatPanel, _guildChatPanel, _inviteChatPanel, _partyChatPanel, _whisperChatPanel,
              _noticeChat_ButtonUIModule, _publicChat_ButtonUIModule, _guildChat_ButtonUIModule,
              _inviteChat_ButtonUIModule, _partyChat_ButtonUIModule, _whisper_ButtonUIModule, _notice_Notify,
              _public_Notify, _guild_Notify, _invite_Notify, _party_Notify, _whisper_Notify, _friendCard);
  return {fields, {}};
}

void ChatWidget::InitializeWidget() {
  Widget::InitializeWidget();
  if (_panel_ButtonUIModule) _panel_ButtonUIModule->SetButtonAction(true, {this, [this] { OnChattingFrame(true); }});
  if (_close_ButtonUIModule) _close_ButtonUIModule->SetButtonAction(true, {this, [this] { OnChattingFrame(false); }});
  ChatAlarmWidget::LeaveRoomToSteer(_panel_ButtonUIModule);
  OnChattingFrame(false);
  OnGlobalNotify();
  ChatManager& chat = *Global::ChatManager();
  // It goes on listening while pages don't show it, so that its dots are right afterwards.
  const Callback<const ChatLine&> hear(this, &ChatWidget::OnChannelChat);
  const Callback<std::int64_t> refresh(this, &ChatWidget::OnRefresh);
  // Removed before they are added, so that initializing the widget again doesn't make it hear each
  // line twice.
  chat.OnChannelChatEvent.Remove(hear);
  chat.OnRefreshEvent.Remove(refresh);
  chat.OnChannelChatEvent.Add(hear);
  chat.OnRefreshEvent.Add(refresh);
}

// In a room there is a party to talk to, and else there are invitations.
void ChatWidget::SetInitToggles() {
  constexpr int kNotOpenYet = 160263;
  const bool isInRoom = static_cast<bool>(Global::NetworkManager()->NetworkGameSessionProxy());
  SetActive(_inviteChat_ButtonUIModule, !isInRoom);
  SetActive(_partyChat_ButtonUIModule, isInRoom);
  const eChannelType hidden = isInRoom ? eChannelType::Invite : eChannelType::Game;
  // A tab that can't be reached must not keep its dot, or the global mark would stay lit with
  // nothing to open.
  isUnread_[static_cast<std::size_t>(hidden)] = false;
  // Whoever had the invitations open and enters a room lands on the party's tab, and the other way
  // round on leaving it.
  if (kind_ == hidden) kind_ = isInRoom ? eChannelType::Game : eChannelType::Invite;
  std::vector<Ref<ButtonUIModule>> buttons;
  for (const Tab& tab : tabs) buttons.push_back(this->*tab.button);
  buttons_.Bind(buttons, {this, [this](int tab) { OnList(static_cast<eChannelType>(tab)); }});
  if (_guildChat_ButtonUIModule) _guildChat_ButtonUIModule->Lock(UIExtension::TextExtension::GetText(kNotOpenYet));
  buttons_.Select(static_cast<int>(kind_));
}

void ChatWidget::OnList(eChannelType kind) {
  kind_ = kind;
  for (std::size_t i = 0; i < tabs.size(); ++i) {
    // The whisper panel is a Ref of another type, which a pointer to a Ref<ChatPanel> member can't
    // name. Its entry is null and it is converted here.
    const Ref<ChatPanel> panel = tabs[i].panel ? this->*tabs[i].panel : Ref<ChatPanel>(_whisperChatPanel);
    if (!panel) continue;
    // Set before the panel is switched on, because enabling it loads the lines of that kind.
    panel->kind = static_cast<eChannelType>(i);
    SetActive(panel, panel->kind == kind);
  }
  SetActive(_friendCard, false);
  isUnread_[static_cast<std::size_t>(kind)] = false;
  OnGlobalNotify();
}

void ChatWidget::OnGlobalNotify() {
  for (std::size_t i = 0; i < tabs.size(); ++i) SetActive(this->*tabs[i].dot, isUnread_[i]);
  SetActive(GlobalNotifyObject, std::ranges::count(isUnread_, true) > 0);
}

void ChatWidget::OnChattingFrame(bool ison) {
  const auto alarm = Global::PageManager()->GetWidget<Widget>(kAlarm);
  // An alarm that is still up would lie over the opened chat.
  if (ison && alarm && alarm->IsActive) alarm->OnRemoveSelf();
  SetActive(_chatFrameObj, ison);
  SetActive(_friendCard, false);
  // The tabs are set up at each opening, as the player may have entered or left a room since the
  // last one.
  if (ison) SetInitToggles();
}

// Nobody reads the guild's lines here. While the chat is open its dots are enough: the alarm would lie over the field
// that the player writes in.
void ChatWidget::OnChannelChat(const ChatLine& line) {
  const eChannelType kind = line->eChannelType;
  const auto& player = Global::DataManager()->GameDataTable();
  // A system line doesn't count as the player's own, whatever uid it carries. Without player data
  // no line does.
  const bool isOwn = kind != eChannelType::System && player && line->player_uid == player->uid;
  const bool isOpen = IsOpen();
  if (isOwn || (isOpen && kind == kind_) || kind == eChannelType::Guild) return;
  // The dot is set before the tests for the alarm, so a public line during a battle gets its dot
  // though no alarm opens.
  isUnread_[static_cast<std::size_t>(kind)] = true;
  OnGlobalNotify();
  if (isOpen || !IsActive) return;
  if (Global::IsInGame() && kind != eChannelType::System && kind != eChannelType::Game) return;
  Global::Screens().Open(kAlarm, line);
}

void ChatWidget::OnRefresh(std::int64_t) {
  const ChatManager& chat = *Global::ChatManager();
  for (std::size_t i = 0; i < isUnread_.size(); ++i) {
    const auto kind = static_cast<eChannelType>(i);
    // The `&=` can clear a mark but not set one: a dot goes out when its lines are gone, and a
    // refresh doesn't make read lines unread. Whispers are kept in the dictionary, so they are
    // asked for there.
    isUnread_[i] &=
        kind == eChannelType::Whisper ? !chat.WhisperChatMessageDictionary().empty() : !chat.Lines(kind).empty();
  }
  OnGlobalNotify();
}

void ChatWidget::SetWhisper(std::int64_t playerUid) {
  if (!_whisperChatPanel) return;
  // Chosen before the frame opens, since SetInitToggles selects the tab that `kind_` names.
  kind_ = eChannelType::Whisper;
  _whisperChatPanel->SetTargetPlayer(playerUid);  // else the one before counts as read
  OnChattingFrame(true);
  // Needed as well as the opening: a whisper panel that was on show already isn't enabled again,
  // and would keep the lines of the conversation before.
  _whisperChatPanel->OnWhisper(playerUid);
}

static Ref<ChatWidget> TheChat() { return Global::PageManager()->GetWidget<ChatWidget>("Widgets/ChatWidget"); }

bool ChatWidget::IsOpen() {
  const auto chat = TheChat();
  // Both are asked, because the frame keeps its own state while the widget as a whole is switched
  // off.
  return chat && chat->IsActive && chat->_chatFrameObj && chat->_chatFrameObj->IsActiveSelf();
}

void ChatWidget::Close() {
  if (IsOpen()) TheChat()->OnChattingFrame(false);
}

void ChatWidget::Whisper(std::int64_t uid, const std::string& name, int level, GameSlice::eCharacterClassType type) {
  // Comes first, as the whisper panel finds a conversation only if the manager holds it. This
  // happens even when there is no chat widget to show it.
  Global::ChatManager()->AddWhisperChatMessage(uid, name, level, type);
  const auto chat = TheChat();
  if (chat) chat->SetWhisper(uid);
}
