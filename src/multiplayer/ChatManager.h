#pragma once
#include "base/List.h"
#include "core/ManagerBase.h"
#include "engine/Event.h"
#include "multiplayer/ChatChannel.h"

#include <map>

class ChatManagerSetting : public ManagerSetting {
 public:
  int ChattingMaintainCount = 2000;  // lines that each list keeps
  float CheckPingTime = 10;          // seconds at least between two questions to a silent channel
  static ComponentParts Parts();
};

// Keeps the chat: the rooms of the character who is signed in, and all lines of this session. Everything goes on while
// no screen shows it.
class ChatManager : public GlobalManager<ChatManagerSetting> {
 public:
  using eChannelType = ChannelSlice::eChannelType;

  Event<const ChatLine&> OnChannelChatEvent;  // a line was filed
  Event<std::int64_t> OnRefreshEvent;         // lines have gone: of that player, or 0 for others
  Callback<> OnBundlePatch;                   // new content was announced

  void OnAppStart(const Ref<ManagerSetting>& managerSetting) override;
  void OnAppEnd() override;
  void Update() override;

  // Oldest first. Whispers have conversations instead, by the other player.
  const std::vector<ChatLine>& Lines(eChannelType type) const { return lines_[static_cast<std::size_t>(type)]; }
  const std::map<std::int64_t, Conversation>& WhisperChatMessageDictionary() const { return whispers_; }
  // The one with that player, which begins here unless there is one.
  Conversation AddWhisperChatMessage(std::int64_t playeruid, const std::string& playername, int playerLevel,
                                     GameSlice::eCharacterClassType type);
  void Clear(eChannelType type);

  // What others say.
  void OnChannelChat(ChatMessage chatMessage);
  void OnChatRemoveAll(std::int64_t uid);
  // What stands in the chat as the player's own words, or in red.
  void AddSelfChatMessage(const std::string& msg, eChannelType type, std::int64_t targetUId = -1);
  void AddSystemErrorMessage(const std::string& msg);

  // To the public or the guild's room, which is joined for it, or to the battle's room. The line appears once the room
  // has taken it.
  void SendChattingMassage(const std::string& msg, eChannelType type);
  // To one player. `failed` hears what to tell the player, and whether the other one is away.
  void WhisperAsync(std::int64_t uid, const std::string& msg, Callback<const std::string&, bool> failed);
  // Those of the players who are signed in.
  void GetOnlnePlayersAsync(List<std::int64_t> players, Callback<const List<std::int64_t>&> result,
                            Callback<const std::exception_ptr&> exception);
  // Whether the player is in the public room, which is joined for it: who goes to a battle's room has to be there.
  void IsValidJoinGameChannelAsync(Callback<bool> result);

  // They end the place in a room and forget its lines. False where there was none.
  bool FinalizePublicChannelSession() { return Leave(*public_); }
  bool FinalizeGuildChannelSession() { return Leave(*guild_); }
  bool Leave(ChatChannel& channel);
  bool IsJoined() const { return static_cast<bool>(public_->Room()); }
  bool IsShutOut() const { return isShutOut_; }  // nothing is joined any more before the next login

 private:
  void Cut();  // for developers: loses the battle's room and the public one
  void BindPublic(Servant& pushes);
  void BindGuild(Servant& pushes);
  void SignOut(GameSlice::eErrorCode reason);
  void File(ChatLine line, std::int64_t conversation);
  ChatMessage OwnLine(const std::string& msg, eChannelType type) const;
  Task Send(std::string msg, eChannelType type);
  Task SendToParty(std::string msg);
  Task Whisper(std::int64_t uid, std::string msg, Callback<const std::string&, bool> failed);
  Task AskWhoIsOnline(List<std::int64_t> players, Callback<const List<std::int64_t>&> result,
                      Callback<const std::exception_ptr&> exception);
  Task CheckIsJoined(Callback<bool> result);

  std::array<std::vector<ChatLine>, 6> lines_;  // by kind
  std::map<std::int64_t, Conversation> whispers_;
  std::unique_ptr<ChatChannel> public_, guild_;
  std::int64_t session_ = 0;  // the token of who is signed in
  bool isShutOut_ = false;
};
