#pragma once
#include "multiplayer/ChatMessage.h"
#include "multiplayer/RoomConnection.h"
#include "protocol/ResultCodes.h"

class ChatManager;

// What a call about the chat brings. It may come when nobody waits for it any more.
struct ChatAnswer {
  std::optional<GameSlice::eErrorCode> result;  // none where the call has failed
  int seconds = 0;                              // until the next line may be sent
  std::string channel, address;                 // of a room
};
using ChatAnswerPlace = std::shared_ptr<ChatAnswer>;

// Keeps what became of a line.
inline auto ToLine(const ChatAnswerPlace& answer) {
  return [answer](const auto& out) { answer->result = out.ret, answer->seconds = out.chat_cd_time; };
}

// How a chat room is found and spoken to.
struct ChatChannelKind {
  ChannelSlice::eChannelType type;
  const RoomKind& room;
  Rpc::CallWait (*join)(const Rpc::ObjectPrx& server, const ChatAnswerPlace& answer);
  Rpc::CallWait (*say)(const Rpc::ObjectPrx& room, const std::string& ui, const std::string& msg,
                       const ChatAnswerPlace& answer);
  bool isSilent;  // whether the player hears nothing of a join, but for the last result of the server
};
extern const ChatChannelKind kPublicChannel, kGuildChannel;

// The client's place in a chat room. As long as it is checked it is kept: after silence, or once its connection is
// lost, it is joined again.
class ChatChannel {
 public:
  ChatChannel(const ChatChannelKind& kind, ChatManager& manager, RoomConnection::Bind bind);
  ~ChatChannel();

  // Waits for a join that is under way, and does nothing where there is a room. `Room` tells whether there is one then.
  Task Join();
  Rpc::ObjectPrx Room() const { return connection_.Room(); }
  bool Leave();  // false where there was nothing to leave
  void Heard();  // a sign of life
  void Check(float seconds);
  Ref<Component> TaskOwner() const;

  const ChatChannelKind& kind;

 private:
  Task FindRoom();
  Task Ping();
  void Tell(const std::string& failure);

  ChatManager& manager_;
  RoomConnection connection_;
  Task joining_, pinging_;
  float sinceCheck_ = 0;
  DateTime heardAt_;
};
