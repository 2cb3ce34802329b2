#pragma once
#include "network/RequestTypes.h"

// The mine.
struct MineAttackRequests {
  void MonsterAssaultMineAttackInfo(Callback<bool> received, RequestFailed exception);
  // Hands the floor back.
  void MonsterAssaultMineAttackStart(int dungeon_id, bool is_invation, Callback<int, bool> received,
                                     RequestFailed exception);
  // Of the floor that the battle tells.
  void MonsterAssaultMineAttackEnd(bool game_result, Callback<GameSlice::eErrorCode, bool> received,
                                   RequestFailed exception);
  // Collects what has been mined. The server knows how much that is; `miningGold` is only handed back, -1 for a
  // failure.
  void MonsterAssaultMineAttackReward(int miningGold, Callback<bool, int> received, RequestFailed exception);
};
