/*
 * Checks the login calendar and the level rewards: what a touch on a row pays, how the row is
 * marked, and what remains possible when the server refuses or its answer is lost. The fixture
 * first plays the tutorials that the calendar waits for; after that a visit to the lobby opens it.
 * The rows are read from the open window, and the player's gold from the tables that the answers
 * change.
 */
#include "network/requests/TutorialRequests.h"
#include "protocol/GameServer.h"
#include "protocol/Player.h"
#include "protocol/Quests.h"
#include "rpc/encoding/Exceptions.h"
#include "screens/shops/LevelUpEventWidget.h"
#include "screens/shops/LoginEventWidget.h"
#include "tests/screens/PlayedScreenTest.h"

namespace {

class EventsTest : public PlayedScreenTest {
 protected:
  EventsTest() {
    for (const int tutorial : {1, 2}) {  // before them the lobby has no calendar
      Requests<TutorialRequests>().RequestTutorialUpdateState(tutorial, false, {}, {});
      WaitForServer();
    }
  }
  void EnterLobby() {
    Pages().Transition("LobbyPage");
    Settle();
    for (int frame = 0; frame < 30; ++frame) world.RunFrame(0.02);  // the overlay fades
  }
  // The rows of the window that is open, in their order.
  template <class Row>
  static std::vector<Ref<Row>> RowsOf(std::string_view path) {
    // The window has to exist already, as the widget found at the path is used unchecked.
    return Pages().GetWidget<Widget>(path)->Host()->template GetAllBelow<Row>();
  }
};

TEST_F(EventsTest, TheLobbyOffersTheDaysRewardOnce) {
  constexpr const char* kCalendar = "Widgets/LoginEventWidget";
  EnterLobby();
  ASSERT_TRUE(Pages().IsOpen(kCalendar));
  const auto today = RowsOf<LoginEventElement>(kCalendar)[0];
  EXPECT_TRUE(today->_today_login_Mark->IsActiveInScene());
  const std::int64_t gold = State().m_t_player->gold;
  TapAndWait(today->_buttonUIModule);
  EXPECT_EQ(State().m_t_player->gold, gold + 2000);
  EXPECT_TRUE(today->_completeMark->IsActiveInScene());
  // Taking today's reward may not turn the next row into today's.
  EXPECT_FALSE(RowsOf<LoginEventElement>(kCalendar)[1]->Is_today_login());
  // The calendar comes up by itself while a reward is waiting, so a second entry on the same day
  // has to leave it closed.
  EnterLobby();
  EXPECT_FALSE(Pages().IsOpen(kCalendar));
}

TEST_F(EventsTest, ARewardThatIsRefusedCanBeTakenLater) {
  EnterLobby();
  const auto today = RowsOf<LoginEventElement>("Widgets/LoginEventWidget")[0];
  game.On<GameSlice::GameServer::EventSystemDaysLoginReward>([](const auto&) {
    return GameSlice::GameServer::EventSystemDaysLoginReward::Out{};  // a failure
  });
  TapAndWait(today->_buttonUIModule);
  // Still today's row after the refusal, so it can be touched again.
  EXPECT_TRUE(today->Is_today_login());
}

TEST_F(EventsTest, ADayWhoseAnswerIsLostIsTakenAllTheSame) {
  using namespace GameSlice::GameServer;
  EnterLobby();
  const auto today = RowsOf<LoginEventElement>("Widgets/LoginEventWidget")[0];
  game.On<EventSystemDaysLoginReward>(
      [](const auto&) -> EventSystemDaysLoginReward::Out { throw Rpc::UnknownException(); });
  // The reward itself gets no answer, but this later one carries the changed record. The calendar
  // has to learn from it that the day was paid.
  game.On<AlarmItemRemove>([](const auto&) {
    auto out = StandInServer::Success<AlarmItemRemove>();
    const auto record = std::make_shared<Database::game::t_event_system_login_reward>();
    // Marks the record as a change to what the client holds.
    record->eflag = InternalBase::eDirtyFlag::CHANGE;
    record->event_group_id = 10020, record->reward_count = 1, record->reward_date = 20261223;
    out.game_tables = std::make_shared<Database::game::GameTables>();
    out.game_tables->m_t_event_system_login_reward_List = std::vector{record};
    return out;
  });
  TapAndWait(today->_buttonUIModule);
  EXPECT_TRUE(today->_completeMark->IsActiveInScene());
}

TEST_F(EventsTest, TheReturningPlayersCalendarMarksItsOwnDay) {
  constexpr const char* kCalendar = "Widgets/LoginEventWidget";
  const auto record = std::make_shared<Database::game::t_event_system_login_reward>();
  // The date is one number made of year, month and day. It matches the day of the test, and that
  // alone has to mark the row, as no count is set.
  record->event_group_id = 10020, record->reward_date = 20261223;  // its count is the ordinary one's
  State().m_t_event_system_login_reward_List = std::vector{record};
  // The row of the schedule is handed over directly, so the lobby has no part in choosing the
  // calendar.
  Open<LoginEventWidget>(kCalendar, TBL::EventSystemTable::EventScheduler::Find(1200));
  const auto days = RowsOf<LoginEventElement>(kCalendar);
  ASSERT_EQ(days.size(), 1u);  // then the ordinary ones go on
  EXPECT_TRUE(days[0]->_completeMark->IsActiveInScene());
}

TEST_F(EventsTest, EachLevelBringsItsReward) {
  Pages().AddWidget("Widgets/LevelUpEventWidget");
  Settle();
  const auto first = RowsOf<LevelUpEventElement>("Widgets/LevelUpEventWidget")[0];
  const std::int64_t gold = State().m_t_player->gold;
  TapAndWait(first->_buttonUIModule);
  EXPECT_EQ(State().m_t_player->gold, gold + 3000);
  EXPECT_TRUE(first->_completeMark->IsActiveInScene());
  // The button goes with the reward, so the same level can't be claimed twice.
  EXPECT_FALSE(first->_buttonUIModule->Host()->IsActiveSelf());
}

}  // namespace
