#pragma once
#include "multiplayer/ChatMessage.h"
#include "ui/controls/ButtonUIModule.h"
#include "ui/lists/EntryGrid.h"

// The rows of the chat's panels.

// Who speaks, and what.
class ChatMessageElement : public Component {
 public:
  std::vector<std::string> _classiconResources;  // of the classes 1 to 4
  Ref<Image> _classiconImage;
  Ref<Text> _usernameText, _msgText, _levelText;

  void Set(const ChatMessage& chatMessage);
  static ComponentParts Parts();
};

// A row of any panel.
class ChatRow : public DynamicListElement {
 public:
  virtual void Set(const ChatLine& /*line*/) {}
};

// A line of somebody's; the player's own look different. A touch tells more of who said it.
class ChatListElement : public ChatRow {
 public:
  Ref<ChatMessageElement> _player_ChatMessageElement, _other_ChatMessageElement;
  Ref<ButtonUIModule> _buttonUIModule;

  void Set(const ChatLine& line) override;
  static ComponentParts Parts();

 private:
  void OnFriendCard();

  ChatLine line_;
};

class NoticeListElement : public ChatRow {
 public:
  Ref<Text> _msgText;

  void Set(const ChatLine& line) override { SetText(_msgText, line->message); }
  static ComponentParts Parts();
};

// An invitation to a party raid, which is open for some seconds.
class InviteChatListElement : public ChatRow {
 public:
  std::vector<std::string> _classiconResources;
  Ref<Image> _classiconImage;
  Ref<Text> _levelText, _msgText, _remianTimeText;
  Ref<ButtonUIModule> _accept_ButtonUIModule;

  void Set(const ChatLine& line) override;
  void Update() override;
  void OnJoingRoom();
  static ComponentParts Parts();

 private:
  void ShowTime();
  void RequestMonsterAssaultDenInviteJoinParty();

  ChatLine line_;
  bool isOpen_ = false;
};

class ChatGrid : public EntryGrid<ChatRow, ChatLine> {
 public:
  // Both follow the newest line, unless the player reads older ones.
  void Renew(const std::vector<ChatLine>& lines);
  void Add(const ChatLine& line, bool isOwn);
  void GoToEnd() { ScrollTo(ContentSize().y); }

 private:
  bool IsAtEnd() const;
};
