/*
 * Plays raids and duels through the server and compares what each guest is told with the exact
 * lines expected. A guest asks the game server for a room address and enters it, and from then on
 * the pushes the fixture binds become lines in the guest's heard list. Hears takes those lines
 * away as it compares them, so the expectations of a test form one running story and their order
 * matters. BeginRaid brings two guests into a running raid, where several tests start.
 */
#include "protocol/Arena.h"
#include "protocol/BattleRoom.h"
#include "protocol/Matches.h"
#include "protocol/Player.h"
#include "protocol/Rewards.h"
#include "protocol/Stages.h"
#include "rpc/encoding/Exceptions.h"
#include "server/ComeFar.h"
#include "tests/multiplayer/Guests.h"

using namespace ChannelSlice;
using namespace GameSlice::GameServer;
using Code = GameSlice::eErrorCode;
using GameSlice::eGameResult;
using Lines = std::vector<std::string>;

namespace {

constexpr int kDen = 1, kBoss = 54;  // the last of its monsters

// The requires checks are settled at compile time, so one template serves pushes of different
// shapes, and a field the push doesn't have adds nothing. A status with host 2 and one user away
// becomes "OnGamePlayersStatus host 2 away 1".
template <class Op>
std::string Text(const typename Op::In& in) {
  std::string text(Op::info.name);
  if constexpr (requires { in.network_scene_id; }) text += fmt::format(" {}", in.network_scene_id);
  if constexpr (requires { in.networkSceneId; }) text += fmt::format(" {}", in.networkSceneId);
  if constexpr (requires { in.host_network_scene_id; }) text += fmt::format(" host {}", in.host_network_scene_id);
  if constexpr (requires { in.disconnected_users; }) text += fmt::format(" away {}", in.disconnected_users.size());
  // The result is written as its number: the line "OnGameEnd 1" goes with GameResult_Win in the
  // answer to MonsterAssaultDenEnd.
  if constexpr (requires { in.game_result; }) text += fmt::format(" {}", static_cast<int>(in.game_result));
  return text;
}

class BattleRoomsTest : public GuestsTest {
 protected:
  explicit BattleRoomsTest(bool hasRivals = false) : GuestsTest({.prepare = ComeFar, .hasRivals = hasRivals}) {}

  // Hides the base method of the same name, hence the qualified call. The handlers hold a
  // reference to the guest, so a Guest must stay in its place while its room is open.
  bool Enter(Guest& guest, const std::string& address) {
    using namespace GameCallback;
    return GuestsTest::Enter(guest, kBattleRoom, address, [&guest](Servant& pushes) {
      // The operations come as empty values only so that their types can be deduced; the fold then
      // binds one handler for each type.
      const auto hear = [&]<class... Op>(const Op&...) {
        (pushes.On<Op>([&guest](const auto& in) { guest.heard.push_back(Text<Op>(in)); }), ...);
      };
      // A push outside this list leaves no line. TF3 is not in it, so relaying it never changes
      // what Hears compares.
      hear(OnJoin(), OnLeave(), OnRoomExit(), OnReady(), OnChangeOwner(), OnStartLoading(), OnStartGame(),
           OnGamePlayersStatus(), OnPlayerInfo(), OnGameEnd(), CD(), CDH(), MH(), B());
    });
  }
  template <class Op>
  Code Tell(const Guest& guest, typename Op::In in = {}) {
    return Call<Op>(guest.room->Room(), std::move(in)).ret;
  }
  // Waits for the call as Tell does, so two relays in a row are sent one after the other.
  template <class Op>
  void Relay(const Guest& guest, typename Op::In in) {
    Call<Op>(guest.room->Room(), std::move(in));
  }
  // What they hear from now on.
  bool Hears(Guest& guest, const Lines& lines) {
    // Waits for the number of lines, not for their content: a wrong line fails at once, while a
    // missing one uses up the whole wait. The list is emptied even after a mismatch, so the next
    // expectation starts afresh.
    const bool isComplete = Await([&] { return guest.heard.size() >= lines.size(); });
    EXPECT_EQ(std::exchange(guest.heard, {}), lines);
    return isComplete;
  }
  // The room knows then all that he has heard, and won't tell it again when he comes back.
  void Confirm(const Guest& guest) {
    // A call may overtake his answers to the pushes before it, but no two calls do.
    for (int i = 0; i < 2; ++i) EXPECT_EQ(Tell<GameChannelRoom::RequestRoomState>(guest), Code::SUCCESS);
  }
  void Forget(std::initializer_list<Guest*> guests) {
    // The counter exceeds 30 on the 31st check, so 30 frames run first and pushes on their way
    // have time to arrive before the lists are cleared. Without guests this is just a pause.
    Await([frames = 0]() mutable { return ++frames > 30; });
    for (Guest* guest : guests) guest->heard.clear();
  }

