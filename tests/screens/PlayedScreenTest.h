#pragma once
#include "app/SignIn.h"
#include "battle/level/IngameSetting.h"
#include "network/BattleResultData.h"
#include "network/NetworkManager.h"
#include "network/requests/SingleGameRequests.h"
#include "protocol/Matches.h"
#include "server/Accounts.h"
#include "server/ContentServer.h"
#include "server/Player.h"
#include "server/StandInServer.h"
#include "tables/MonsterAssaultTable.h"
#include "tests/core/HeardScreens.h"
#include "tests/ui/ScreenTest.h"

#include <atomic>

// Screens of a character who plays on the stand-in server, from a later day on: with level 20, and all stages won. It
// is a Wednesday.
class PlayedScreenTest : public ScreenTest {
 protected:
  explicit PlayedScreenTest(const std::vector<std::pair<std::string, std::string>>& layouts = {},
                            void (*prepare)(Player&) = Prepare)
      : ScreenTest(layouts),
        accounts({.tables = CONTENT_FOLDER "/tables",
                  .folder = "",
                  .developmentLogin = true,
                  .prepare = prepare,
                  .clock = [this] { return DateTime(now); }}) {
    world.thisDevice.uptime = [] { return 0.0; };  // the server's clock stands
    ReadAllTables(CONTENT_FOLDER);
    accounts.Serve(game);
    documents.ServeVersion(game.port());
    Global::NetworkManager()->Setting()->DevelopmentLogin = true;
    Global::StartCoroutine(::SignIn(documents.Url() + "/version"));
    WaitUntil([] { return Global::NetworkManager()->HasLoginCharacter; });
    Global::DataManager()->Init(Global::DataManager()->GameSurveyTable);  // else it asks the server
    Global::SetScreens(&screens);
  }

  static void Prepare(Player& player);

  // Frames until it is so; a failure where it doesn't become so.
  void WaitUntil(const std::function<bool()>& isSo) {
    for (int frame = 0; frame < 5000 && !isSo(); ++frame) {
      world.RunFrame(0.01);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_TRUE(isSo());
  }
  void WaitForServer() {
    WaitUntil([] { return !Global::NetworkManager()->IsNotworkProcessing(); });
  }
  // A touch, and what the server answers to it.
  void TapAndWait(const Ref<Component>& widget) {
    Tap(widget);
    WaitForServer();
    Settle();
  }
  // The page, once its overlay has faded.
  void Enter(const std::string& page) {
    Pages().Transition(page);
    Settle(40);
  }
  template <class T>
  Ref<T> Open(const std::string& path, const Value& data = {}) {
    Pages().AddWidget(path, data);
    Settle();
    const auto widget = Pages().GetWidget<T>(path);
    EXPECT_TRUE(widget) << path;
    return widget;
  }

  static Database::game::GameTables& State() { return *Global::DataManager()->GameDataTable(); }
  template <class T>
  static Ref<T> OnPage() {
    return Pages().CurrentPage()->Host()->GetBelow<T>(Visit::All);
  }

  // Battles aren't fought here: what counts is that they begin. This one is won, as the server hears then.
  std::shared_ptr<BattleResultData> WinBattle() {
    Requests<SingleGameRequests>().DescribeOutcome = {
        root, [](BattleOutcome& outcome) {
          const auto& floor = CurrentIngameSetting().tbl_InfiniteDungeon;
          outcome = {.GameResult = GameSlice::eGameResult::GameResult_Win,
                     .ClearPoint = 3,
                     .InfiniteDungeon_ID = floor ? floor->InfiniteDungeon_ID : 0};
        }};
    const auto result = std::make_shared<BattleResultData>();
    result->BattleType = CurrentIngameSetting().IngameBattleType;
    result->Tbl_MonsterHunt = CurrentIngameSetting().MonsterHuntItem;
    result->tbl_DailyDungeon = CurrentIngameSetting().tbl_DailyDungeon;
    result->tbl_InfiniteDungeon = CurrentIngameSetting().tbl_InfiniteDungeon;
    result->infinity_isInvasion = CurrentIngameSetting().IsInvasion;
    result->before_GameTables = Rpc::DeepCopy(State());
    return result;
  }
  int battles = 0;
  HeardScreens screens{[this](const std::string& asked) { battles += asked == "IngameBattlePage"; }};

  std::atomic<std::int64_t> now = DateTime(2026, 12, 23, 12).Ticks();  // by the server's clock
  Accounts accounts;
  StandInServer game;
  ContentServer documents{"/nowhere"};
};
