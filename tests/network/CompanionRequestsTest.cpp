/*
 * Checks the calls that summon, improve, equip and send out companions. A table compares each call
 * with its request and the lines heard, and a second test follows a finished local mission whose
 * first answer makes the client ask again.
 */
#include "protocol/Rewards.h"
#include "tests/network/RequestTable.h"

using CompanionRequestsTest = RequestTableTest;

// The id 1LL << 40 is 1099511627776, too large for 32 bits, so a narrowing on the way would show
// in the request text. The mission id -4 shows in the same way that the sign is kept. Cancelling a
// mission expects an empty request and the same failure line in both columns.
TEST_F(CompanionRequestsTest, EachAsksForWhatItIsNamedAfter) {
  Check({
      {[](auto& network, auto hear) { network.RequestCompanionSummon(7, hear, hear); }, "CompanionSummon 7", "true",
       "false"},
      {[](auto& network, auto hear) { network.RequestCompanionUpGrade(7, hear, hear); }, "CompanionUpGrade 7",
       "7, true", "7, false"},
      {[](auto& network, auto hear) { network.RequestCompanionEvolutionGrade(7, hear, hear); },
       "CompanionEvolutionGrade 7", "true", "false"},
      {[](auto& network, auto hear) { network.RequestCompanionEquipGem(7, 2, 1LL << 40, hear, hear); },
       "CompanionEquipGem 7 2 1099511627776", "true", "false"},
      {[](auto& network, auto hear) { network.RequestCompanionRemoveGem(7, 2, hear, hear); }, "CompanionRemoveGem 7 2",
       "true", "false"},
      {[](auto& network, auto hear) { network.RequestCompanionEquipItem(7, 2, hear, hear); }, "CompanionEquipItem 7 2",
       "7, 2, true", "7, 2, false"},
      {[](auto& network, auto hear) { network.RequestCompanionHuntGroup({7, 8}, hear, hear); },
       "CompanionHuntGroup [7,8]", "true", "false"},
      {[](auto& network, auto hear) { network.RequestCompanionRaidGroup(1LL << 40, {7, 8}, hear, hear); },
       "CompanionRaidGroup 1099511627776 [7,8]", "true", "false"},
      {[](auto& network, auto hear) { network.RequestCompanionLocalMissionStart(-4, {7, 8}, hear, hear); },
       "CompanionLocalMissionStart -4 [7,8]", "true", "false"},
      {[](auto& network, auto hear) { network.RequestCompanionLocalMissionCancel(4, hear, hear); }, "",
       "FAILURE, no failure", "FAILURE, no failure"},
      {[](auto& network, auto hear) { network.RequestCompanionLocalMissionDone(-4, {7, 8}, true, hear, hear); },
       "CompanionLocalMissionDone -4 true", "true, 2, [3], [exist]", "false, -1, [], []"},
  });
}

TEST_F(CompanionRequestsTest, DropsOfAllAnswersCount) {
  using GameSlice::GameServer::CompanionLocalMissionDone;
  Global::DataManager()->InitGameDataTables();
  std::atomic<int> tries = 0;
  server.On<CompanionLocalMissionDone>([&](const auto&) {
    auto out = StandInServer::Success<CompanionLocalMissionDone>();
    // The gold tells the answers apart: 1 in the first, 2 in the second.
    out.reward_gold = ++tries;
    out.drop_list = {10 * tries, 10 * tries + 1};
    // This code makes the client send the request again, so one call gets two answers.
    if (tries == 1) out.ret = GameSlice::eErrorCode::GAME_DATA_RELOAD;
    return out;
  });
  const Hear hear(root, heard);
  requests->RequestCompanionLocalMissionDone(4, {}, false, hear, hear);
  Wait();
  // Drops are gathered over both answers, 10 and 11 and then 20 and 21, but the gold is that of
  // the last answer: 2, not the sum 3.
  EXPECT_EQ(heard, Lines{"true, 2, [10,11,20,21], []"});
}
