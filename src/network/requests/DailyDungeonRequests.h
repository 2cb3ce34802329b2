/*
 * Declares the pair of calls that open and close a daily dungeon battle, the second of which also
 * reports an error code.
 */
#pragma once
#include "network/RequestTypes.h"

namespace GameSlice {
// The fixed underlying type lets it be passed by value without its enumerators.
enum class eGameResult : std::int32_t;
}

// Daily dungeons.
struct DailyDungeonRequests {
  void RequestMonsterAssaultDailyStartDungeon(int daily_dungeon_id, Callback<bool> received, RequestFailed exception);
  // The server knows which dungeon it was.
  void RequestMonsterAssaultDailyEndDungeon(int daily_dungeon_id, GameSlice::eGameResult isWin,
                                            Callback<GameSlice::eErrorCode, bool> received, RequestFailed exception);
};
