#include "battle/ai/AIController.h"
#include "multiplayer/NetworkSceneManager.h"
#include "multiplayer/RoomSceneObject.h"
#include "network/NetworkManager.h"
#include "protocol/BattleRoom.h"
#include "protocol/Matches.h"
#include "protocol/PlayerState.h"
#include "rpc/encoding/Exceptions.h"
#include "screens/rooms/RoomSessions.h"
#include "server/StandInServer.h"
#include "tables/MonsterAssaultTable.h"
#include "tests/battle/BeachTest.h"

#include <atomic>

using namespace ChannelSlice;

namespace {

// It is a component and a receiver of room events at once, which is why Joined passes it to
// ConnectActionHandler twice.
struct Page final : Component, RoomEvents {
  std::vector<std::string> heard;
  void OnJoinComplete(std::int64_t, std::int64_t, const RoomMonsters&, const RoomPlayers&) override {
    heard.emplace_back("who is there");
  }
  void OnJoinCallback(const std::shared_ptr<GameSlice::DisplayGameTables>&) override {
    heard.emplace_back("who comes");
  }
  void OnStartLoadingCallback(int, const List<std::shared_ptr<GameSlice::MultiPlayerInfo>>&) override {
    heard.emplace_back("the start");
  }
  void OnReadyCallback(std::int64_t uid, bool isready) override {
    heard.push_back(fmt::format("{} is {}ready", uid, isready ? "" : "not "));
  }
};

// A battle whose room says what the test tells it to say. The hero is this client's, the crab the host's.
class RoomSceneTest : public BeachTest {
 protected:
  static constexpr int kOwn = 1, kOther = 2, kCrab = 51;

  RoomSceneTest() {
    Global::DataManager()->InitGameDataTables();
    Global::DataManager()->GameDataTable()->uid = kOwn;
    NetworkSceneManager::Players players;
    for (const int id : {kOwn, kOther}) {
      players[id] = std::make_shared<GameSlice::DisplayGameTables>();
      players[id]->uid = id;
      // The other player starts as host, so the monsters aren't this client's until a status says
      // so.
      players[id]->is_host = id == kOther;
    }
    scene().OnJoinCompleteForMultiPVE(7, players);
    Join(hero, kOwn, true);
    Join(crab, kCrab, false);
    Global::NetworkManager()->NetworkHostSetting("127.0.0.1", server.port());
    session = Global::NetworkManager()->GetNetworkGameSessionProxy<LowRaidSessionProxy>();
    session->JoinRoom(TBL::MonsterAssaultTable::MonsterDen::Find(1), 7,
                      fmt::format("0/battle -t:tcp -h 127.0.0.1 -p {}", server.port()));
    // Joining goes on in the background; the tests need the proxy from their first line on.
    RunUntil([this] { return static_cast<bool>(session->GameChannelRoomPrx()); });
  }

  static NetworkSceneManager& scene() { return *Global::NetworkSceneManager(); }
  static void Join(const Ref<Character>& character, int id, bool isOurs) {
    character->NetworkSceneObject = scene().AddNetworkSceneObject(character->Host());
    character->NetworkSceneObject->SetHasAuthority(isOurs);
    // Hero and crab belong to the battle, so taking them out of the network scene must not destroy
    // their objects.
    character->NetworkSceneObject->SetIsNeedToDestroyGameObjectOnRemove(false);
    scene().SetNetworkSceneObject(id, character->NetworkSceneObject);
  }
  // Who hears that the client has joined.
  Ref<Page> Joined() {
    RegisterComponent<Page>();
    const Ref<Page> page = Global::SceneObject()->Add<Page>();
    session->ConnectActionHandler({page.Get(), page.Get()});
    // The first line is "who is there". A test either clears it or counts it in.
    RunUntil([&] { return !page->heard.empty(); });
    return page;
  }
  // Until the client has taken all of it.
  template <class Op>
  void Hear(const typename Op::In& in) {
    server.Push<Op>(in);
    // A push has no answer to wait for, so a fixed number of frames has to do. They add up to only
    // 30 * 0.001 = 0.03 seconds of game time, and the battle hardly moves on meanwhile.
    for (int frame = 0; frame < 30; ++frame) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      world.RunFrame(0.001);
    }
  }

