/*
 * Handles the requests for dual and team matches: state, search for an opponent, cancelling,
 * result and ranking. A dual match goes from GameStart through repeated Matchupdate calls, which
 * answer in the same form through WithOpponent, to GameEnd, which names the open game by its id.
 * WithRanking likewise serves both ranking lists. Several answers forward the reply's fields even
 * on a failure, so a callback has to look at its bool before it uses the rest.
 */
#include "network/requests/MatchRequests.h"

#include "network/BattleRequest.h"
#include "network/BattleResultData.h"
#include "protocol/Arena.h"
#include "protocol/Matches.h"

using namespace GameSlice::GameServer;
using DualMatchNamesForUI::DualmatchInfo;
using GameSlice::eDualmatch_League;

void MatchRequests::RequestArenaDualMatchInfoAsync(Callback<bool, const DualmatchInfo&> received,
                                                   RequestFailed exception) {
  // Shared by both lambdas: the last one fills it from the reply, the first one reads it. If it
  // was never filled, the caller gets the defaults, state 1 and rank 0.
  const auto info = std::make_shared<DualmatchInfo>();
  Ask<ArenaDualMatchInfo>(
      {}, [=](bool isDone) { received(isDone, *info); }, exception,
      [info](const auto& out) { *info = {out.out_state, out.out_rank}; });
}

void MatchRequests::RequestArenaDualMatchEntryResetAsync(Callback<bool> received, RequestFailed exception) {
  Ask<ArenaDualMatchEntryReset>({}, received, exception);
}

// A failure gives an empty list instead of whatever the reply holds.
static auto WithRanking(Callback<const MatchRequests::Ranking&, bool> received) {
  return [received](bool isDone, const auto& out) {
    received(isDone ? out.match_info_list : MatchRequests::Ranking(), isDone);
  };
}

void MatchRequests::RequestArenaDualMatchRankingList(bool forceRquest, eDualmatch_League leagueType,
                                                     Callback<const Ranking&, bool> received, RequestFailed exception) {
  // No request goes out for these two values: `received` gets an empty list and false before this
  // function returns, and `exception` isn't called.
  if (leagueType == eDualmatch_League::eDualmatch_League_none ||
      leagueType == eDualmatch_League::eDualmatch_League_max) {
    return received({}, false);
  }
  Ask<ArenaDualMatchRankingList2>(
      {0, Global::DataManager()->GameDataTable()->uid, static_cast<int>(leagueType), forceRquest},
      WithRanking(received), exception);
}

static auto WithOpponent(MatchRequests::OpponentReceived received) {
  return [received](bool isDone, const auto& out) { received(isDone, out.out_info); };
}

void MatchRequests::RequestArenaDualMatchGameStartAsync(OpponentReceived received, RequestFailed exception) {
  Ask<ArenaDualMatchGameStart>({}, WithOpponent(received), exception);
}

// Asked again and again, while the player may cancel.
void MatchRequests::RequestArenaDualMatchMatchupdateAsync(OpponentReceived received, RequestFailed exception) {
  // Spelled out instead of going through Ask, because the loading widget has to stay off for a
  // call that repeats.
  Start(Request<ArenaDualMatchMatchupdate>{.in = {},
                                           .results = CommonResults<ArenaDualMatchMatchupdate>(WithOpponent(received)),
                                           .exception = exception,
                                           .ControlLoadingWidget = false});
}

void MatchRequests::RequestArenaDualMatchGameCancelAsync(Callback<bool> received, RequestFailed exception) {
  Ask<ArenaDualMatchGameCancel>({}, received, exception);
}

void MatchRequests::RequestArenaDualMatchGameEndAsync(Callback<bool, const std::shared_ptr<BattleResultData>&> received,
                                                      RequestFailed exception) {
  const auto answer = [received](bool isDone, const auto& out) {
    // The result object exists only on success; a failure hands over null.
    if (!isDone) return received(false, nullptr);
    const auto result = std::make_shared<BattleResultData>();
    result->previousRank = out.out_rank;
    result->addArenaPoint = out.out_reward_point;
    result->addScore = out.out_score;
    received(true, result);
  };
  // `in` starts out empty and `refresh` writes game_aoid into it, so the open game is looked up
  // when `refresh` runs and not here.
  Start(Request<ArenaDualMatchGameEnd>{
      .in = {},
      .results = CommonResults<ArenaDualMatchGameEnd>(answer),
      .exception = exception,
      .refresh = [](auto& in) { in.game_aoid = OpenGame(&Database::game::GameTables::m_t_arena_dual_match); }});
}

void MatchRequests::RequestArenaTeamMatchGameStartAsync(TeamReceived received, RequestFailed exception) {
  const auto answer = [received](bool isDone, const auto& out) {
    received(isDone, out.room_index, out.channel_room, out.my_team_type);
  };
  Ask<ArenaTeamMatchGameStart>({}, answer, exception);
}

void MatchRequests::RequestArenaTeamMatchRankingListAsync(Callback<const Ranking&, bool> received,
                                                          RequestFailed exception) {
  Ask<ArenaTeamMatchRankingList>({}, WithRanking(received), exception);
}

void MatchRequests::RequestArenaTeamMatchPointRewardAsync(Callback<int, bool> received, RequestFailed exception) {
  // The reward id comes first and is passed on a failure too; only the bool tells whether it
  // counts.
  Ask<ArenaTeamMatchPointReward>(
      {}, [=](bool isDone, const auto& out) { received(out.PvPRandomReward_ID, isDone); }, exception);
}
