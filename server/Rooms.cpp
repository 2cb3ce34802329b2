#include "server/Rooms.h"

#include "protocol/BattleRoom.h"
#include "protocol/Chat.h"
#include "protocol/Matches.h"

namespace GameCallback = ChannelSlice::GameCallback;
namespace GameChannelRoom = ChannelSlice::GameChannelRoom;
namespace GuildCallback = ChannelSlice::GuildCallback;
namespace GuildChannelRoom = ChannelSlice::GuildChannelRoom;
namespace PublicCallback = ChannelSlice::PublicCallback;
namespace PublicChannelRoom = ChannelSlice::PublicChannelRoom;

static constexpr std::int64_t roomIndex = 1;
static constexpr const char* channel = "1";
static constexpr auto playerClass = GameSlice::eCharacterClassType::CHARACTER_CLASS_TYPE_MELEE;
static constexpr std::int16_t playerLevel = 1;

static std::string NameOf(int player) { return fmt::format("Player {}", player); }

// The push that tells the others of an operation, with the same parameters. A "P" in front of the operation's name only
// says whom it is meant for.
static const Operation* FindRelay(const Operation& operation) {
  if (operation.interfaceId != GameChannelRoom::B::info.interfaceId) return nullptr;
  const std::string_view callbacks = GameCallback::P::info.interfaceId;
  const Operation* const push = FindOperation(callbacks, operation.name);
  return push || !operation.name.starts_with('P') ? push : FindOperation(callbacks, operation.name.substr(1));
}

void Rooms::Received(const ReceivedCall& call) {
  if (const auto* in = call.As<GameChannelRoom::RegistNotify>()) {
    Join({call.connection, in->ident, GameCallback::P::info.interfaceId});
  } else if (const auto* in = call.As<PublicChannelRoom::RegistNotify>()) {
    Join({call.connection, in->ident, PublicCallback::P::info.interfaceId});
  } else if (const auto* in = call.As<GuildChannelRoom::RegistNotify>()) {
    Join({call.connection, in->ident, GuildCallback::P::info.interfaceId});
  } else {
    Relay(call);
  }
}

void Rooms::Join(const Member& member) {
  const int player = member.connection;
  members_.push_back(member);
  const auto info = std::make_shared<GameSlice::DisplayGameTables>();
  info->uid = player;
  info->network_scene_id = player;
  info->name = NameOf(player);
  info->is_connected = true;
  Tell<GameCallback::OnJoin>(player, {roomIndex, player, info});
  Tell<PublicCallback::OnJoin>(player, {channel, player, NameOf(player), playerClass, playerLevel});
  Tell<GuildCallback::OnJoin>(player, {channel, player, NameOf(player), playerClass, playerLevel});
}

void Rooms::Left(int player) {
  Tell<GameCallback::OnLeave>(player, {roomIndex, player, NameOf(player), player});
  Tell<PublicCallback::OnLeave>(player, {channel, player, NameOf(player)});
  Tell<GuildCallback::OnLeave>(player, {channel, player, NameOf(player)});
  std::erase_if(members_, [player](const Member& member) { return member.connection == player; });
}

void Rooms::Relay(const ReceivedCall& call) {
  const int player = call.connection;
  const auto battleChat = [&](const std::string& text) {
    Tell<GameCallback::OnChat>(player, {roomIndex, player, NameOf(player), playerClass, playerLevel, text});
  };
  if (const auto* in = call.As<GameChannelRoom::C>()) return battleChat(in->msg);
  if (const auto* in = call.As<GameChannelRoom::PC>()) return battleChat(in->msg);
  if (const auto* in = call.As<GameChannelRoom::B>()) return Tell<GameCallback::B>(player, {player, in->bytes});
  if (const auto* in = call.As<GameChannelRoom::PB>()) return Tell<GameCallback::B>(player, {player, in->bytes});
  if (const auto* in = call.As<GameChannelRoom::NB>()) {
    return Tell<GameCallback::B>(player, {player, in->bytes}, in->networkSceneId);
  }
  if (const auto* in = call.As<PublicChannelRoom::C>()) {
    return Tell<PublicCallback::C>(player, {channel, player, NameOf(player), playerClass, playerLevel, in->msg});
  }
  if (const auto* in = call.As<PublicChannelRoom::Whisper>()) {
    return Tell<PublicCallback::OnWhisper>(player, {{player, NameOf(player), playerClass, playerLevel}, in->msg},
                                           in->target_uid);
  }
  if (const auto* in = call.As<GuildChannelRoom::C>()) {
    return Tell<GuildCallback::OnChat>(player, {channel, player, NameOf(player), playerClass, playerLevel,
                                                GameSlice::GuildPositionType::General, in->msg});
  }
  if (const Operation* const push = FindRelay(*call.operation)) Tell(player, *push, call.in.get());
}

// Only who is in the same room can be heard there, and the server itself, which is speaker 0.
void Rooms::Tell(int speaker, const Operation& push, const void* in, std::int64_t listener) {
  std::vector<Member> room;
  std::ranges::copy_if(members_, std::back_inserter(room),
                       [&](const Member& member) { return member.callbacks == push.interfaceId; });
  if (speaker != 0 && !std::ranges::count(room, speaker, &Member::connection)) return;
  for (const Member& member : room) {
    if (member.connection == speaker || (listener != 0 && member.connection != listener)) continue;
    send_(member.connection, member.object, push, in);
  }
}
