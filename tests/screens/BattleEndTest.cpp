/*
 * Tests what the player meets around the end of a battle: the result with its retry buttons, the
 * pause panel, the paid revival, and in debug builds a battlefield opened on its own. The fixture
 * puts a Level without characters into the scene, then the tests write straight into the player's
 * tables and CurrentIngameSetting, open a widget by its path and read back what it shows. A widget
 * that is already open learns of such a write through OnCSChangeGameDataTable, which the tests
 * call themselves. The retry goes over a real local connection, so that test polls for its
 * outcome.
 */
#include "base/Bzip2.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "network/BattleResultData.h"
#include "network/NetworkManager.h"
#include "platform/PluginManager.h"
#include "protocol/Battles.h"
#include "protocol/GameServer.h"
#include "protocol/Matches.h"
#include "protocol/Player.h"
#include "protocol/Stages.h"
#include "screens/battle/IngameTesterPage.h"
#include "screens/battle/control/PausePanel.h"
#include "screens/battle/end/IngameSingleResultWidget.h"
#include "screens/battle/end/ResurrectionWidget.h"
#include "server/StandInServer.h"
#include "tables/HuntTable.h"
#include "tables/MonsterAssaultTable.h"
#include "tests/ui/ScreenTest.h"

namespace {

// In a level without anybody.
class BattleEndTest : public ScreenTest {
 protected:
  // The clock is set to 23 December 2026, the day against which the dungeon test's keys 20261222
  // and 20261223 are read. The last frame gives the new Level time to come up, because the tests
  // use its manager right away.
  BattleEndTest() {
    ReadTables({"MessageTable", "HuntTable", "MonsterAssaultTable", "GlobalWeightTable", "ItemTable"});
    SignIn(3);
    Global::NetworkManager()->SetNow(DateTime(2026, 12, 23).Ticks());
    SceneObject::Create("Level")->Add<Level>();
    world.RunFrame(0.02);
  }
  // Dereferences without a check, so it needs the Level that the constructor has added and run for
  // a frame.
  static IngameManager& battle() { return *Level::IngameManager(); }

