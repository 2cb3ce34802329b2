/*
 * Names the chat's channels for the player and turns text from peers into single lines of limited
 * length.
 */
#include "multiplayer/ChatMessage.h"

#include "tables/Messages.h"

std::string ToTranslation(ChannelSlice::eChannelType type) {
  using System::Linq::MessageExtentions;
  switch (type) {
    case ChannelSlice::eChannelType::Public:
      return MessageExtentions::UITextMessage(110012, "Public");
    case ChannelSlice::eChannelType::Game:
      return MessageExtentions::UITextMessage(110112, "Game");
    case ChannelSlice::eChannelType::Guild:
      return MessageExtentions::UITextMessage(110014, "Guild");
    case ChannelSlice::eChannelType::System:
      return MessageExtentions::UITextMessage(110015, "System");
    case ChannelSlice::eChannelType::Whisper:
      return "Whisper";
    case ChannelSlice::eChannelType::Invite:
      return "Invite";
  }
  return std::to_string(static_cast<int>(type));
}

std::string Shorten(const std::string& text, std::size_t most, std::size_t kept, bool hasMarks) {
  std::size_t units = 0, end = 0;
  for (std::size_t at = 0; at < text.size();) {
    const auto first = static_cast<unsigned char>(text[at]);
    // Remembers the last character start within `kept` units. With 2 kept, "abcdef" gives "ab...",
    // and a pair of units that would cross the limit is left out whole.
    if (units <= kept) end = at;
    const std::size_t mark = hasMarks && first == '<' ? text.find('>', at) : text.npos;
    if (mark != text.npos) {
      at = mark + 1;
      continue;
    }
    // A first byte from 0xF0 begins a four-byte character, which takes two units in UTF-16. The
    // loop below skips its remaining bytes.
    units += first >= 0xF0 ? 2 : 1;
    do ++at;
    while (at < text.size() && (text[at] & 0xC0) == 0x80);
  }
  return units > most ? text.substr(0, end) + "..." : text;
}

static std::string OneLine(std::string text, std::size_t most) {
  // Without the cast, bytes of UTF-8 above 0x7F could count as negative and turn into spaces.
  std::ranges::replace_if(text, [](char letter) { return static_cast<unsigned char>(letter) < ' '; }, ' ');
  return Shorten(text, most, most - 1);
}

// The client's own lines have 62 units at most, and its names 16 characters.
std::string AsLine(std::string said) { return OneLine(std::move(said), 200); }
std::string AsName(std::string name) { return OneLine(std::move(name), 32); }
