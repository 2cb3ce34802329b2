/*
 * Checks the calls for guild matches and guild raids. The table compares requests and callbacks,
 * including a raid reward that has to be looked up among the guild's stored rewards before it can
 * be asked for. The last test checks the clock and frame rate that are sent when a battle starts.
 */
#include "engine/Time.h"
#include "protocol/Battles.h"
#include "protocol/GuildLists.h"
#include "protocol/Matches.h"
#include "tests/network/RequestTable.h"

using namespace GameSlice::GameServer;
using GuildBattleRequestsTest = RequestTableTest;

// Stores a raid reward for the given player and raid. The guild table must already exist, since it
// is used unchecked.
static void AddReward(std::int64_t uid, std::int16_t raid, int key) {
  const auto reward = std::make_shared<Database::guild::t_raid_reward>();
  reward->uid = uid;
  reward->guild_raid_id = raid;
  reward->key = key;
  Global::DataManager()->GameGuildTable.table->m_t_raid_reward_List.Items().push_back(reward);
}

TEST_F(GuildBattleRequestsTest, EachAsksForWhatItIsNamedAfter) {
  const auto user = std::make_shared<GameSlice::CompetitionUser>();
  user->uid = 7;
  user->team_no = 2;
  Check({
      {[](auto& network, auto hear) { network.RequestFindGuildMatch(hear, hear); }, "GuildMatchFind", "exist, true",
       "none, false"},
      {[=](auto& network, auto hear) { network.RequestAppointGuildMatchUser(3, {user}, hear, hear); },
       "GuildCompetitionUserAppoint 3 [{7,2}]", "true", "false"},
      {[](auto& network, auto hear) {
         network.RequestGameEndGuildBattle(3, GameSlice::eGameResult::GameResult_Win, hear, hear);
       },
       "GuildCompetitionGameEnd 3 GameResult_Win", "3, true", "0, false"},
      {[](auto& network, auto hear) { network.RequestChangeGuildRaidInfo(3, 7, hear, hear); },
       "GuildRaidInfoChange 3 7", "3, 7, true", "3, 7, false"},
      {[](auto& network, auto hear) { network.RequestAppointGuildRaidUser({7, 8}, hear, hear); },
       "GuildRaidUserAppoint [7,8]", "true", "false"},
      {[](auto& network, auto hear) {
         network.RequestGuildRaidChannelList(hear, GameSlice::GuildRaidType::GuildRaidType_General, hear);
       },
       "GuildRaidChannelList GuildRaidType_General", "[exist], true", "[], false"},
      {[](auto& network, auto hear) { network.RequestGuildRaidJoinChannel(3, hear, hear); }, "GuildRaidJoinChannel 3",
       R"("2", exist, true)", R"("", none, false)"},
      {[](auto& network, auto hear) {
         // Three rewards, of which one fits: the first belongs to another player and the second to
         // raid 2. So the request carries raid 3 and key 10.
         AddReward(7, 3, 8);
         AddReward(uid, 2, 9);
         AddReward(uid, 3, 10);
         network.RequestGuildRaidReward(3, hear, hear);
       },
       "GuildRaidReward 3 10", R"("", none, [3], true)", R"("", none, [], false)"},
  });
  // No stored reward is for raid 4, so there is no key to send and no request starts.
  requests->RequestGuildRaidReward(4, Hear(root, heard), Hear(root, heard));
  EXPECT_FALSE(network->IsNotworkProcessing());
}

TEST_F(GuildBattleRequestsTest, ABattleBeginsWithTheClientsClockAndFrameRate) {
  Global::DataManager()->InitGameDataTables();
  // At half speed the frame rate must still be the real one; a stopped game reports 0.
  for (const float scale : {0.5f, 0.0f}) {
    Time().scale = scale;
    // Frames of 0.04 seconds make 25 a second, and 200 of them run the world for 8 seconds, which
    // gives the measured rate time to settle after a change of scale.
    for (int frame = 0; frame < 200; ++frame) world.RunFrame(0.04);
    requests->RequestGameStartGuildBattle(3, {7, 8}, Hear(root, heard), Hear(root, heard));
    Wait();
    const auto calls = server.TakeCalls();
    ASSERT_EQ(calls.size(), 1u);
    // The cast fits because the start call is the one request made since the calls were last
    // taken.
    const auto& in = *static_cast<const GuildCompetitionGameStart::In*>(calls[0].in.get());
    EXPECT_EQ(in.competition_id, 3);
    EXPECT_EQ(in.user_list.size(), 2u);
    // The clock may differ by up to 10 seconds, as time passes between the request and this check.
    EXPECT_NEAR(in.info->client_time, std::time(nullptr), 10);
    EXPECT_NEAR(in.info->frame, scale > 0 ? 25 : 0, 1);
  }
  EXPECT_EQ(heard, (Lines{"[exist], true", "[exist], true"}));
}
