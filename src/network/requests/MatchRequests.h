#pragma once
#include "network/RequestTypes.h"

struct BattleResultData;
namespace ChannelSlice {
enum class eTeamType : std::int32_t;
}
namespace GameSlice {
struct DualmatchChannelInfo;
struct MatchRankInfo;
enum class eDualmatch_League : std::int32_t;
enum class eMultiGameContentState : std::int32_t;
}  // namespace GameSlice

namespace DualMatchNamesForUI {
struct DualmatchInfo {
  GameSlice::eMultiGameContentState eDualmatch_State{1};  // open
  int out_rank = 0;
};
}  // namespace DualMatchNamesForUI

// Dual and team matches.
struct MatchRequests {
  void RequestArenaDualMatchInfoAsync(Callback<bool, const DualMatchNamesForUI::DualmatchInfo&> received,
                                      RequestFailed exception);
  void RequestArenaDualMatchEntryResetAsync(Callback<bool> received, RequestFailed exception);
  // The server makes a new list where `forceRquest` asks for it.
  using Ranking = List<GameSlice::MatchRankInfo>;
  void RequestArenaDualMatchRankingList(bool forceRquest, GameSlice::eDualmatch_League leagueType,
                                        Callback<const Ranking&, bool> received, RequestFailed exception);
  // Begins the search for an opponent, and asks how it goes. There is none yet where none is told, or one without
  // `table`.
  using OpponentReceived = Callback<bool, const std::shared_ptr<GameSlice::DualmatchChannelInfo>&>;
  void RequestArenaDualMatchGameStartAsync(OpponentReceived received, RequestFailed exception);
  void RequestArenaDualMatchMatchupdateAsync(OpponentReceived received, RequestFailed exception);
  void RequestArenaDualMatchGameCancelAsync(Callback<bool> received, RequestFailed exception);
  // Tells points, score and previous rank.
  void RequestArenaDualMatchGameEndAsync(Callback<bool, const std::shared_ptr<BattleResultData>&> received,
                                         RequestFailed exception);

  // Tells the room and the player's team. Without an address there is no room yet.
  using TeamReceived = Callback<bool, std::int64_t, const std::string&, ChannelSlice::eTeamType>;
  void RequestArenaTeamMatchGameStartAsync(TeamReceived received, RequestFailed exception);
  void RequestArenaTeamMatchRankingListAsync(Callback<const Ranking&, bool> received, RequestFailed exception);
  // Tells the id of the reward.
  void RequestArenaTeamMatchPointRewardAsync(Callback<int, bool> received, RequestFailed exception);
};