  // Both in the room of a raid that has begun.
  void BeginRaid(Guest& owner, Guest& guest) {
    // The tests rely on the numbers given here: the owner becomes 1 in the room and the guest 2.
    const auto room = Ask<MonsterAssaultDenCreateParty>(owner, {{}, kDen});
    way_ = room.out_room_proxy;
    ASSERT_TRUE(Enter(owner, way_));
    EXPECT_EQ(Tell<GameChannelRoom::RequestChannelJoinCompleted>(owner), Code::SUCCESS);
    // Quick join finds the room only after its owner has opened it, so the first try brings an
    // empty address and the second one a way in.
    EXPECT_EQ(Ask<MonsterAssaultDenQuickJoinParty>(guest, {{}, kDen}).out_room_proxy, "");
    EXPECT_EQ(Tell<GameChannelRoom::RaidRoomOpenFlagChange>(owner), Code::SUCCESS);
    guestWay_ = Ask<MonsterAssaultDenQuickJoinParty>(guest, {{}, kDen}).out_room_proxy;
    ASSERT_TRUE(Enter(guest, guestWay_));
    EXPECT_EQ(Tell<GameChannelRoom::RequestChannelJoinCompleted>(guest), Code::SUCCESS);
    EXPECT_EQ(Tell<GameChannelRoom::RequestGameStart>(owner), Code::FAILURE);  // one isn't ready
    EXPECT_EQ(Tell<GameChannelRoom::Ready>(guest, {true}), Code::SUCCESS);
    // Being ready isn't enough to start; that is left to the owner.
    EXPECT_EQ(Tell<GameChannelRoom::RequestGameStart>(guest), Code::FAILURE);
    EXPECT_EQ(Tell<GameChannelRoom::RequestGameStart>(owner), Code::SUCCESS);
    // The room is for kDen, so loading another den is refused even though the raid has started.
    EXPECT_EQ(Ask<MonsterAssaultDenStartLoding>(owner, {{}, kDen + 1}).ret, Code::NO_ENTER_GAME_ROOM);
    for (const Guest* each : {&owner, &guest}) {
      const auto start = [&] { return Ask<MonsterAssaultDenStartLoding>(*each, {{}, kDen}).out_game_tables; };
      // MonsterAssaultDenEnd wants this id back, and each player has their own. The next line
      // sends the same request a second time, and the count is still 1, not 2.
      games_[each->uid] = start()->m_t_monster_den->game_aoid;
      EXPECT_EQ(start()->m_t_count_check_List[0]->count, 1);  // who hasn't heard the answer asks again
      EXPECT_EQ(Tell<GameChannelRoom::LoadingProgressCompleted>(*each, {1}), Code::SUCCESS);
    }
    // The owner hears the guest join, while the guest hears nothing of joining. OnReady goes to
    // both, including the one who sent it.
    EXPECT_TRUE(Hears(
        owner, {"OnJoin", "OnReady", "OnStartLoading host 1", "OnStartGame", "OnGamePlayersStatus host 1 away 0"}));
    EXPECT_TRUE(Hears(guest, {"OnReady", "OnStartLoading host 1", "OnStartGame", "OnGamePlayersStatus host 1 away 0"}));
  }

  // An address outlives the connection made with it: the tests bring the owner back by way_ after
  // a cut.
  std::string way_, guestWay_;
  std::map<std::int64_t, std::string> games_;
};

// With rivals turned on, the server itself provides opponents for duels and companions for raids.
class BattlesWithRivalsTest : public BattleRoomsTest {
 protected:
  BattlesWithRivalsTest() : BattleRoomsTest(true) {}
};

}  // namespace

