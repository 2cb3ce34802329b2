/*
 * Checks the guild calls and what the client remembers of the player's own guild. That knowledge
 * sits in two places, the guild record of the game tables and the guild table with its update
 * increment, and the tests read both through KnownGuild. They follow it through refusals, leaving,
 * a look at another guild and the loss of the guild table. The last test sends guild messages and
 * checks which channel callbacks and screens react.
 */
#include "protocol/GuildLists.h"
#include "protocol/Social.h"
#include "tests/core/HeardScreens.h"
#include "tests/network/RequestTable.h"

using namespace GameSlice::GameServer;
using Code = GameSlice::eErrorCode;
using GameSlice::GuildMessageType;
using GameSlice::GuildPositionType;

// Puts the player into a guild and tells what the client knows of it.
class GuildRequestsTest : public RequestTableTest {
 protected:
  // Starts afresh with the player in guild 5, named "Tide". Tests call it again for every case,
  // because a case may wipe what is known.
  void JoinGuild5() {
    data().InitGameDataTables();
    data().GameDataTable()->uid = uid;
    data().GameDataTable()->m_t_guild->guild_uid = 5;
    data().GameDataTable()->m_t_guild->guild_name = "Tide";
    data().Init(data().GameGuildTable);
    data().GameGuildTable.table->guild_last_update_increment = g_lui;
  }

  static DataManager& data() { return *Global::DataManager(); }
  // Gives the guild's name and update increment, such as "Tide 1005". When nothing is known the
  // name is empty and the increment 0, which reads " 0" with its leading space. Both tables must
  // exist.
  static std::string KnownGuild() {
    return fmt::format("{} {}", data().GameDataTable()->m_t_guild->guild_name,
                       data().GameGuildTable.table->guild_last_update_increment);
  }
};

