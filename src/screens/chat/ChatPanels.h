#pragma once
#include "engine/widgets/InputField.h"
#include "screens/chat/ChatLines.h"

// A tab of the chat: the lines of one kind, as the chat manager keeps them, and the field for the player's own. It
// follows them while it is shown.
class ChatPanel : public Component {
 public:
  using eChannelType = ChannelSlice::eChannelType;

  eChannelType kind = eChannelType::Public;  // set by the chat's window
  Ref<ChatGrid> _chatGrid;
  Ref<SceneObject> _emptyMessage;
  Ref<ButtonUIModule> _send_ButtonUIModule;
  Ref<InputField> _InputField;

  virtual void Init();
  void SendMsg();
  void OnEnabled() override;
  void OnDisabled() override;
  static ComponentParts Parts();

 protected:
  virtual void AddChattingMessage(const ChatLine& line);
  virtual void OnRefresh(std::int64_t) { Init(); }
  virtual void Send(const std::string& text);
  void Fill(const std::vector<ChatLine>& lines);
  void Append(const ChatLine& line);
};

// ---- Whispers

// A player whom one has whispered with.
class WhisperUserElement : public DynamicListElement {
 public:
  std::vector<std::string> _classiconResources;
  Ref<Image> _classiconImage;
  Ref<Text> _usernameText, _levelText;
  Ref<ButtonUIModule> _buttonUIModule;
  Ref<SceneObject> _onLineMark, _offLineMark, _notifyMark;

  void Set(const Conversation& conversation);
  static ComponentParts Parts();
};

class WhisperUserGrid : public EntryGrid<WhisperUserElement, Conversation> {
 public:
  void Mark(const Ref<DynamicListElement>& element, bool isChosen) override;
  const std::vector<Conversation>& Entries() const { return entries_; }
};

// The conversations, and the lines of the one that is open.
class WhisperChatPanel : public ChatPanel {
 public:
  Ref<WhisperUserGrid> _whisperUserGrid;

  void SetTargetPlayer(std::int64_t playerUId) { target_ = playerUId; }
  void OnWhisper(std::int64_t playerUId);  // opens the conversation with that player
  void Init() override;
  static ComponentParts Parts();

 protected:
  void AddChattingMessage(const ChatLine& line) override;
  void Send(const std::string& text) override;

 private:
  Conversation Open() const;
  void ListConversations();
  void Set_send_ButtonUIModule();

  std::int64_t target_ = -1;
};
