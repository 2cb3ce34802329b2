/*
 * Checks the friend calls: sending friendship, searching, applying, and accepting or declining an
 * application. A table pairs each call with its request and the lines heard; the rest covers
 * absent objects, both as an argument and inside a server's answer.
 */
#include "protocol/Friends.h"
#include "protocol/Social.h"
#include "tests/network/RequestTable.h"

using FriendRequestsTest = RequestTableTest;

TEST_F(FriendRequestsTest, EachAsksForWhatItIsNamedAfter) {
  const auto player = std::make_shared<GameSlice::DisplayGameFriendInfo>();
  player->uid = 7;
  const auto application = std::make_shared<Database::game::t_friend_apply>();
  application->uid = 8;
  // RequestFriendApply has two forms that send the same request: given a player, it hands that
  // player back to the callback, and given a uid, it reports just the outcome. Lists of players
  // reach the callback on failure too.
  Check({
      {[](auto& network, auto hear) { network.RequestFriendShipSend(7, hear, hear); }, "FriendShipSend 7", "true, 7",
       "false, 7"},
      {[](auto& network, auto hear) { network.RequestFriendShipSendAll(hear, hear); }, "FriendShipSendAll", "true",
       "false"},
      {[](auto& network, auto hear) { network.RequestFriendCancel(7, hear, hear); }, "FriendCancel 7", "true, 7",
       "false, 7"},
      {[](auto& network, auto hear) { network.RequestFriendRecommendList(hear, hear); }, "FriendRecommendList",
       "true, [exist]", "false, [exist]"},
      {[](auto& network, auto hear) { network.RequestFriendSearch("Mina", hear, hear); }, R"(FriendSearch "Mina")",
       "true, [exist]", "false, [exist]"},
      {[=](auto& network, auto hear) { network.RequestFriendApply(player, hear, hear); }, "FriendApply 7",
       "true, exist", "false, exist"},
      {[](auto& network, auto hear) { network.RequestFriendApply(7, hear, hear); }, "FriendApply 7", "true", "false"},
      {[=](auto& network, auto hear) { network.RequestFriendAccept(application, hear, hear); }, "FriendAccept 8",
       "true, exist", "false, exist"},
      {[=](auto& network, auto hear) { network.RequestFriendAcceptCancel(application, hear, hear); },
       "FriendAcceptCancel 8", "true, exist", "false, exist"},
  });
  // Drops the lines of the table, so that what follows is about the two null calls alone.
  heard.clear();
  requests->RequestFriendAccept(nullptr, Hear(root, heard), Hear(root, heard));
  requests->RequestFriendAcceptCancel(nullptr, Hear(root, heard), Hear(root, heard));
  // A null application is dropped silently: no request is under way and neither callback is heard.
  EXPECT_FALSE(network->IsNotworkProcessing());
  EXPECT_EQ(heard, Lines());
}

TEST_F(FriendRequestsTest, NobodyWhoIsAbsentIsListed) {
  using GameSlice::GameServer::FriendSearch;
  Global::DataManager()->InitGameDataTables();
  server.On<FriendSearch>([](const auto&) {
    // The first entry is absent and must be skipped. The answer's second part keeps its default,
    // which does not count as success.
    return FriendSearch::Out{{nullptr, std::make_shared<GameSlice::DisplayGameFriendInfo>()}, {}};
  });
  requests->RequestFriendSearch("Mina", Hear(root, heard), Hear(root, heard));
  Wait();
  // The callback hears false but still gets the one player who is there.
  EXPECT_EQ(heard, Lines{"false, [exist]"});
}