// Create and change send their last two numbers in swapped order: 1, 2, 3 becomes 1 3 2. For
// joining, some refusals reach the result callback together with their code and the guild id, so
// that a screen can explain them; GUILD_MAX_USER_COUNT goes to the failure callback instead.
// Approval treats a cancelled application in the same way as those refusals.
TEST_F(GuildRequestsTest, EachAsksForWhatItIsNamedAfter) {
  const char* const none = "FAILURE, no failure";
  Check({
      {[](auto& network, auto hear) { network.RequestGetGuildList("", 1, 2, hear, hear); }, R"(GuildList true "" 1 2)",
       "[exist], true", "[exist], false"},
      {[](auto& network, auto hear) { network.RequestGetGuildRankingList(3, 1, 2, hear, hear); },
       "GuildCompetitionRankingList 3 1 2", "[exist], true", "[exist], false"},
      {[](auto& network, auto hear) { network.RequestGuildAnotherInfo(7, hear, hear); }, "GuildAnotherInfo 7",
       "exist, true", "none, false"},
      {[](auto& network, auto hear) { network.RequestCreateGuild("Tide", "Hello", 1, 2, 3, hear, hear); },
       R"(GuildCreate "Tide" "Hello" 1 3 2)", "true", "false"},
      {[](auto& network, auto hear) { network.RequestBreakupGuild(7, hear, hear); }, "GuildBreakup 7", "7, true",
       "7, false"},
      {[](auto& network, auto hear) { network.RequestJoinGuild(7, hear, hear); },
       "GuildJoin 7",
       "SUCCESS, 7, true",
       "FAILURE, 7, false",
       {{Code::GUILD_MAX_JOIN_USER_COUNT, "GUILD_MAX_JOIN_USER_COUNT, 7, false"},
        {Code::GUILD_ALREADY_JOINED_GUILD, "GUILD_ALREADY_JOINED_GUILD, 7, false"},
        {Code::USER_GUILD_MAX_JOIN_COUNT, "USER_GUILD_MAX_JOIN_COUNT, 7, false"},
        {Code::GUILD_INFO_EMPTY, "GUILD_INFO_EMPTY, 7, false"},
        {Code::GUILD_MAX_USER_COUNT, "GUILD_MAX_USER_COUNT, no failure"}}},
      {[](auto& network, auto hear) { network.RequestJoinCancelGuild(7, hear, hear); }, "GuildJoinCancel 7", "7, true",
       "7, false"},
      {[](auto& network, auto hear) { network.RequestLeaveGuild(hear, hear); }, "GuildLeave", "true", "false"},
      {[](auto& network, auto hear) { network.RequestGetGuildInfo(hear, hear); }, "GuildInfo", "true", "false"},
      {[](auto& network, auto hear) { network.RequestChangeGuildInfo("Hello", 1, 2, 3, hear, hear); },
       R"(GuildInfoChange "Hello" 1 3 2)", "true", "false"},
      {[](auto& network, auto hear) { network.RequestChangeGuildNotice("Hello", hear, hear); },
       R"(GuildNoticeChange "Hello")", R"("Hello", true)", R"("Hello", false)"},
      {[](auto& network, auto hear) { network.RequestSetGuildLevelUp(7, hear, hear); }, "GuildLevelUp 7", "true",
       "false"},
      {[](auto& network, auto hear) { network.RequesetApprovalGuild(7, "Mina", hear, hear); },
       "GuildApproval 7",
       R"(SUCCESS, 7, "Mina")",
       R"(FAILURE, 7, "Mina")",
       {{Code::GUILD_APPLY_JOIN_GUILD_CANCEL, R"(GUILD_APPLY_JOIN_GUILD_CANCEL, 7, "Mina")"}}},
      {[](auto& network, auto hear) { network.RequestJoinRejectionGuild(7, hear, hear); }, "GuildJoinRejection 7",
       "7, true", "7, false"},
      {[](auto& network, auto hear) { network.RequestKickGuild(7, hear, hear); }, "GuildKick 7", "7, true", "7, false"},
      {[](auto& network, auto hear) {
         network.RequestChangeGuildUserAuthority(7, GuildPositionType::Executive, hear, hear);
       },
       "GuildUserAuthorityChange 7 Executive", "7, Executive, true", "7, Executive, false"},
      {[](auto& network, auto hear) { network.RequestAppointGuildUser(7, 2, hear, hear); }, "", none, none},
  });
}

TEST_F(GuildRequestsTest, WhatIsKnownOfAGuildEndsWithItsMembership) {
  struct Case {
    Code result;
    const char* whenHeard;
    const char* then;
  };
  // A plain failure changes nothing. With GUILD_INFO_EMPTY the guild is still known while the
  // callback runs and is forgotten afterwards. With GAME_NOT_JOIN_GUILD it is forgotten before the
  // callback, so "false  0" has two spaces around the empty name.
  const Case cases[] = {{Code::FAILURE, "false Tide 1005", "Tide 1005"},
                        {Code::GUILD_INFO_EMPTY, "false Tide 1005", " 0"},
                        {Code::GAME_NOT_JOIN_GUILD, "false  0", " 0"}};
  for (const Case& test : cases) {
    JoinGuild5();
    server.On<GuildInfo>([&](const auto&) {
      GuildInfo::Out out;
      out.ret = test.result;
      return out;
    });
    std::string whenHeard;
    // Reads the state inside the callback, since the cases differ in what is known at that moment
    // and what is known later.
    requests->RequestGetGuildInfo({root, [&](bool isDone) { whenHeard = fmt::format("{} {}", isDone, KnownGuild()); }},
                                  {});
    Wait();
    EXPECT_EQ(whenHeard, test.whenHeard);
    EXPECT_EQ(KnownGuild(), test.then);
  }

  JoinGuild5();
  server.On<GuildLeave>([](const auto&) {
    auto out = StandInServer::Success<GuildLeave>();
    out.game_tables->m_t_guild = std::make_shared<Database::game::t_guild>();
    // Marks the empty guild record as changed, so that the client takes it over in place of its
    // own.
    out.game_tables->m_t_guild->eflag = InternalBase::eDirtyFlag::CHANGE;
    return out;
  });
  requests->RequestLeaveGuild({}, {});
  Wait();
  // The answer replaced only the record in the game tables, yet the increment is 0 too: leaving
  // must also clear the guild table.
  EXPECT_EQ(KnownGuild(), " 0");
}