  // Shared with a handler that blocks while the test runs its frames on another thread, hence
  // atomic. Both are declared before the server and so outlive it.
  std::atomic<bool> mayAnswer = false, isAsked = false;
  StandInServer server;
  Ref<LowRaidSessionProxy> session;
};

}  // namespace

// The answer to joining replaces what the page knew before.
TEST_F(RoomSceneTest, WhoComesWhileOneJoinsIsSeen) {
  const Ref<Page> page = Joined();
  page->heard.clear();
  server.On<GameChannelRoom::RequestChannelJoinCompleted>([this](const auto&) {
    // The newcomer is announced before joining is answered. If the page heard it in that order,
    // the answer would wipe the newcomer out again, so "who is there" has to come first.
    server.Push<GameCallback::OnJoin>({7, kOther, std::make_shared<GameSlice::DisplayGameTables>()});
    return StandInServer::Success<GameChannelRoom::RequestChannelJoinCompleted>();
  });
  session->JoinAgain();
  RunUntil([&] { return page->heard.size() == 2; });
  EXPECT_EQ(page->heard, (std::vector<std::string>{"who is there", "who comes"}));
}

// The others have seen him as not ready meanwhile.
TEST_F(RoomSceneTest, WhoComesBackToAWaitingRoomAsksAnewWhoIsThere) {
  const Ref<Page> page = Joined();
  page->heard.clear();
  server.On<GameChannelRoom::RequestRoomState>([](const auto&) {
    auto out = StandInServer::Success<GameChannelRoom::RequestRoomState>();
    // In a waiting room the client asks again who is there after a cut, without a call from the
    // test.
    out.status = eChannelState::Waiting;
    return out;
  });
  server.Cut();
  RunUntil([&] { return !page->heard.empty(); });
  EXPECT_EQ(page->heard, std::vector<std::string>{"who is there"});
}

// It tells again what it doesn't know to have arrived.
TEST_F(RoomSceneTest, ARoomMayTellOfABattleTwice) {
  Global::GameManager()->Setting()->isNetworkServerVersion = true;
  const Ref<Page> page = Joined();
  IngameManager& battle = *Level::IngameManager();
  battle.SetIsInBattle(false);
  // The second telling is swallowed: the page hears of one start.
  for (int i = 0; i < 2; ++i) Hear<GameCallback::OnStartLoading>({7, kOwn, {}});
  // Each telling of the end reports player 1 as not ready, which may happen twice without harm. A
  // start that comes afterwards counts as a new one.
  for (int i = 0; i < 2; ++i) Hear<GameCallback::OnGameEnd>({{}, GameSlice::eGameResult::GameResult_Lose});
  Hear<GameCallback::OnStartLoading>({7, kOwn, {}});  // the next one
  // Whoever couldn't follow the others is on the page meanwhile.
  EXPECT_EQ(page->heard,
            (std::vector<std::string>{"who is there", "the start", "1 is not ready", "1 is not ready", "the start"}));
  // The end that was told before must not finish the battle that begins now.
  battle.SetIsInBattle(true);
  Run(0.1);
  EXPECT_TRUE(battle.IsInBattle());
}

