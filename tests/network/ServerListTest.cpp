/*
 * Feeds hand-written JSON to two readers: one picks a client version's entry out of an array, the
 * other collects server groups from an object. Both results are optional and come back empty when
 * the text as a whole is unusable.
 */
#include "network/ServerList.h"

#include "engine/World.h"

#include <gtest/gtest.h>

TEST(ServerListTest, AVersionHasItsOwnEntryOrThatOfAllOthers) {
  World world;
  constexpr std::string_view document = R"([{}, 5,
      {"version": "default", "bundle_url": "https://b", "server": {"android": "A", "ios": "I", "pc": "P"}},
      {"version": "1.0", "new_version_download": 1, "end_of_game_duration": "1", "server": "x"},
      {"version": "1.1", "end_of_game_duration": 1.0}])";
  const auto other = FindClientVersion(document, "2.0");
  ASSERT_TRUE(other);
  EXPECT_EQ(other->bundle_url, "https://b");
  EXPECT_EQ(other->server, "P");
  ThisDevice().platform = Platform::IPhone;
  EXPECT_EQ(FindClientVersion(document, "2.0")->server, "I");
  const auto old = FindClientVersion(document, "1.0");
  // The number 1 sets a flag, but neither the text "1" nor, below, the floating-point 1.0 counts
  // as a duration.
  EXPECT_TRUE(old->new_version_download && !old->end_of_game_duration);
  EXPECT_FALSE(FindClientVersion(document, "1.1")->end_of_game_duration);
  for (const char* unreadable : {"", "[", "{}", "[{\"version\": 1}]", "\xff"}) {
    EXPECT_FALSE(FindClientVersion(unreadable, "1.0")) << unreadable;
  }
}

TEST(ServerListTest, ADocumentOfBracketsAloneIsRefused) {
  // The brackets balance, so depth is the difficulty: a reader that recursed a million levels
  // would exhaust its stack.
  const std::string deep = std::string(1'000'000, '[') + std::string(1'000'000, ']');
  EXPECT_FALSE(FindClientVersion(deep, "1.0"));
  EXPECT_FALSE(GetServerList(deep));
}

TEST(ServerListTest, GroupsAndServersThatAreOffAreLeftOut) {
  // Status 2 drops a group yet keeps a server: b stays, while a with status 0 and the empty entry
  // go.
  const auto info = GetServerList(R"({"Server": [{}, {"servername": "off", "status": 2},
      {"servername": "on", "serverid": 4294967296, "status": 1, "new_flag": 1,
       "GameServer": [{"ip": "a", "status": 0}, {"ip": "b", "port": 7, "status": 2, "recommand_flag": 1}, {}],
       "ChannelServer": [{"ip": "c", "status": 1}]}]})");
  ASSERT_TRUE(info && info->ServerGroupList.size() == 1);
  const ServerGroup& group = info->ServerGroupList[0];
  EXPECT_EQ(group.servername, "on");
  // 4294967296 is 2 to the 32nd, one more than 32 bits can hold, and is read as 0.
  EXPECT_EQ(group.serverid, 0);
  EXPECT_TRUE(group.new_flag && !group.recommand_flag);
  ASSERT_EQ(group.GameServerList.size(), 1u);
  EXPECT_EQ(group.GameServerList[0].port, 7);
  EXPECT_TRUE(group.GameServerList[0].recommand_flag);
  EXPECT_EQ(group.ChannelServerList.size(), 1u);
  EXPECT_TRUE(GetServerList("{}")->ServerGroupList.empty());
  EXPECT_FALSE(GetServerList("[]"));
}
