/*
 * Declares the requests of the companion league, from checking the player's standing through a
 * battle to its reward. Each one returns without a value and tells its outcome later through
 * `received` or `exception`.
 */
#pragma once
#include "network/RequestTypes.h"

namespace GameSlice {
struct CompanionBattleResultInfo;
// The underlying type is given so that the enum can be passed by value without its definition;
// both have to name the same type.
enum class eGameResult : std::int32_t;
}  // namespace GameSlice

// The companion league.
struct CompanionBattleRequests {
  using StandingReceived = Callback<bool, const std::shared_ptr<GameSlice::CompanionBattleResultInfo>&>;
  // The standing can be null when the flag is false.
  void RequestCompanionBattleUserCheckAsync(StandingReceived received, RequestFailed exception);
  void RequestCompanionBattleTicketRefreshAsync(Callback<bool> received, RequestFailed exception);
  void RequestCompanionBattleUserRefreshAsync(Callback<bool> received, RequestFailed exception);
  void RequestCompanionBattleStartAsync(std::int64_t battle_uid, Callback<bool, std::int64_t> received,
                                        RequestFailed exception);
  void RequestCompanionBattleEndAsync(std::int16_t count, GameSlice::eGameResult result, StandingReceived received,
                                      RequestFailed exception);
  void RequestCompanionBattleGroupAsync(int reader_id, List<int> character_ids, Callback<bool> received,
                                        RequestFailed exception);
  void RequestCompanionBattleRewardAsync(int reward_id, Callback<bool, int> received, RequestFailed exception);
};
