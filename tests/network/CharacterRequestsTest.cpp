/*
 * Checks the calls that create, look up, log in and log out a character. A table covers what they
 * send and what is heard for it, and the other tests cover what depends on order: a login after a
 * failed logout, a login whose answer is lost, and the stages reported to the platform. The login
 * tests fill the game tables first, and Wait lets a request finish before its effects are read.
 */
#include "protocol/Battles.h"
#include "protocol/Characters.h"
#include "protocol/Profiles.h"
#include "rpc/encoding/Exceptions.h"
#include "tests/network/RequestTable.h"

using CharacterRequestsTest = RequestTableTest;
using namespace GameSlice::GameServer;

// A row may end with a list of result codes and the line heard for each: AID_EMPTY still counts as
// success for the server info, while a gold shortage reaches the failure callback with its code.
// The type of the id picks the overload of RequestCharacterInfo: the 64-bit one hears the id and
// the character as well, the plain int one hears just the outcome.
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

TEST_F(CharacterRequestsTest, ARefusedCreationLeavesTheCharactersListed) {
  Global::DataManager()->DisplayGameServerInfos = {std::make_shared<GameSlice::DisplayGameServerInfo>()};
  // The answer fails and brings no characters, so the one listed above must stay.
  result = GameSlice::eErrorCode::FAILURE;
  requests->RequestCreateCharacter(3, "Mina", {}, nullptr, {}, {});
  Wait();
  EXPECT_EQ(Global::DataManager()->DisplayGameServerInfos.size(), 1u);
}

TEST_F(CharacterRequestsTest, AFailedLogoutDoesNotKeepTheNextCharacterOut) {
  Global::DataManager()->InitGameDataTables();
  const Hear hear(root, heard);
  requests->RequestLoginCharacter(hear, hear);
  Wait();
  // Asked while the first login still holds, this one hears false and -1.
  requests->RequestLoginCharacter(hear, hear);
  result = GameSlice::eErrorCode::FAILURE;
  requests->RequestLogoutCharacter("command", hear, hear);
  Wait();
  result = GameSlice::eErrorCode::SUCCESS;
  requests->RequestLoginCharacter(hear, hear);
  Wait();
  // The last "true, 2" is the point: the logout before it failed, and the login still goes
  // through.
  EXPECT_EQ(heard, (Lines{"true, 2", "false, -1", "\"command\", false", "true, 2"}));
}

// A refusal tells the player that his data has changed.
TEST_F(CharacterRequestsTest, ALostLoginIsNoRefusal) {
  Global::DataManager()->InitGameDataTables();
  // Throwing instead of answering leaves the client without any result code. It then hears a
  // general failure, not the "false, -1" of a refused login.
  server.On<LoginCharacter>([](const auto&) -> LoginCharacter::Out { throw Rpc::UnknownException(); });
  requests->RequestLoginCharacter(Hear(root, heard), Hear(root, heard));
  Wait();
  EXPECT_EQ(heard, Lines{"FAILURE, no failure"});
}

TEST_F(CharacterRequestsTest, ThePlatformHearsOfACharactersComingAndGoing) {
  world.thisDevice.platform = Platform::Android;
  // The capture copies the old handler before it is replaced, so every native call still reaches
  // it. Stages go into the same list as the callbacks' lines, which lets the test check their
  // order against each other.
  world.native.call = [this, sdk = world.native.call](const NativeCall& call) {
    const auto text = [&call](std::size_t i) { return std::get<std::string>(call.arguments.at(i)); };
    if (call.method == "setPropStr" && text(0) == "USERINFO_STAGE") heard.push_back(text(1));
    return sdk(call);
  };
  server.On<CreateCharacter>([](const auto& in) {
    auto out = StandInServer::Success<CreateCharacter>();
    const auto created = std::make_shared<GameSlice::DisplayGameServerInfo>();
    created->nick_name = in.nick_name;
    created->m_t_character = std::make_shared<Database::game::t_character>();
    // The absent entry comes first, so code that looks at the list must step over it to find the
    // new character.
    out.server_info_list = {nullptr, created};
    return out;
  });
  const Hear hear(root, heard);
  requests->RequestCreateCharacter(3, "Mina", {}, nullptr, hear, hear);
  Wait();
  Global::DataManager()->InitGameDataTables();
  Global::DataManager()->GameDataTable()->uid = 7;
  Global::DataManager()->GameDataTable()->m_t_character->character_id = 3;
  server.On<LoginCharacter>([](const auto&) { return StandInServer::Success<LoginCharacter>(); });
  requests->RequestLoginCharacter(hear, hear);
  Wait();
  Global::DataManager()->ReleaseGameDataTables();  // as the login page does
  requests->RequestLogoutCharacter("command", hear, hear);
  Wait();
  // The tables are gone by now, so the uid 7 must have been kept from the time of the login.
  EXPECT_EQ(server.TakeCalls().back().As<LogoutCharacter>()->uid, 7);
  // On creation the platform is told before the callback runs; on login and logout the callback
  // comes first.
  EXPECT_EQ(heard, (Lines{"USERINFO_STAGE_CREATE_ROLE", "true", "true, 0", "USERINFO_STAGE_ENTER_SERVER",
                          "\"command\", true", "USERINFO_STAGE_LEAVE_SERVER"}));
}
