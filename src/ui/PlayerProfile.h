#pragma once
#include "engine/Event.h"

#include <cstdint>

// Another player, as they show themselves.
struct PlayerProfile {
  // Asks the server for them and opens their window, or says that there is none yet. Then the action is called.
  static void Open(std::int64_t uid, Callback<> opened = {});
};