TEST_F(BattleRoomsTest, ARaidIsWonTogether) {
  Guest mina = SignIn("Mina"), jo = SignIn("Jo");
  BeginRaid(mina, jo);
  // The second number says who strikes: 2 is Jo and 21 his companion. Both blows count for him, 70
  // + 20 = 90, which is the attack_damage checked below.
  Relay<GameChannelRoom::CD>(jo, {kBoss, 2, 70, 0, 30, 0, 0, 0, false, false});
  Relay<GameChannelRoom::CD>(jo, {kBoss, 21, 20, 0, 10, 0, 0, 0, false, false});  // his companion
  Relay<GameChannelRoom::CDH>(jo, {kBoss - 1});
  EXPECT_TRUE(Hears(mina, {"CD 54", "CD 54", "CDH 53"}));
  // Either player may report a death. That of 53 was only passed on, but that of kBoss ends the
  // raid for both. Mina doesn't get her own report back, so her next line is the end.
  Relay<GameChannelRoom::CDH>(mina, {kBoss});
  EXPECT_TRUE(Hears(jo, {"CDH 54", "OnGameEnd 1"}));
  EXPECT_TRUE(Hears(mina, {"OnGameEnd 1"}));
  for (const Guest* guest : {&mina, &jo}) {
    // A refused id doesn't use up the result: the next request, with the right one, still gets it.
    EXPECT_EQ(Ask<MonsterAssaultDenEnd>(*guest, {{}, "another one", {}}).ret, Code::GAME_MONSTER_ASSAULT_DEN_NO_AUTH);
    const auto end = Ask<MonsterAssaultDenEnd>(*guest, {{}, games_[guest->uid], {}});
    EXPECT_EQ(end.out_game_result, eGameResult::GameResult_Win);
    EXPECT_EQ(end.out_game_tables->m_t_player->friendship_point, 20);
    ASSERT_EQ(end.out_battle_result_list.size(), 2);
    EXPECT_EQ(end.out_battle_result_list[1]->attack_damage, 90);
    EXPECT_EQ(end.out_reward_item != nullptr, guest == &jo);  // he did most
    // The result is handed out once. Asking for it again, or trying to load the finished raid, is
    // refused, and the count of entries stays at 1.
    EXPECT_EQ(Ask<MonsterAssaultDenEnd>(*guest, {{}, games_[guest->uid], {}}).ret, Code::GAME_ROOM_NO_END);
    const auto late = Ask<MonsterAssaultDenStartLoding>(*guest, {{}, kDen});
    EXPECT_EQ(late.ret, Code::NO_ENTER_GAME_ROOM);
    EXPECT_EQ(late.out_game_tables->m_t_count_check_List[0]->count, 1);
  }
}

TEST_F(BattleRoomsTest, ABattleGoesOnWhileSomebodyIsAway) {
  Guest mina = SignIn("Mina"), jo = SignIn("Jo");
  BeginRaid(mina, jo);
  // The list Mina gets on her return must begin with the status line. Anything from BeginRaid that
  // the room didn't know to have arrived would be told again and spoil it.
  Confirm(mina);
  // With 0 as the last argument Mina can enter again at once; with the 1000 used in
  // WhoStaysAwayHasLeft she can't.
  accounts.CutOff(server, "Mina", 0);
  EXPECT_TRUE(Hears(jo, {"OnGamePlayersStatus host 2 away 1"}));
  Relay<GameChannelRoom::MH>(jo, {51, 500});
  Relay<GameChannelRoom::TF3>(jo, {51, 1, 0, 1, 0});
  Relay<GameChannelRoom::CD>(jo, {51, 2, 70, 0, 30, 0, 0, 0, false, false});
  Forget({&jo});
  // Who comes back hears what has changed, and doesn't decide about the monsters any more.
  ASSERT_TRUE(Enter(mina, way_));
  // She isn't told of the blow as a CD, only of MH and the player's info. The host stays 2, so the
  // role doesn't return to her with the connection.
  EXPECT_TRUE(Hears(mina, {"OnGamePlayersStatus host 2 away 0", "MH 51", "OnPlayerInfo host 2"}));
  EXPECT_TRUE(Hears(jo, {"OnGamePlayersStatus host 2 away 0"}));

  // The result reaches him too, late or not.
  accounts.CutOff(server, "Mina", 0);
  EXPECT_TRUE(Hears(jo, {"OnGamePlayersStatus host 2 away 1"}));
  // The raid ends while Mina is away, and the room keeps the end for her.
  Relay<GameChannelRoom::CDH>(jo, {kBoss});
  EXPECT_TRUE(Hears(jo, {"OnGameEnd 1"}));
  ASSERT_TRUE(Enter(mina, way_));
  EXPECT_TRUE(Hears(mina, {"OnGameEnd 1"}));
}

