#include "protocol/Battles.h"
#include "protocol/Profiles.h"
#include "tests/network/RequestTable.h"

using CharacterRequestsTest = RequestTableTest;

TEST_F(CharacterRequestsTest, EachAsksForWhatItIsNamedAfter) {
  Check({
      {[](auto& network, auto hear) { network.RequestGameServerInfo(hear, hear); },
       R"(ServerInfo "" 0 1 "" "")",
       "true",
       "false",
       {{GameSlice::eErrorCode::AID_EMPTY, "true"},
        {GameSlice::eErrorCode::GAME_GOLD_SHORTAGE, "GAME_GOLD_SHORTAGE, no failure"}}},
      {[](auto& network, auto hear) { network.RequestCreateCharacter(3, "Mina", {4, 5}, nullptr, hear, hear); },
       R"(CreateCharacter "" 0 1 "" "" 3 "Mina" [4,5] none)", "true", "false"},
      {[](auto& network, auto hear) { network.RequestCharacterInfo(std::int64_t{7}, hear, hear); }, "CharacterInfo 7",
       "7, exist, true", "7, none, false"},
      {[](auto& network, auto hear) { network.RequestCharacterInfo(-7, hear, hear); }, "CharacterInfo -7", "true",
       "false"},
      {[](auto& network, auto hear) { network.RequestCampaignRankInfosAsync(true, hear, hear); },
       "SingleGameRankInfo true", "..., [exist], true", "..., [], false"},
  });
}