  // Fills in both a stage and a dungeon whatever the type, so one builder serves every kind of
  // battle here and a widget has to choose by BattleType. It needs the tables that the constructor
  // reads.
  static std::shared_ptr<BattleResultData> Ended(IngameBattleType type, bool isWin) {
    const auto result = std::make_shared<BattleResultData>();
    result->BattleType = type;
    result->GameResult = isWin ? GameSlice::eGameResult::GameResult_Win : GameSlice::eGameResult::GameResult_Lose;
    // 3665 seconds are 1 hour, 1 minute and 5 seconds. The stage that is won shows "01:05", so the
    // hour is left out.
    result->BattleElapsedTime = 61 * 60 + 5;
    result->Tbl_MonsterHunt = TBL::HuntTable::MonsterHunt::Find(10101);
    result->tbl_DailyDungeon = TBL::MonsterAssaultTable::DailyDungeon::All().front();
    return result;
  }
  // T has to fit the widget behind the path. The twenty frames add 0.4 seconds of game time after
  // the page has settled.
  template <class T = IngameSingleResultWidget>
  Ref<T> Open(const char* path, const Value& data) {
    Pages().AddWidget(path, data);
    Settle();
    for (int frame = 0; frame < 20; ++frame) world.RunFrame(0.02);
    return Pages().GetWidget<T>(path);
  }
  Ref<IngameSingleResultWidget> OpenResult(IngameBattleType type, bool isWin) {
    return Open("Widgets/IngameSingleResultWidget", Ended(type, isWin));
  }
};

TEST_F(BattleEndTest, TheResultShowsWhatFitsTheBattle) {
  struct Case {
    IngameBattleType type;
    bool isWin;
    int image;
    bool hasStageButtons, hasDungeonButtons;
    const char* time;
  };
  // Image 0 belongs to a won stage, 1 to a won dungeon and 2 to a lost stage. Only the won stage
  // shows its time, although all three results carry one.
  constexpr Case cases[] = {{IngameBattleType::SingleNormal, true, 0, true, false, "01:05"},
                            {IngameBattleType::SingleNormal, false, 2, true, false, ""},
                            {IngameBattleType::DailyDungeon, true, 1, false, true, ""}};
  for (const Case& test : cases) {
    const bool isStage = test.type == IngameBattleType::SingleNormal;
    // Cleared for the dungeon, or the game type of the stage before it would still be set.
    CurrentIngameSetting().MonterHuntGameType = isStage ? TBL::HuntTable::GameType::Find(1) : nullptr;
    const auto result = OpenResult(test.type, test.isWin);
    ASSERT_TRUE(result);
    // Checks all three images, so a second one left on fails as well as a missing one.
    for (int i = 0; i < 3; ++i) {
      EXPECT_EQ(result->GameResultImages[static_cast<std::size_t>(i)]->IsActiveSelf(), i == test.image);
    }
    EXPECT_EQ(result->_campaignButtonObjects->IsActiveSelf(), test.hasStageButtons);
    EXPECT_EQ(result->_dungeonButtonObjects->IsActiveSelf(), test.hasDungeonButtons);
    EXPECT_EQ(result->BattleElapsedTimeText->text, test.time);
    // Without this the widget of this case would still be open when the next one asks for the same
    // path.
    Pages().ReleaseWidgets(true);
  }
}

TEST_F(BattleEndTest, AFloorOfTheMineIsWonOnce) {
  OpenResult(IngameBattleType::InfinityDungeon, true)->_dungeon_mineAttack_retryButton->OnClick();
  EXPECT_EQ(Toast(), "You have already cleared this floor.");
}

TEST_F(BattleEndTest, ARetryAsksTheServerAndBeginsTheSameBattle) {
  using GameSlice::GameServer::SingleGameStart;
  StandInServer server;
  // The wave data travels compressed, so even an empty set is sent as a proper bzip2 stream.
  server.On<SingleGameStart>([](const auto&) {
    SingleGameStart::Out out;
    out.ret = GameSlice::eErrorCode::SUCCESS;
    out.out_waveMonsterAi = std::make_shared<GameSlice::waveMonsterAi>();
    out.out_waveMonsterAi->data = Bzip2::Compress({});
    return out;
  });
  // Has to come before the retry, since this is what points the client at the local server and the
  // port it got.
  Global::NetworkManager()->NetworkHostSetting("127.0.0.1", server.port());
  auto& player = *Global::DataManager()->GameDataTable();
  const auto result = OpenResult(IngameBattleType::SingleNormal, false);

  // The stage costs 5 stamina: 4 brings up the popup and 5 goes through.
  player.m_t_stamina->point = 4;
  Tap(result->_retry_Campaign_buttonUIModule);
  EXPECT_TRUE(Pages().IsOpen("Widgets/PopupWidget"));  // not enough
  Pages().OnBackButtonAction();
  player.m_t_stamina->point = 5;
  // The table was written directly, so the open widget is told by hand which field changed.
  result->OnCSChangeGameDataTable({"m_t_stamina"});
  Tap(result->_retry_Campaign_buttonUIModule);
  // The answer comes over a socket in real time, so frames alone can't bring it. Each round sleeps
  // for at least 1 ms, which allows 20 seconds or more before the checks below fail. A WaveGroupID
  // other than zero ends the wait early.
  for (int frame = 0; frame < 20'000 && !CurrentIngameSetting().WaveGroupID; ++frame) {
    world.RunFrame(0.002);
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  EXPECT_EQ(CurrentIngameSetting().WaveGroupID, 10101);
  EXPECT_EQ(CurrentIngameSetting().IngameBattleType, IngameBattleType::SingleNormal);
}

TEST_F(BattleEndTest, ADungeonWithoutEntriesLeftSaysSo) {
  const auto count = std::make_shared<Database::game::t_count_check>();
  count->type = 30;
  count->key = 20261222;  // yesterday
  count->count = 3;
  Global::DataManager()->GameDataTable()->m_t_count_check_List = std::vector{count};
  const auto result = OpenResult(IngameBattleType::DailyDungeon, true);
  // The three entries are stored under yesterday's key and so don't count today. Once the same
  // record carries 20261223, they use up the day.
  EXPECT_FALSE(result->_dungeon_mineAttack_retryButton->_button->locked);
  count->key = 20261223;
  result->OnCSChangeGameDataTable({"m_t_count_check_List"});
  EXPECT_TRUE(result->_dungeon_mineAttack_retryButton->_button->locked);
  // A locked button still takes the tap and answers with the reason.
  Tap(result->_dungeon_mineAttack_retryButton);
  EXPECT_EQ(Toast(), "No entries are left today.");
}

TEST_F(BattleEndTest, APauseStopsTheClockOnlyWhereThePlayerCanSeeIt) {
  const auto layout = std::make_unique<TextAsset>("sample", "Page: page\n  PausePanel fill");
  const auto panel = UI().Screens.Make("Sample", layout.get(), Pages().RootObject())->GetBelow<PausePanel>();
  PluginManager& phone = *Global::PluginManager();
  // The panel hooks itself into the phone's pause callback when it appears.
  ASSERT_TRUE(phone.OnPauseMenu);
  phone.OnPauseMenu();  // the battle hasn't begun
  EXPECT_FALSE(battle().IsPaused());
  battle().SetIsInBattle(true);
  battle().SetShowIngameUIs(false);  // a cutscene
  phone.OnPauseMenu();
  EXPECT_FALSE(battle().IsPaused());

  battle().SetShowIngameUIs(true);
  Tap(panel->_pauseMenuButton);
  EXPECT_TRUE(battle().IsPaused() && panel->_singlePausePanel->IsActiveInScene());
  // Pausing works by setting the time scale to 0, so whatever has to move during a pause can't
  // rely on scaled time.
  EXPECT_EQ(Time().scale, 0);
  EXPECT_FALSE(panel->_victorytestBtn->Host()->IsActiveSelf());
  world.RunFrame(0.02);
  Tap(panel->_singleResumeButton);
  EXPECT_EQ(Time().scale, 1);
  phone.OnPauseMenu();
  // A panel that goes away during a pause has to give the clock back, or the game would stand
  // still with no button to resume it. It also has to unhook its callback, which would otherwise
  // reach a panel that is gone.
  SetActive(panel, false);  // such as by a login elsewhere
  EXPECT_EQ(Time().scale, 1);
  EXPECT_FALSE(phone.OnPauseMenu);
}

TEST_F(BattleEndTest, ARevivalIsOfferedAsLongAsTheRaidAllows) {
  struct Case {
    int revived, cash;
    const char* cost;  // none: no offer
    bool isAffordable;
  };
  // The first revival costs 20, the second and third 40, and after three there is no offer,
  // however much cash is left. Cash equal to the price is enough, while 20 against a price of 40
  // locks the button.
  constexpr Case cases[] = {{0, 20, "20", true}, {1, 20, "40", false}, {2, 40, "40", true}, {3, 900, nullptr, false}};
  CurrentIngameSetting().IngameBattleType = IngameBattleType::LowRaid;
  auto& player = *Global::DataManager()->GameDataTable();
  player.m_t_monster_den = std::make_shared<Database::game::t_monster_den>();
  for (const Case& test : cases) {
    player.m_t_monster_den->revival_count = test.revived;
    player.m_t_player->bonus_cash = test.cash;
    const auto offer = Open<ResurrectionWidget>("Widgets/ResurrectionWidget", {});
    // A widget that is missing and one that is there but inactive both count as no offer.
    ASSERT_EQ(offer && offer->IsActive, test.cost != nullptr);
    if (!test.cost) continue;
    EXPECT_EQ(offer->_cashCostText->text, test.cost);
    EXPECT_EQ(offer->_cashReviveButton->_button->locked, !test.isAffordable);
    // 101 frames of 0.3 seconds make 30.3 seconds, by which time the offer has to have closed by
    // itself.
    for (int frame = 0; frame < 101; ++frame) world.RunFrame(0.3);
    EXPECT_FALSE(offer->IsActive);  // nobody has decided
  }
}

#ifndef NDEBUG  // released clients have no such page
using BattleAloneTest = BootTest;

// A Level that starts before the game has booted has no manager yet. It has to keep waiting and
// set up the battle in the first frame after Boot, without being added again.
TEST_F(BattleAloneTest, ABattlefieldThatWasOpenedOnItsOwnBecomesABattle) {
  SceneObject::Create("Page")->Add<IngameTesterPage>();
  SceneObject::Create("Level")->Add<Level>();
  world.RunFrame(0.02);
  EXPECT_FALSE(Level::IngameManager());
  Boot();
  world.RunFrame(0.02);
  EXPECT_TRUE(Level::IngameManager() && Global::IsInGame());
}
#endif

}  // namespace