TEST_F(GuildRequestsTest, AnotherGuildIsNotThePlayersOwn) {
  JoinGuild5();
  requests->RequestGuildAnotherInfo(7, Hear(root, heard), Hear(root, heard));
  Wait();
  EXPECT_EQ(heard, Lines{"exist, true"});
  // The other guild's data goes to the callback and must not overwrite what is stored for guild 5.
  EXPECT_EQ(KnownGuild(), "Tide 1005");
}

TEST_F(GuildRequestsTest, AGuildThatIsntKnownIsAskedForWhole) {
  JoinGuild5();
  // Only the guild table is dropped; the record with the guild's name stays.
  data().GameGuildTable.table.reset();
  requests->RequestGetGuildInfo({}, {});
  Wait();
  const auto calls = server.TakeCalls();
  ASSERT_EQ(calls.size(), 1u);
  // With no increment to compare, the request sends -1 in place of the 1005 it would otherwise
  // know.
  EXPECT_EQ(static_cast<const GuildInfo::In*>(calls[0].in.get())->g_lui, -1);
  // The name is the one kept in the game tables, and the increment 1 comes with the answer.
  EXPECT_EQ(KnownGuild(), "Tide 1");
}

TEST_F(GuildRequestsTest, MembersFollowWhatTheGuildTellsThem) {
  struct Case {
    GuildMessageType type;
    std::int64_t player, guild;
    Lines heard;
  };
  // Messages about player 7 cause no reaction, nor does a refusal. An approval joins the guild's
  // channel. Being expelled from guild 5 leaves the channel and then goes back; a message naming
  // guild 6 goes back without leaving, as that is not the player's guild.
  const Case cases[] = {{GuildMessageType::Approval, uid, 5, {"join"}},
                        {GuildMessageType::Approval, 7, 5, {}},
                        {GuildMessageType::Expel, uid, 5, {"leave", "back"}},
                        {GuildMessageType::Expel, uid, 6, {"back"}},
                        {GuildMessageType::Expel, 7, 5, {}},
                        {GuildMessageType::Refusal, uid, 5, {}}};
  // Keeps the pointer and not a copy of the text, so it must be given text that outlives the
  // callback, such as a literal.
  const auto note = [&](const char* what) { return Callback<>(root, [this, what] { heard.push_back(what); }); };
  requests->JoinGuildChannel = note("join");
  requests->FinalizeGuildChannelSession = note("leave");
  HeardScreens screens{[this](const std::string& what) { heard.push_back(what); }};
  Global::SetScreens(&screens);
  // Keeps the notices about waiting out of the list, which would otherwise mix with the reactions
  // under test.
  screens.hearsWaiting = false;
  for (const Case& test : cases) {
    JoinGuild5();
    heard.clear();
    requests->OnRefreshGuildInfo(test.player, test.type, test.guild, "");
    Wait();
    EXPECT_EQ(heard, test.heard);
    const auto calls = server.TakeCalls();
    // Whatever the message says and whomever it concerns, the guild's data is asked for exactly
    // once.
    ASSERT_EQ(calls.size(), 1u);
    EXPECT_EQ(calls[0].operation, &GuildInfo::info);
  }
  result = Code::GUILD_MAX_USER_COUNT;
  requests->OnRefreshGuildInfo(uid, GuildMessageType::Auth, 5, "");
  Wait();
  // The last case above heard nothing, so the list holds just the message shown for this code.
  EXPECT_EQ(heard, Lines{"message"});
}
