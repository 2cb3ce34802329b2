/*
 * Checks the companion battle calls with one table of calls, expected requests and the lines heard
 * on success and failure. Calls that take an id for their callback, such as start with 7 and
 * reward with 3, give it back in both outcomes, so a screen can tell which battle was meant even
 * after a failure.
 */
#include "protocol/Matches.h"
#include "tests/network/RequestTable.h"

using CompanionBattleRequestsTest = RequestTableTest;

TEST_F(CompanionBattleRequestsTest, EachAsksForWhatItIsNamedAfter) {
  Check({
      {[](auto& network, auto hear) { network.RequestCompanionBattleUserCheckAsync(hear, hear); },
       "CompanionBattleUserCheck", "true, exist", "false, exist"},
      {[](auto& network, auto hear) { network.RequestCompanionBattleTicketRefreshAsync(hear, hear); },
       "CompanionBattleTicketRefresh", "true", "false"},
      {[](auto& network, auto hear) { network.RequestCompanionBattleUserRefreshAsync(hear, hear); },
       "CompanionBattleUserRefresh", "true", "false"},
      {[](auto& network, auto hear) { network.RequestCompanionBattleStartAsync(7, hear, hear); },
       "CompanionBattleStart 7", "true, 7", "false, 7"},
      {[](auto& network, auto hear) {
         // The request puts the result before the id, the reverse of the call's arguments.
         network.RequestCompanionBattleEndAsync(3, GameSlice::eGameResult::GameResult_Win, hear, hear);
       },
       "CompanionBattleEnd GameResult_Win 3", "true, exist", "false, exist"},
      {[](auto& network, auto hear) { network.RequestCompanionBattleGroupAsync(7, {7, 8}, hear, hear); },
       "CompanionBattleGroup 7 [7,8]", "true", "false"},
      {[](auto& network, auto hear) { network.RequestCompanionBattleRewardAsync(3, hear, hear); },
       "CompanionBattleReward 3", "true, 3", "false, 3"},
  });
}