TEST_F(RoomSceneTest, NothingIsDecidedWithoutTheRoom) {
  Joined();
  IngameManager& battle = *Level::IngameManager();
  // From here on no registration succeeds, so after the cut the session stays without its room.
  // The return type is written out because a body that only throws would be taken as void.
  server.On<GameChannelRoom::RegistNotify>([](const auto&) -> Nothing { throw Rpc::UnknownException("not yet"); });
  battle.SetIsInBattle(false);
  server.Cut();
  RunUntil([this] { return !session->GameChannelRoomPrx(); });
  // The client now has all it needs to play the crab, authority and a running AI, except a room to
  // tell. Within a tenth of a second the AI is switched off again.
  crab->NetworkSceneObject->SetHasAuthority(true);
  battle.SetIsInBattle(true);  // it begins meanwhile
  battle.SetActiveCharacterAIs(true);
  EXPECT_TRUE(crab->AiController->IsEnabled());
  Run(0.1);
  EXPECT_FALSE(crab->AiController->IsEnabled());
}

TEST_F(RoomSceneTest, RelaysAboutNobodyChangeNothing) {
  const int health = crab->Battle->HealthPoint();
  // Nobody in the scene has the number 9. It comes as target, as sender and in lists, once next to
  // the crab, which is known.
  Hear<GameCallback::CD>({9, kOwn, 10, 0, 1, 0, 0, 0, false, false});
  Hear<GameCallback::CDH>({9});
  Hear<GameCallback::TF3>({9, 1, 2, 3, 0});
  Hear<GameCallback::AB2>({0, 9, {kCrab, 9}, {9}});
  Hear<GameCallback::RA>({9, 9, 1, 1, 1, 1, 1, 1, 1});
  Hear<GameCallback::B>({9, List<std::uint8_t>{1}});
  EXPECT_EQ(crab->Battle->HealthPoint(), health);
  // Whose blow it was may be unknown; that it hit isn't.
  Hear<GameCallback::CD>({kCrab, 9, 10, 0, health - 10, 0, 0, 0, false, false});
  // Here the target is known and only the attacker isn't, so the crab loses its 10 points.
  EXPECT_EQ(crab->Battle->HealthPoint(), health - 10);
}

TEST_F(RoomSceneTest, WhoeverIsHostPlaysTheMonsters) {
  // Pushes a status that names the host, then tells whether the crab is this client's and its AI
  // runs. The hero must remain this client's whoever is host.
  const auto isHost = [this](int host) {
    Hear<GameCallback::OnGamePlayersStatus>({7, host, {kOwn, kOther}, {}});
    EXPECT_TRUE(hero->HasAuthority());
    return crab->HasAuthority() && crab->AiController->IsEnabled();
  };
  EXPECT_FALSE(isHost(kOther));
  EXPECT_TRUE(isHost(kOwn));
  EXPECT_TRUE(isHost(kOwn));  // told again
  // The role can be taken away again, and the crab's control goes with it.
  EXPECT_FALSE(isHost(kOther));
  // What the host says of it counts, and what is said of one's own character doesn't.
  const Vector3 place = hero->Host()->Position();
  // A hero that followed this push would end up far from its place. It may still move a little by
  // itself, so the check allows a distance below 1.
  Hear<GameCallback::TF3>({kOwn, 90, 0, 90, 0});
  EXPECT_LT(Length(hero->Host()->Position() - place), 1);
}

TEST_F(RoomSceneTest, AnAnswerAfterTheEndReachesNobody) {
  server.On<GameChannelRoom::Ready>([this](const auto&) {
    // The handler holds its answer back until mayAnswer is set. This fixes the order: the request
    // has arrived, the session ends, and only then does the answer leave.
    isAsked = true;
    while (!mayAnswer) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    return StandInServer::Success<GameChannelRoom::Ready>();
  });
  session->Ready(kOwn, true);
  RunUntil([this] { return isAsked.load(); });
  session->EndSession();
  mayAnswer = true;
  // Gives the late answer time to arrive, when there is no session left to take it.
  Run(1);
  // Ending the session empties the test's own reference as well as the manager's.
  EXPECT_FALSE(session);
  EXPECT_FALSE(Global::NetworkManager()->NetworkGameSessionProxy());
}
