#pragma once
#include "base/DateTime.h"
#include "protocol/ResultCodes.h"

namespace Database::game {
struct GameTables;
}

namespace HiddenShopCommon {

struct HiddenShopUtil {
  static constexpr DateTime initExpireDate = kUnixEpoch;  // of a shop that never opened
};

}  // namespace HiddenShopCommon

// The trader who comes for a while now and then: SUCCESS while he is there, or else why he isn't.
GameSlice::eErrorCode HiddenShopState(const Database::game::GameTables& player);
bool IsHiddenShopOpen();  // for the player who is signed in
