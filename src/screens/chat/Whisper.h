#pragma once
#include <cstdint>
#include <string>

struct Whisper {
  // Opens the chat on a conversation with that player.
  static void Open(std::int64_t uid, const std::string& name, int level, int characterId);
};
