/*
 * Checks the tutorial's requests and those of the companion campaign; the latter send nothing.
 */
#include "tests/network/RequestTable.h"

using TutorialRequestsTest = RequestTableTest;

TEST_F(TutorialRequestsTest, EachAsksForWhatItIsNamedAfter) {
  const std::string none = "FAILURE, no failure";
  // An empty call means that the server must not be reached. The three campaign missions are
  // refused that way and heard as a failure whatever the server would have said.
  Check({
      {[](auto& network, auto hear) { network.RequestTutorialUpdateState(3, true, hear, hear); }, "Tutorial 3 true",
       "3, true", "3, false"},
      {[](auto& network, auto hear) { network.RequestIngameItmeUseSelectAsync({7, 0}, hear, hear); },
       "ItmeUseSelect [7,0]", "true", "false"},
      {[](auto& network, auto hear) { network.RequestCompanionCampaignMissionStart(3, {7}, hear, hear); }, "", none,
       none},
      {[](auto& network, auto hear) { network.RequestCompanionCampaignMissionEnd(3, true, hear, hear); }, "", none,
       none},
      {[](auto& network, auto hear) { network.RequestCompanionCampaignMissionCancel(3, hear, hear); }, "", none, none},
  });
}
