#pragma once
#include "base/DateTime.h"
#include "protocol/CharacterTypes.h"
#include "protocol/GuildLists.h"
#include "protocol/Room.h"

#include <memory>
#include <string>
#include <vector>

namespace ChannelSlice {
enum class eChannelType : std::int32_t {
  Public = 0,
  Game = 1,  // of the battle's room
  Guild = 2,
  System = 3,
  Whisper = 4,
  Invite = 5  // to a room
};
}  // namespace ChannelSlice

std::string ToTranslation(ChannelSlice::eChannelType type);  // its name, for the player

// A text of more than so many units of UTF-16 is cut to `kept` of them, and ends in three dots. Marks, such as those of
// colours, neither count nor are cut in two, where a text may have them.
std::string Shorten(const std::string& text, std::size_t most, std::size_t kept, bool hasMarks = false);
// What somebody else has said, and his name, as one line of bearable length: nobody knows what a peer sends.
std::string AsLine(std::string said);
std::string AsName(std::string name);

// One line of the chat, whatever its kind. It is made once and then shared.
struct ChatMessage {
  std::string channel;
  std::int64_t player_uid = 0;
  std::string player_name;
  int player_Level = 0;
  std::string message;  // may have colours of its own only if it is a System line
  GameSlice::eCharacterClassType class_type{};
  GameSlice::GuildPositionType guild_position{};
  ChannelSlice::eChannelType eChannelType{};
  DateTime receiveTime;  // by the server's clock
  // Of an invitation, and of the news that a content has opened.
  int contents_index = 0;
  ChannelSlice::eMultiPlayType multi_type{};
  std::int64_t room_index = 0;
};
using ChatLine = std::shared_ptr<const ChatMessage>;

// Of any push that names who speaks.
template <class In>
ChatMessage LineOf(const In& in, ChannelSlice::eChannelType type) {
  ChatMessage line;
  line.eChannelType = type;
  line.player_uid = in.uid;
  line.player_name = AsName(in.player_name);
  line.player_Level = in.character_level;
  line.class_type = in.class_type;
  line.guild_position = GameSlice::GuildPositionType::General;
  line.message = AsLine(in.msg);
  line.contents_index = -1;
  if constexpr (requires { in.channel; }) line.channel = in.channel, line.room_index = -1;
  if constexpr (requires { in.guild_position; }) line.guild_position = in.guild_position;
  return line;
}

// A conversation with one other player.
struct WhisperMessage {
  std::vector<ChatLine> _chatMessages;  // oldest first
  bool isOnLine = true;                 // until a line doesn't reach him
  std::int64_t player_uid = 0;
  std::string player_name;
  int player_Level = 0;
  GameSlice::eCharacterClassType class_type{};
  DateTime receiveTime;  // when it began
  bool _isRead = false;
};
using Conversation = std::shared_ptr<WhisperMessage>;