TEST_F(BattleRoomsTest, WhoStaysAwayHasLeft) {
  Guest mina = SignIn("Mina"), jo = SignIn("Jo");
  BeginRaid(mina, jo);
  accounts.CutOff(server, "Mina", 1000);
  EXPECT_TRUE(Hears(jo, {"OnGamePlayersStatus host 2 away 1"}));
  EXPECT_FALSE(Enter(mina, way_));
  // After ninety seconds on the server's clock the room gives Mina up: first her exit, then the
  // new owner, then the status.
  PassTime(90);
  EXPECT_TRUE(Hears(jo, {"OnRoomExit 1", "OnChangeOwner", "OnGamePlayersStatus host 2 away 1"}));
  // Nobody is left who could win.
  for (const int id : {1, 2}) Relay<GameChannelRoom::CDH>(jo, {id});
  // Whatever the two deaths have brought is thrown away, so the one line expected after thirty
  // more seconds is the end, with 0 where a win has 1.
  Forget({&jo});
  PassTime(30);
  EXPECT_TRUE(Hears(jo, {"OnGameEnd 0"}));
}

TEST_F(BattleRoomsTest, WhoCancelsADuelLeavesNobodyWaiting) {
  Guest mina = SignIn("Mina"), jo = SignIn("Jo");
  BeginRaid(mina, jo);
  // The raid is left before the duel is asked for, and an unclaimed result doesn't stand in the
  // way.
  for (const Guest* guest : {&mina, &jo}) Ask<MonsterAssaultDenPartyLeave>(*guest, {});  // its result stays untold
  Ask<ArenaDualMatchGameStart>(mina, {});
  // Mina asked first and waits, so Jo's request finds her at once.
  const auto found = Ask<ArenaDualMatchGameStart>(jo, {}).out_info;
  ASSERT_TRUE(found);
  ASSERT_TRUE(Enter(jo, found->room_proxy));
  Ask<ArenaDualMatchGameCancel>(mina, {});  // before she hears of him
  // Jo's connection is open, yet joining fails, because Mina's cancelling has ended the duel for
  // him too.
  EXPECT_EQ(Tell<GameChannelRoom::RequestChannelJoinCompleted>(jo), Code::NO_ENTER_GAME_ROOM);
  // No out_info means that he waits for a new opponent and isn't sent back to the cancelled duel.
  const auto again = Ask<ArenaDualMatchGameStart>(jo, {});
  EXPECT_FALSE(again.out_info);
  EXPECT_EQ(again.out_game_tables->m_t_count_check_List[0]->count, 0);  // his entry is his again
}

TEST_F(BattleRoomsTest, ADuelBeginsWithBothAndEndsWithOne) {
  Guest mina = SignIn("Mina"), jo = SignIn("Jo");
  EXPECT_FALSE(Ask<ArenaDualMatchGameStart>(SignIn("Away"), {}).out_info);
  // Twenty seconds of silence take Away out of the queue; otherwise Mina's request would find him
  // instead of leaving her to wait for Jo.
  PassTime(20);  // and he never asks again
  EXPECT_FALSE(Ask<ArenaDualMatchGameStart>(mina, {}).out_info);
  const auto own = Ask<ArenaDualMatchGameStart>(jo, {});
  // Jo's own request completes the pair and brings him the match, while Mina, who was waiting,
  // learns of it by asking for an update.
  const auto other = Ask<ArenaDualMatchMatchupdate>(mina, {});
  ASSERT_TRUE(own.out_info && other.out_info);
  EXPECT_EQ(other.out_info->table->uid, jo.uid);
  EXPECT_NE(own.out_info->room_proxy, other.out_info->room_proxy);
  ASSERT_TRUE(Enter(mina, other.out_info->room_proxy));
  // Mina is still alone in the room, so joining fails. Once Jo has entered, the same request
  // succeeds for both.
  EXPECT_EQ(Tell<GameChannelRoom::RequestChannelJoinCompleted>(mina), Code::FAILURE);
  ASSERT_TRUE(Enter(jo, own.out_info->room_proxy));
  for (const Guest* guest : {&mina, &jo}) {
    EXPECT_EQ(Tell<GameChannelRoom::RequestChannelJoinCompleted>(*guest), Code::SUCCESS);
  }
  EXPECT_TRUE(Hears(mina, {"OnStartLoading host 1"}));
  EXPECT_EQ(Tell<GameChannelRoom::LoadingProgressCompleted>(mina, {1}), Code::SUCCESS);
  // The number changes its meaning on the way: Mina names the receiver, 1, and Jo hears the
  // sender, 2.
  Relay<GameChannelRoom::NB>(mina, {1, List<std::uint8_t>{1}});  // for Jo alone, who has the first place
  EXPECT_TRUE(Hears(jo, {"OnStartLoading host 1", "B 2"}));
  // Jo gives up before he has loaded. Mina still hears the start, directly followed by the end, so
  // her client sees a complete duel.
  EXPECT_EQ(Tell<GameChannelRoom::RequestGiveup>(jo), Code::SUCCESS);
  EXPECT_TRUE(Hears(
      mina, {"OnRoomExit 1", "OnChangeOwner", "OnGamePlayersStatus host 2 away 1", "OnStartGame", "OnGameEnd 1"}));
  EXPECT_EQ(Tell<GameChannelRoom::LoadingProgressCompleted>(mina, {1}), Code::SUCCESS);  // whoever has loaded only now
  const auto end = Ask<ArenaDualMatchGameEnd>(mina, {{}, other.out_game_tables->m_t_arena_dual_match->game_aoid});
  EXPECT_EQ(end.out_result, eGameResult::GameResult_Win);
  EXPECT_TRUE(end.out_giveup && end.out_score > 0 && end.out_reward_point > 0);
  const auto lost = Ask<ArenaDualMatchGameEnd>(jo, {{}, own.out_game_tables->m_t_arena_dual_match->game_aoid});
  // Jo's answer shows his gold after the defeat, so the winner must come out ahead of him.
  EXPECT_GT(end.out_game_tables->m_t_player->gold, lost.out_game_tables->m_t_player->gold) << "both had the same";
}

