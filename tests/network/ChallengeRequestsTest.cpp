/*
 * Checks the arena challenge calls: what each one asks of the server and what its callbacks hear.
 * The first test hands a table to Check, where a row holds a call, the text of the expected
 * request, and the lines heard on success and on failure. The second gives the start call rounds
 * and parties it must turn down by itself. Both use the level that the fixture builds.
 */
#include "protocol/Arena.h"
#include "tables/ArenaChallengeTable.h"
#include "tests/network/RequestTable.h"

using TBL::ArenaChallengeTable::ArenaChallenge;

namespace {

class ChallengeRequestsTest : public RequestTableTest {
 protected:
  ChallengeRequestsTest() {
    level->MonsterChallenge_ID = 3;
    // The position in this list is the round, so five ids allow rounds 0 to 4.
    level->MonsterGroupID = {10, 11, 12, 13, 14};
  }
  const std::shared_ptr<ArenaChallenge> level = std::make_shared<ArenaChallenge>();
};

}  // namespace

TEST_F(ChallengeRequestsTest, EachAsksForWhatItIsNamedAfter) {
  const auto companion = std::make_shared<GameSlice::UseCompanionHPInfo>();
  companion->id = 7;
  companion->hp = 0.5f;
  Check({
      {[](auto& network, auto hear) { network.RequestArenaGameChallengeInfoAsync(hear, hear); },
       "ArenaGameChallengeInfo false", "true", "false"},
      {[](auto& network, auto hear) { network.RequestArenaGameChallengeGiveUp(hear, hear); },
       "ArenaGameChallengeInfo true", "true", "false"},
      {[](auto& network, auto hear) { network.RequestArenaGameChallengeEntryResetAsync(hear, hear); },
       "ArenaGameChallengeEntryReset", "true", "false"},
      {[](auto& network, auto hear) {
         // The ids 0 and -1 stand for nobody and are left out, while 12 and 7 keep their order.
         network.RequestArenaGameChallengeCompanionGroupAsync({0, 12, -1, 7}, hear, hear);
       },
       "ArenaGameChallengeCompanionGroup [12,7]", "true", "false"},
      {[this](auto& network, auto hear) {
         // Round 4 picks the last group id, so the request carries 14.
         network.RequestArenaGameChallengeStartAsync(level, 4, {7, 8, 9}, {1}, hear, hear);
       },
       "ArenaGameChallengeStart {3,4,14,[7,8,9]}", "true, 2", "false, 0"},
      {[=](auto& network, auto hear) {
         OpenGame(&GameTables::m_t_arena_challenge, "game");
         network.RequestArenaGameChallengeEndAsync(true, 3, 4, 0.25f, {companion}, hear, hear);
       },
       R"(ArenaGameChallengeEnd {"game",3,4,true,0.25,[{7,0.5}]})", "SUCCESS, true", "FAILURE, false"},
      {[](auto& network, auto hear) {
         // Without this record the end call has no game to name: the row expects an empty request
         // and a failure even where the server would grant it.
         Global::DataManager()->GameDataTable()->m_t_arena_challenge = nullptr;
         network.RequestArenaGameChallengeEndAsync(true, 3, 4, 0.25f, {}, hear, hear);
       },
       "", "FAILURE, no failure", "FAILURE, no failure"},
      {[](auto& network, auto hear) { network.RequestArenaGameStart(3, hear, hear); }, "", "FAILURE, no failure",
       "FAILURE, no failure"},
      {[](auto& network, auto hear) {
         network.RequestArenaGameEnd(network.COMMAND_ARENA_GAME_END, 3, 4, true, hear, hear);
       },
       "", "FAILURE, no failure", "FAILURE, no failure"},
  });
}

TEST_F(ChallengeRequestsTest, RoundsThatCannotBeAreNotAskedFor) {
  const Hear hear(root, heard);
  requests->RequestArenaGameChallengeStartAsync(nullptr, 0, {7}, {}, hear, hear);
  // Rounds -1 and 5 lie just outside the range 0 to 4 on either side.
  for (const int round : {-1, 5}) requests->RequestArenaGameChallengeStartAsync(level, round, {7}, {}, hear, hear);
  // Level and round are valid here, so it is the fourth companion that gets the call refused.
  requests->RequestArenaGameChallengeStartAsync(level, 0, {7, 8, 9, 10}, {}, hear, hear);
  EXPECT_EQ(heard, Lines(4, "false, 0"));
  EXPECT_FALSE(network->IsNotworkProcessing());
}
