#include "tests/network/RequestTable.h"

using QuestRequestsTest = RequestTableTest;

TEST_F(QuestRequestsTest, EachAsksForWhatItIsNamedAfter) {
  Check({
      {[](auto& network, auto hear) { network.RequestRemoveAlarmItem({1LL << 40, 7, 7}, hear, hear); },
       "AlarmItemRemove [1099511627776,7,7]", "true", "false"},
  });
}
