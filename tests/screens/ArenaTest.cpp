#include "network/requests/QuestRequests.h"
#include "protocol/GameServer.h"
#include "screens/arena/DualMatchEntrance.h"
#include "screens/rooms/RoomSessions.h"
#include "tests/screens/PlayedScreenTest.h"

#include <future>

using namespace GameSlice::GameServer;

namespace {

class ArenaTest : public PlayedScreenTest {
 protected:
  ArenaTest() { Global::SetScreens(Global::PageManager()); }

  void EnterAndReadNotices(const std::string& page) {
    Enter(page);
    WaitForServer();
    const auto notice = Pages().GetWidget("Widgets/EventNotificationWidget");
    // Closes one notice per round and lets the page settle in between, until the widget is no
    // longer active.
    for (Settle(); notice && notice->IsActive; Settle()) notice->OnRemoveSelf();
  }
  // That answer waits until `mayAnswer` is set, or the test ends.
  template <class Op>
  void HoldAnswer(GameSlice::eErrorCode code) {
    // A promise gives out its future only once, so a test can hold back just one kind of request.
    // Sharing the future allows the handler to be copied and called repeatedly.
    game.On<Op>([code, isFree = mayAnswer.get_future().share()](const auto&) {
      isFree.wait();
      auto out = StandInServer::Success<Op>();
      out.ret = code;
      return out;
    });
  }

  // Destroying an unset promise also wakes those who wait for it. Being a member of this class, it
  // goes before those of the base class.
  std::promise<void> mayAnswer;
};

}  // namespace

TEST_F(ArenaTest, ACancelledSearchLeadsBackToTheDuels) {
  HoldAnswer<ArenaDualMatchGameCancel>(GameSlice::eErrorCode::SUCCESS);
  EnterAndReadNotices("ArenaPage");
  TapAndWait(OnPage<DualMatchEntrance>()->_battleStartButton);
  ASSERT_EQ(Pages().CurrentPageResourcePath(), "DualMatchMatchingPage");
  WaitForServer();
  Tap(Pages().CurrentPage()->ButtonList[0]._buttonUIModule);
  Settle();
  // Released only now, so the player has already tapped while the cancellation is still
  // unanswered.
  mayAnswer.set_value();
  WaitUntil([] {
    const auto duels = OnPage<DualMatchEntrance>();
    // The page may be between two screens, in which case there is no entrance yet.
    return duels && duels->Host()->IsActiveInScene();
  });
}

// Else he would wait for him in their room.
TEST_F(ArenaTest, TheOpponentHearsOfWhoLeavesBeforeTheirDuel) {
  game.On<ArenaDualMatchGameStart>([](const auto&) {
    auto out = StandInServer::Success<ArenaDualMatchGameStart>();
    out.out_info = std::make_shared<GameSlice::DualmatchChannelInfo>();  // a room that can't be entered
    out.out_info->table = std::make_shared<GameSlice::DisplayGameTables>();
    return out;
  });
  // Set by the server's handler on another thread and polled here, hence atomic.
  std::atomic<bool> isCancelled = false;
  game.On<ArenaDualMatchGameCancel>([&](const auto&) {
    isCancelled = true;
    return StandInServer::Success<ArenaDualMatchGameCancel>();
  });
  EnterAndReadNotices("ArenaPage");
  Tap(OnPage<DualMatchEntrance>()->_battleStartButton);
  // Nobody taps cancel: the request must come from the client itself once the room can't be
  // entered.
  WaitUntil([&] { return isCancelled.load(); });
}

TEST_F(ArenaTest, WhoseOpponentLeavesBeforeTheirDuelIsBackAtTheArena) {
  EnterAndReadNotices("ArenaPage");
  TapAndWait(OnPage<DualMatchEntrance>()->_battleStartButton);
  const auto room = Global::NetworkManager()->GetNetworkGameSessionProxy<DualMatchCombatProxy>();
  // Stands in for the room's server, which reports that someone has left.
  room->Tell("OnRoomExit", &RoomEvents::OnRoomExitCallback, 1, 2, 2);
  WaitUntil([] { return Pages().CurrentPageResourcePath() == "ArenaPage"; });
}

TEST_F(ArenaTest, ALateRefusalLeavesWhoHasGoneBackWhereHeIs) {
  EnterAndReadNotices("LobbyPage");
  HoldAnswer<ArenaDualMatchInfo>(GameSlice::eErrorCode::FAILURE);
  Enter("ArenaPage");
  // Makes sure that the request is still open when the player goes back, without which the refusal
  // wouldn't be late.
  ASSERT_TRUE(Global::NetworkManager()->IsNotworkProcessing());
  Pages().OnBackButtonAction();
  Settle();
  mayAnswer.set_value();
  WaitForServer();
  Settle();
  // The failed answer must not cost the player the character that is logged in.
  EXPECT_TRUE(Global::NetworkManager()->HasLoginCharacter);
}

TEST_F(ArenaTest, WhereTheDuelsAreRefusedTheOtherTabsCanStillBeChosen) {
  HoldAnswer<ArenaDualMatchInfo>(GameSlice::eErrorCode::GAME_ROOM_NO_PLAYING);
  // Released before the page is entered, so this refusal comes without delay. HoldAnswer serves
  // only to set the error code.
  mayAnswer.set_value();
  EnterAndReadNotices("ArenaPage");
  EXPECT_EQ(Pages().CurrentPageResourcePath(), "ArenaPage");
}

TEST_F(ArenaTest, TheWayBackToTheLeagueWaitsForWhatIsAskedMeanwhile) {
  EnterAndReadNotices("LobbyPage");
  HoldAnswer<AlarmItemRemove>(GameSlice::eErrorCode::SUCCESS);
  // Keeps a request open while the page changes, as its answer is held back.
  Requests<QuestRequests>().RequestRemoveAlarmItem({}, {}, {});
  Pages().TransitionWithData("ArenaPage", ArenaShortcut::kCompanionBattle_Ready);
  Settle();
  mayAnswer.set_value();
  // The room's widget must still open after the other answer has arrived, not be forgotten because
  // of it.
  WaitUntil([] { return Pages().IsOpen("Widgets/CompanionMatchRoomWidget"); });
}

TEST_F(ArenaTest, ADuelsRoomEndsWithItsResult) {
  // Called for its effect: it leaves a duel's session in place, whose end is checked below.
  Global::NetworkManager()->GetNetworkGameSessionProxy<DualMatchCombatProxy>();
  Pages().TransitionWithData("DualMatchResultSettlePage", std::make_shared<BattleResultData>());
  Settle();
  Pages().OnBackButtonAction();
  Settle();
  EXPECT_FALSE(Global::NetworkManager()->NetworkGameSessionProxy());
}
