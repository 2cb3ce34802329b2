/*
 * Checks the info, start, end and reward requests of the mine attack. An end takes its floor from
 * the DescribeOutcome callback and its game id from the player's state, and without a floor it
 * fails in the client before anything is sent.
 */
#include "protocol/Matches.h"
#include "protocol/Stages.h"
#include "tests/core/HeardScreens.h"
#include "tests/network/RequestTable.h"

using namespace GameSlice::GameServer;
using MineAttackRequestsTest = RequestTableTest;

TEST_F(MineAttackRequestsTest, EachAsksForWhatItIsNamedAfter) {
  // Set once for the whole table, since the reset between results touches the player's data and
  // not the requests. The 5 comes back in what the end sends.
  requests->DescribeOutcome = {root, [](BattleOutcome& outcome) {
                                 outcome.InfiniteDungeon_ID = 5;
                                 outcome.IsInvasion = true;
                               }};
  Check({
      {[](auto& network, auto hear) { network.MonsterAssaultMineAttackInfo(hear, hear); },
       "MonsterAssaultMineAttackInfo", "true", "false"},
      {[](auto& network, auto hear) { network.MonsterAssaultMineAttackStart(5, true, hear, hear); },
       "MonsterAssaultMineAttackStart true 5", "5, true", "5, false"},
      {[](auto& network, auto hear) {
         OpenGame(&GameTables::m_t_infinite_dungeon, "game");
         network.MonsterAssaultMineAttackEnd(true, hear, hear);
       },
       R"(MonsterAssaultMineAttackEnd "game" true 5 true)", "SUCCESS, true", "FAILURE, false"},
      {[](auto& network, auto hear) { network.MonsterAssaultMineAttackReward(100, hear, hear); },
       "MonsterAssaultMineAttackReward", "true, 100", "false, -1"},
  });
}

TEST_F(MineAttackRequestsTest, AnEndWithoutAFloorFails) {
  Global::DataManager()->InitGameDataTables();
  OpenGame(&GameTables::m_t_infinite_dungeon, "game");
  // The game is open and DescribeOutcome is unset, so the floor is what is lacking.
  requests->MonsterAssaultMineAttackEnd(true, Hear(root, heard), Hear(root, heard));
  Wait();
  EXPECT_EQ(heard, Lines{"FAILURE, no failure"});
  EXPECT_TRUE(server.TakeCalls().empty());
}

TEST_F(MineAttackRequestsTest, WhereNobodyHearsOfFailuresOnlyAnEndShowsThem) {
  Global::DataManager()->InitGameDataTables();
  HeardScreens screens{[this](const std::string& what) { heard.push_back(what); }};
  Global::SetScreens(&screens);
  // Without the overlay's notes the list shows just whether a message came.
  screens.hearsWaiting = false;
  result = GameSlice::eErrorCode::GAME_GOLD_SHORTAGE;
  requests->MonsterAssaultMineAttackInfo(Hear(root, heard), nullptr);
  Wait();
  EXPECT_EQ(heard, Lines{});
  requests->MonsterAssaultMineAttackEnd(true, Hear(root, heard), nullptr);
  Wait();
  EXPECT_EQ(heard, Lines{"message"});
}

TEST_F(MineAttackRequestsTest, AStartTellsAFixedFrameRate) {
  Global::DataManager()->InitGameDataTables();
  requests->MonsterAssaultMineAttackStart(5, false, nullptr, nullptr);
  Wait();
  const auto calls = server.TakeCalls();
  ASSERT_EQ(calls.size(), 1u);
  // The table test leaves this structure out of the sent text, so the frame rate is looked up
  // here. The cast is right only for a call of this operation, which the single call is.
  EXPECT_EQ(static_cast<const MonsterAssaultMineAttackStart::In*>(calls[0].in.get())->info->frame, 60);
}
