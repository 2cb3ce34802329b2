/*
 * Checks what the party raid requests send and tell, and that leaving a party also takes down its
 * room, whatever the server answers. Some rows fail in the client without a call, such as an end
 * without an open game. The second test puts a Room into the network manager, asks to leave and
 * looks whether the manager still has one, first with a server and then with none.
 */
#include "protocol/Matches.h"
#include "protocol/Rewards.h"
#include "protocol/Stages.h"
#include "tests/core/HeardScreens.h"
#include "tests/network/RequestTable.h"

using Code = GameSlice::eErrorCode;

namespace {

class PartyRaidRequestsTest : public RequestTableTest {};

// Closing destroys the host object, after which the manager has no session proxy to give; the test
// looks for that.
class Room : public NetworkGameSessionProxy {
 public:
  void InitSessionProxy() override {}
  void ConnectNetworkManager() override {}
  void CloseSession() override { Destroy(Host()); }
  void EndSession() override { CloseSession(); }
};

}  // namespace

TEST_F(PartyRaidRequestsTest, EachAsksForWhatItIsNamedAfter) {
  Check({
      {[](auto& network, auto hear) { network.RequestMonsterAssaultDenCreateParty(7, hear, hear); },
       "MonsterAssaultDenCreateParty 7", R"(true, 1, "2")", R"(false, 1, "2")"},
      {[](auto& network, auto hear) { network.RequestMonsterAssaultDenQuickJoinPart(7, hear, hear); },
       "MonsterAssaultDenQuickJoinParty 7", R"(true, 1, "2")", R"(false, 1, "2")"},
      {[](auto& network, auto hear) { network.RequestMonsterAssaultDenInviteJoinParty(7, 8, hear, hear); },
       "MonsterAssaultDenInviteJoinParty 7 8", R"(true, "1")", R"(false, "1")"},
      {[](auto& network, auto hear) { network.RequestMonsterAssaultDenPartyBanAsync(8, hear, hear); },
       "MonsterAssaultDenPartyBan 8", "true, 8", "false, 8"},
      {[](auto& network, auto hear) { network.RequestMonsterAssaultDenSearch("Mina", hear, hear); },
       R"(MonsterAssaultDenSearch "Mina")", "true, [exist]", "false, [exist]"},
      {[](auto& network, auto hear) { network.RequestMonsterAssaultDenEntryReset(hear, hear); },
       "MonsterAssaultDenEntryReset", "true", "false"},
      {[](auto& network, auto hear) { network.RequestMonsterAssaultDenStartLoding(7, hear, hear); },
       "MonsterAssaultDenStartLoding 7", "true, exist", "false, none"},
      {[](auto& network, auto hear) {
         OpenGame(&GameTables::m_t_monster_den, "game");
         network.RequestMonsterAssaultDenEnd(hear, hear);
       },
       R"(MonsterAssaultDenEnd "game")", "true, GameResult_Win, [exist], exist",
       "false, GameResult_Win, [exist], exist"},
      {[](auto& network, auto hear) {
         // Without a game there is no id to send. Both results expect the same text and no call,
         // since the server is never asked.
         Global::DataManager()->GameDataTable()->m_t_monster_den = nullptr;
         network.RequestMonsterAssaultDenEnd(hear, hear);
       },
       "", "FAILURE, no failure", "FAILURE, no failure"},
      {[](auto& network, auto hear) { network.RequestMonsterAssaultDenRevival(true, hear, hear); },
       "MonsterAssaultDenRevival true", "true", "false"},
      {[](auto& network, auto hear) { network.RequestMonsterAssaultDenSetPreset(1, 2, hear, hear); }, "",
       "FAILURE, no failure", "FAILURE, no failure"},
  });
}

TEST_F(PartyRaidRequestsTest, WhoLeavesAPartyLeavesItsRoom) {
  RegisterComponent<Room>();
  Global::DataManager()->InitGameDataTables();
  HeardScreens screens{[this](const std::string& what) { heard.push_back(what); }};
  Global::SetScreens(&screens);
  // Asking for the proxy makes a new room, as the call before has closed the last one. True means
  // that leaving has closed this one too.
  const auto leave = [this](Code code) {
    result = code;
    network->GetNetworkGameSessionProxy<Room>();
    requests->RequestMonsterAssaultDenPartyLeave();
    Wait();
    return !network->NetworkGameSessionProxy();
  };
  for (const Code code : {Code::SUCCESS, Code::FAILURE, Code::GAME_GOLD_SHORTAGE}) EXPECT_TRUE(leave(code));
  requests->RequestMonsterAssaultDenPartyLeave();  // there is no room
  Wait();
  network->GetNetworkGameSessionProxy<Room>();
  // This must close the room by itself, with no request to leave.
  network->OnConnectionClosedLogin();
  EXPECT_FALSE(network->NetworkGameSessionProxy());
  // Neither the waiting overlay nor a message has come up until here, not even for the failed
  // results.
  EXPECT_EQ(heard, Lines{});

  // The open connection must go first, or the next request could still reach the server.
  network->GameSessionClose();
  network->NetworkHostSetting("127.0.0.1", 1);  // nobody listens
  network->Setting()->RepeatTimeout = 10;
  EXPECT_TRUE(leave(Code::SUCCESS));
  // The list was never cleared, so this is the one thing heard in the whole test: a leave shows a
  // message when it can't reach the server.
  EXPECT_EQ(heard, Lines{"message"});
}
