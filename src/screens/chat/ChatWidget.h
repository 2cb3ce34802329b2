#pragma once
#include "screens/chat/ChatPanels.h"
#include "screens/chat/FriendCard.h"
#include "ui/Widget.h"
#include "ui/controls/TabButtons.h"

// The chat: a button that is always there, and behind it a tab for each kind of lines. Dots tell of what wasn't read.
class ChatWidget : public Widget {
 public:
  using eChannelType = ChannelSlice::eChannelType;

  Ref<SceneObject> GlobalNotifyObject, _chatFrameObj;
  Ref<ButtonUIModule> _panel_ButtonUIModule, _close_ButtonUIModule;
  Ref<ChatPanel> _noticeChatPanel, _publicChatPanel, _guildChatPanel, _inviteChatPanel, _partyChatPanel;
  Ref<WhisperChatPanel> _whisperChatPanel;
  Ref<ButtonUIModule> _noticeChat_ButtonUIModule, _publicChat_ButtonUIModule, _guildChat_ButtonUIModule,
      _inviteChat_ButtonUIModule, _partyChat_ButtonUIModule, _whisper_ButtonUIModule;
  Ref<SceneObject> _notice_Notify, _public_Notify, _guild_Notify, _invite_Notify, _party_Notify, _whisper_Notify;
  Ref<FriendCard> _friendCard;

  void InitializeWidget() override;
  using Widget::InitializeWidget;
  void OnChattingFrame(bool ison);
  void OnList(eChannelType kind);
  void SetWhisper(std::int64_t playerUid);
  static bool IsOpen();
  static void Close();  // before something lies over it
  // Opens the chat on a conversation with that player, wherever the player is.
  static void Whisper(std::int64_t uid, const std::string& name, int level, GameSlice::eCharacterClassType type);
  static ComponentParts Parts();

 private:
  struct Tab;
  static const std::array<Tab, 6> tabs;

  void SetInitToggles();
  void OnGlobalNotify();
  void OnChannelChat(const ChatLine& line);
  void OnRefresh(std::int64_t);

  TabButtons buttons_;
  eChannelType kind_ = eChannelType::Public;
  std::array<bool, 6> isUnread_{};  // by kind
};
