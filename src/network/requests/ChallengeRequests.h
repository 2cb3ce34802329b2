#pragma once
#include "network/RequestTypes.h"

namespace GameSlice {
struct UseCompanionHPInfo;
}
namespace TBL::ArenaChallengeTable {
struct ArenaChallenge;
}

// The arena challenge: rounds against ever stronger monsters, at most three companions with the player.
struct ChallengeRequests {
  void RequestArenaGameChallengeInfoAsync(Callback<bool> received, RequestFailed exception);
  void RequestArenaGameChallengeGiveUp(Callback<bool> received, RequestFailed exception);
  void RequestArenaGameChallengeEntryResetAsync(Callback<bool> received, RequestFailed exception);
  // Ids of 0 are empty places.
  void RequestArenaGameChallengeCompanionGroupAsync(const List<int>& companionIDList, Callback<bool> received,
                                                    RequestFailed exception);
  // Rounds count from 0. Tells the group of monster waves. The items aren't sent.
  void RequestArenaGameChallengeStartAsync(
      const std::shared_ptr<const TBL::ArenaChallengeTable::ArenaChallenge>& challengeRecord, int currentRound,
      List<int> companionIDList, const List<int>& useItemList, Callback<bool, int> received, RequestFailed exception);
  // Health is told as a share of its maximum.
  void RequestArenaGameChallengeEndAsync(bool game_result, int challenge_id, int round, float playerHPRate,
                                         List<std::shared_ptr<GameSlice::UseCompanionHPInfo>> companionHPRateList,
                                         Callback<GameSlice::eErrorCode, bool> received, RequestFailed exception);

  // The game server has no operation for these.
  static constexpr const char* COMMAND_ARENA_GAME_END = "ARENA_GAME_END";
  static constexpr const char* COMMAND_ARENA_GAME_RETRY = "ARENA_GAME_RETRY";
  void RequestArenaGameStart(int challenge_id, Callback<int, bool> received, RequestFailed exception);
  void RequestArenaGameEnd(std::string command, int challenge_id, int current_stage, bool next_stage,
                           Callback<const std::string&, int, bool, bool> received, RequestFailed exception);
};
