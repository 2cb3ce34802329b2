/*
 * Keeps the player in a chat room, public or of the guild, which differ by their ChatChannelKind.
 * `Join` starts `FindRoom`, which asks the game server for an address until it gets one or time
 * runs out, and then opens the connection. `Check` adds up the seconds that it is given and pings
 * a silent room, or joins again if there is none; `Heard` restarts that silence. `Leave` stops
 * both tasks and closes the connection.
 */
#include "multiplayer/ChatChannel.h"

#include "core/DataManager.h"
#include "core/LogManager.h"
#include "core/util/StringUtil.h"
#include "engine/Time.h"
#include "multiplayer/ChatManager.h"
#include "network/NetworkManager.h"
#include "protocol/Chat.h"
#include "protocol/GameServer.h"
#include "protocol/PlayerState.h"
#include "tables/Messages.h"

using namespace ChannelSlice;
using Code = GameSlice::eErrorCode;
using System::Linq::EnumExtensions;
using System::Linq::MessageExtentions;

// ---- The two kinds

template <class Op>
static Rpc::CallWait AskForRoom(const Rpc::ObjectPrx& server, const ChatAnswerPlace& answer) {
  const auto& player = Global::DataManager()->GameDataTable();
  const auto take = [answer](const typename Op::Out& out) {
    answer->result = out.ret;
    answer->address = out.channel_room;
    // Only compiled for an operation whose answer has a `channel`; otherwise the place keeps what
    // it had.
    if constexpr (requires { out.channel; }) answer->channel = out.channel;
  };
  return Rpc::Call<Op>(
      server, {Global::NetworkManager()->Access_token(), Global::DataManager()->Market_aid, player ? player->uid : 0},
      take, {});
}

template <class Op>
static Rpc::CallWait Say(const Rpc::ObjectPrx& room, const std::string& ui, const std::string& msg,
                         const ChatAnswerPlace& answer) {
  return Rpc::Call<Op>(room, {ui, msg}, ToLine(answer), {});
}

constinit const ChatChannelKind kPublicChannel{eChannelType::Public, kPublicRoom,
                                               AskForRoom<GameSlice::GameServer::JoinPublicChannel>,
                                               Say<PublicChannelRoom::C>, true};
constinit const ChatChannelKind kGuildChannel{eChannelType::Guild, kGuildRoom,
                                              AskForRoom<GameSlice::GameServer::GuildJoinChannel>,
                                              Say<GuildChannelRoom::C>, false};

// ---- A channel

ChatChannel::ChatChannel(const ChatChannelKind& kind, ChatManager& manager, RoomConnection::Bind bind)
    : kind(kind), manager_(manager), connection_(kind.room, *manager.Setting(), std::move(bind)) {
  connection_.OnLost = {manager.Setting(), [this] { manager_.Leave(*this); }};
}

ChatChannel::~ChatChannel() {
  // Both tasks use this object, so neither may run on after it.
  joining_.Stop();
  pinging_.Stop();
}

Ref<Component> ChatChannel::TaskOwner() const { return manager_.Setting(); }

Task ChatChannel::Join() {
  // While a search is running, or the manager is shut out, no new one starts and the caller gets
  // the task that is there.
  if (!joining_.IsRunning() && !manager_.IsShutOut()) joining_ = StartTask(manager_.Setting(), FindRoom());
  return joining_;
}

bool ChatChannel::Leave() {
  // Asked before the stops below, which would change the answer.
  const bool wasThere = joining_.IsRunning() || Room();
  joining_.Stop();
  pinging_.Stop();
  connection_.Close();
  // Leaving restarts the silence too: `Check` lets 30 seconds pass before it joins again.
  Heard();
  return wasThere;
}

void ChatChannel::Heard() { heardAt_ = Global::NetworkManager()->Now(); }

void ChatChannel::Check(float seconds) {
  constexpr double kSilence = 30;
  sinceCheck_ += seconds;
  // `sinceCheck_` isn't set back while the room is heard, so once it has passed CheckPingTime, the
  // first call after 30 seconds of silence acts at once. From then on it spaces the attempts by
  // CheckPingTime.
  if (joining_.IsRunning() || sinceCheck_ < manager_.Setting()->CheckPingTime) return;
  if ((Global::NetworkManager()->Now() - heardAt_).TotalSeconds() < kSilence) return;
  sinceCheck_ = 0;
  if (!Room()) return void(Join());
  if (!pinging_.IsRunning()) pinging_ = StartTask(manager_.Setting(), Ping());
}

Task ChatChannel::Ping() {
  // Shared with the callback, which may come after this task has been stopped and its locals are
  // gone.
  const auto hasFailed = std::make_shared<bool>(false);
  co_await Rpc::rpc_pingAsync(Room(), [hasFailed](const std::exception_ptr&) { *hasFailed = true; });
  if (!*hasFailed) co_return;
  Global::LogManager()->AddLog(LOG_TYPE::NETWORK, ToTranslation(kind.type) + ": the room doesn't answer.");
  manager_.Leave(*this);
  Join();
}

void ChatChannel::Tell(const std::string& failure) {
  constexpr int kCantBeJoined = 130080;
  const std::string text = StringUtil::Format(
      MessageExtentions::UITextMessage(kCantBeJoined, "The {0} channel can't be joined."), ToTranslation(kind.type));
  // The log gets the reason, while the player sees only the text, and not even that from a silent
  // kind.
  Global::LogManager()->AddLog(LOG_TYPE::NETWORK, fmt::format("{} {}", text, failure));
  if (!kind.isSilent) manager_.AddSystemErrorMessage(text);
}

// The address is the player's ticket: no log may have it.
Task ChatChannel::FindRoom() {
  if (Room()) co_return;
  co_await NextFrame();
  Heard();
  const auto server = std::make_shared<Rpc::ObjectPrx>();
  co_await Global::NetworkManager()->GetGameSessionPrx([server](const Rpc::ObjectPrx& found) { *server = found; },
                                                       [](const std::exception_ptr&) {});
  if (!*server) co_return Tell("There is no game server.");

  const double end = Time().sinceStart + Global::NetworkManager()->Setting()->RepeatTimeout / 1000.0;
  const auto answer = std::make_shared<ChatAnswer>();
  while (true) {
    co_await kind.join(*server, answer);
    if (answer->result == Code::SUCCESS && !answer->address.empty()) break;
    // Gives up when another second's wait would reach the end: with a RepeatTimeout of 5000, after
    // a failed answer that comes 4 seconds in or later. Without a result the error is FAILURE.
    if (Time().sinceStart + 1 >= end) {
      co_return manager_.AddSystemErrorMessage(EnumExtensions::GetErrorMessage(answer->result.value_or(Code::FAILURE)));
    }
    co_await RealSeconds(1);
  }
  try {
    co_await connection_.Open(answer->address);
  } catch (const std::exception&) {
    co_return Tell(NameOf(std::current_exception()));
  }
  // With no room after Open, the search ends here and nothing is announced.
  if (!Room()) co_return;
  Heard();
  constexpr int kJoined = 130063;
  const std::string text =
      StringUtil::Format(MessageExtentions::UITextMessage(kJoined), ToTranslation(kind.type), answer->channel);
  Global::LogManager()->AddLog(LOG_TYPE::NETWORK, text);
  if (!kind.isSilent) manager_.AddSelfChatMessage(text, kind.type);
}
