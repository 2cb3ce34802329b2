/*
 * Tests the room in which a raid's party gathers. The fixture lets the server create a party and
 * enters its page; from then on the tests call the page's callbacks themselves, as if news of
 * other players had come, and read places, buttons and messages. Only the last two tests look at
 * the connection again: one lets the start of the battle fail, the other signs out.
 */
#include "network/requests/PartyRaidRequests.h"
#include "protocol/GameServer.h"
#include "rpc/encoding/Exceptions.h"
#include "screens/raids/LowRaidRoomSettingPage.h"
#include "tests/screens/PlayedScreenTest.h"
#include "ui/data/ArenaData.h"

namespace {

using Names = std::vector<std::string>;

// The player owns a room; who else comes, and does what, is told to its page.
class RaidRoomTest : public PlayedScreenTest {
 protected:
  RaidRoomTest() {
    Global::GameManager()->Setting()->buildConfig = BuildConfig::DEBUG;  // who may come at noon too
    const auto enter = [](bool, std::int64_t index, const std::string& address) {
      const auto den = TBL::MonsterAssaultTable::MonsterDen::Find(1);
      Pages().TransitionWithData("LowRaidRoomSettingPage", LowRaidRoomSettingData(den, index, address));
    };
    Requests<PartyRaidRequests>().RequestMonsterAssaultDenCreateParty(1, {root, enter}, {});
    WaitUntil([this] {
      // Until the room is entered the current page is of another type and the cast gives nothing,
      // so it is repeated each frame.
      page = CastTo<LowRaidRoomSettingPage>(Pages().CurrentPage());
      return page && page->_partyObject->IsActiveSelf();
    });
    Settle();
  }

  void Join(int id, const std::string& name, bool isReady = false) {
    const auto player = std::make_shared<GameSlice::DisplayGameTables>();
    // One number serves as uid and scene id, which is why the callbacks below get the same id
    // twice.
    player->uid = player->network_scene_id = id;
    player->name = name;
    player->is_ready = isReady;
    page->OnJoinCallback(player);
  }
  Names Shown() const {
    Names names;
    // A place without a player has the UID 0 and is listed as an empty name, so that gaps stay
    // visible.
    for (const auto& place : page->_lowRaidPartyElements) {
      names.push_back(place->GetUID() == 0 ? "" : place->_nameText->text);
    }
    return names;
  }
  std::string WhyNoStart() {
    Tap(page->_start_ButtonUIModule);
    Settle();
    return Toast();
  }

  Ref<LowRaidRoomSettingPage> page;
};

}  // namespace

TEST_F(RaidRoomTest, WhoStaysKeepsHisPlace) {
  const std::string own = State().nick_name;
  Join(102, "Jo");
  Join(103, "Ann");
  page->OnRoomExitCallback(0, 102, 102);
  EXPECT_EQ(Shown(), (Names{own, "", "Ann", ""}));
  // Jo's exit has left the second place empty; Ben fills that gap, and Ann isn't moved up.
  Join(104, "Ben");
  // Unlike an exit from the room, a lost channel keeps the place and marks it until the player
  // joins again.
  page->OnChannelLeaveCallback(0, 103, "Ann", 103);
  EXPECT_TRUE(page->_lowRaidPartyElements[2]->_reConnectObj->IsActiveSelf());
  Join(103, "Ann");  // comes back
  EXPECT_FALSE(page->_lowRaidPartyElements[2]->_reConnectObj->IsActiveSelf());
  EXPECT_EQ(Shown(), (Names{own, "Ben", "Ann", ""}));
}

TEST_F(RaidRoomTest, ItsOwnerStartsOnceEverybodyIsReady) {
  EXPECT_EQ(WhyNoStart(), "You need at least two players.");
  Join(102, "Jo");
  EXPECT_EQ(WhyNoStart(), "Not everybody is ready.");
  page->OnReadyCallback(102, true);
  EXPECT_TRUE(page->_start_ButtonUIModule->_isrelease);
  // Jo was ready, but without his channel he no longer counts as such, though he keeps his place.
  page->OnChannelLeaveCallback(0, 102, "Jo", 102);
  EXPECT_EQ(WhyNoStart(), "Not everybody is ready.");
  page->OnChangeOwnerCallback(102);
  EXPECT_FALSE(page->_start_ButtonUIModule->Host()->IsActiveSelf());
  EXPECT_TRUE(page->_ready_ButtonUIModule->Host()->IsActiveSelf());
  EXPECT_EQ(page->_titleText->text, "Jo's room");
}

TEST_F(RaidRoomTest, WhoHearsNoAnswerAsksOnceMoreToBeLetIntoTheBattle) {
  using GameSlice::GameServer::MonsterAssaultDenStartLoding;
  std::atomic<int> asked = 0;
  game.On<MonsterAssaultDenStartLoding>([&](const auto&) -> MonsterAssaultDenStartLoding::Out {
    ++asked;
    // Each request fails, so the page gives up after the second one and goes to the dungeons.
    throw Rpc::UnknownException("lost");
  });
  page->OnStartLoadingCallback(1, {});
  WaitUntil([] { return Pages().CurrentPageResourcePath() == "DungeonPage"; });
  EXPECT_EQ(asked, 2);
}

// Its connection would come back, and lead whoever plays next to the dungeons.
TEST_F(RaidRoomTest, WhoeverSignsOutIsInNoRoomAnyMore) {
  ASSERT_TRUE(Global::NetworkManager()->NetworkGameSessionProxy());
  Pages().OnLogout();
  // The session ends some frames after the logout, hence the wait.
  WaitUntil([] { return !Global::NetworkManager()->NetworkGameSessionProxy(); });
}
