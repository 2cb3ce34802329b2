/*
 * Checks what the monster den's channel requests send and tell; a failed list or join is told with
 * empty values, while a failed creation still passes on the server's text.
 */
#include "protocol/Matches.h"
#include "tests/network/RequestTable.h"

using MonsterDenRequestsTest = RequestTableTest;

TEST_F(MonsterDenRequestsTest, EachAsksForWhatItIsNamedAfter) {
  Check({
      {[](auto& network, auto hear) {
         // The first number needs more than 32 bits and must arrive whole.
         network.RequestMonsterDenChannelList(5'000'000'000, true, 10, {3, 4}, "Come", hear, hear);
       },
       R"(MonsterDenChannelList 5000000000 true 10 [3,4] "Come")", "[exist], true", "[], false"},
      {[](auto& network, auto hear) { network.RequestMonsterDenCreateChannel(3, true, "Come", hear, hear); },
       R"(MonsterDenCreateChannel 3 true "Come")", R"("3", true)", R"("3", false)"},
      {[](auto& network, auto hear) { network.RequestMonsterDenJoinChannel(7, nullptr, hear, hear); },
       "MonsterDenJoinChannel 7", R"("2", exist, true)", R"("", none, false)"},
  });
}
