#include "network/BattleResultData.h"
#include "protocol/Arena.h"
#include "protocol/Matches.h"
#include "rpc/encoding/Exceptions.h"
#include "tests/network/RequestTable.h"

using namespace GameSlice::GameServer;
using enum GameSlice::eDualmatch_League;
using enum GameSlice::eMultiGameContentState;
using DualMatchNamesForUI::DualmatchInfo;

using MatchRequestsTest = RequestTableTest;

TEST_F(MatchRequestsTest, EachAsksForWhatItIsNamedAfter) {
  // A list in the answer gets one element, and a structure in it keeps its default fields, so a
  // ranking is one row of zeros and an empty text.
  const std::string row = R"([{0,0,0,0,"",0,0,0,0,0}])";
  Check({
      {[](auto& network, auto hear) { network.RequestArenaDualMatchInfoAsync(hear, hear); }, "ArenaDualMatchInfo",
       "true, ...", "false, ..."},
      {[](auto& network, auto hear) { network.RequestArenaDualMatchEntryResetAsync(hear, hear); },
       "ArenaDualMatchEntryReset", "true", "false"},
      {[](auto& network, auto hear) {
         network.RequestArenaDualMatchRankingList(true, eDualmatch_League_gold, hear, hear);
       },
       "ArenaDualMatchRankingList2 3 true", row + ", true", "[], false"},
      {[](auto& network, auto hear) { network.RequestArenaDualMatchGameStartAsync(hear, hear); },
       "ArenaDualMatchGameStart", "true, exist", "false, exist"},
      {[](auto& network, auto hear) { network.RequestArenaDualMatchMatchupdateAsync(hear, hear); },
       "ArenaDualMatchMatchupdate", "true, exist", "false, exist"},
      {[](auto& network, auto hear) { network.RequestArenaDualMatchGameCancelAsync(hear, hear); },
       "ArenaDualMatchGameCancel", "true", "false"},
      {[](auto& network, auto hear) {
         // The game is opened inside the request because the player's state is set up anew before
         // each result. Its id is what the request sends.
         OpenGame(&GameTables::m_t_arena_dual_match, "game");
         network.RequestArenaDualMatchGameEndAsync(hear, hear);
       },
       R"(ArenaDualMatchGameEnd "game")", "true, ...", "false, ..."},
      {[](auto& network, auto hear) { network.RequestArenaTeamMatchGameStartAsync(hear, hear); },
       "ArenaTeamMatchGameStart", R"(true, 2, "3", 4)", R"(false, 2, "3", 4)"},
      {[](auto& network, auto hear) { network.RequestArenaTeamMatchRankingListAsync(hear, hear); },
       "ArenaTeamMatchRankingList", row + ", true", "[], false"},
      {[](auto& network, auto hear) { network.RequestArenaTeamMatchPointRewardAsync(hear, hear); },
       "ArenaTeamMatchPointReward", "1, true", "1, false"},
  });
}

TEST_F(MatchRequestsTest, NoRankingIsAskedOfALeagueThatDoesNotExist) {
  for (const auto league : {eDualmatch_League_none, eDualmatch_League_max}) {
    // The callback is told at once and no request is on its way, so there is nothing to wait for.
    requests->RequestArenaDualMatchRankingList(true, league, Hear(root, heard), Hear(root, heard));
    EXPECT_FALSE(network->IsNotworkProcessing());
  }
  EXPECT_EQ(heard, (Lines{"[], false", "[], false"}));
}

TEST_F(MatchRequestsTest, AMatchTellsWhatItChangedForThePlayer) {
  Global::DataManager()->InitGameDataTables();
  OpenGame(&GameTables::m_t_arena_dual_match, "game");
  std::shared_ptr<BattleResultData> end;
  requests->RequestArenaDualMatchGameEndAsync({root, [&](bool, const auto& told) { end = told; }}, nullptr);
  Wait();
  ASSERT_TRUE(end);
  EXPECT_EQ((std::vector{end->previousRank, end->addArenaPoint, end->addScore}), (std::vector{3, 4, 5}));

  DualmatchInfo info;
  const Callback<bool, const DualmatchInfo&> hear{root, [&](bool, const DualmatchInfo& told) { info = told; }};
  requests->RequestArenaDualMatchInfoAsync(hear, nullptr);
  Wait();
  EXPECT_EQ(info.eDualmatch_State, eMultiGameContentState_Open);
  EXPECT_EQ(info.out_rank, 2);

  // Whether the league is open isn't known then.
  server.On<ArenaDualMatchInfo>([](const auto&) -> ArenaDualMatchInfo::Out { throw Rpc::UnknownException(); });
  requests->RequestArenaDualMatchInfoAsync(hear, nullptr);
  Wait();
  EXPECT_EQ(info.eDualmatch_State, eMultiGameContentState_Open);
  // The first callback is told even after the thrown failure: the rank falls from 2 to 0. Without
  // this check the test would pass if nothing were told, as the state was open before.
  EXPECT_EQ(info.out_rank, 0);
}