TEST_F(BattlesWithRivalsTest, NobodyHasToWaitForOthers) {
  Guest mina = SignIn("Mina");
  EXPECT_FALSE(Ask<ArenaDualMatchGameStart>(mina, {}).out_info);
  // Five seconds of waiting are enough for the server to offer a rival, and the next update brings
  // it.
  PassTime(5);
  const auto duel = Ask<ArenaDualMatchMatchupdate>(mina, {});
  ASSERT_TRUE(duel.out_info && duel.out_info->table);
  EXPECT_TRUE(duel.out_info->table->is_bot);
  ASSERT_TRUE(Enter(mina, duel.out_info->room_proxy));
  EXPECT_EQ(Tell<GameChannelRoom::RequestChannelJoinCompleted>(mina), Code::SUCCESS);
  // The rival needs no call of its own: the duel starts as soon as Mina has loaded.
  EXPECT_EQ(Tell<GameChannelRoom::LoadingProgressCompleted>(mina, {1}), Code::SUCCESS);
  // Mina is number 1 here, so she reports her own death and the duel ends with 0.
  Relay<GameChannelRoom::CDH>(mina, {1});
  EXPECT_TRUE(
      Hears(mina, {"OnStartLoading host 1", "OnStartGame", "OnGamePlayersStatus host 1 away 0", "OnGameEnd 0"}));

  ASSERT_TRUE(Enter(mina, Ask<MonsterAssaultDenCreateParty>(mina, {{}, kDen}).out_room_proxy));
  EXPECT_EQ(Tell<GameChannelRoom::RequestChannelJoinCompleted>(mina), Code::SUCCESS);
  EXPECT_EQ(Tell<GameChannelRoom::RaidRoomOpenFlagChange>(mina), Code::SUCCESS);
  // Thirty seconds pass in steps of five, with frames between them for the pushes. Exactly three
  // rivals join in that time, which makes four with Mina.
  for (int i = 0; i < 6; ++i) {
    PassTime(5);
    Forget({});
  }
  EXPECT_TRUE(Hears(mina, {"OnJoin", "OnJoin", "OnJoin"}));
  // One goes for a human.
  const Guest jo = SignIn("Jo");
  EXPECT_NE(Ask<MonsterAssaultDenQuickJoinParty>(jo, {{}, kDen}).out_room_proxy, "");
  EXPECT_TRUE(Hears(mina, {"OnRoomExit 2"}));
  // Mina can start although nobody has called Ready. Jo has only been given an address and doesn't
  // hold the raid up.
  EXPECT_EQ(Tell<GameChannelRoom::RequestGameStart>(mina), Code::SUCCESS);

  // Who finds no room has one of his own soon, and the next one finds that.
  Guest sky = SignIn("Sky");
  EXPECT_EQ(Ask<MonsterAssaultDenQuickJoinParty>(sky, {{}, kDen}).out_room_proxy, "");
  PassTime(5);
  // The request that brought nothing five seconds ago now brings a room, and after Sky has joined,
  // Al gets an address at once.
  ASSERT_TRUE(Enter(sky, Ask<MonsterAssaultDenQuickJoinParty>(sky, {{}, kDen}).out_room_proxy));
  EXPECT_EQ(Tell<GameChannelRoom::RequestChannelJoinCompleted>(sky), Code::SUCCESS);
  EXPECT_NE(Ask<MonsterAssaultDenQuickJoinParty>(SignIn("Al"), {{}, kDen}).out_room_proxy, "");
}
