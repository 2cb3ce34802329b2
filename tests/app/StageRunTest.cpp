#include "battle/actions/CharacterBattle.h"
#include "battle/character/Character.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "core/DataManager.h"
#include "core/GameManager.h"
#include "network/requests/SingleGameRequests.h"
#include "protocol/Containers.h"
#include "protocol/GameServer.h"
#include "protocol/Items.h"
#include "protocol/Player.h"
#include "protocol/PlayerState.h"
#include "protocol/Stages.h"
#include "rpc/encoding/Exceptions.h"
#include "tables/HuntTable.h"
#include "tests/app/Player.h"
#include "ui/PageManager.h"

#include <gtest/gtest.h>

#include <atomic>

namespace {

// A new player in the lobby.
class StageRunTest : public testing::Test {
 protected:
  void SetUp() override {
    player.SetSail();
    ASSERT_TRUE(player.WaitsFor("Campaign"));
  }

  // The condition is asked once more after the loop, so it must bear another call after it has
  // come true.
  bool Until(const std::function<bool()>& isOver) {
    for (int i = 0; i < 20000 && !isOver(); ++i) {
      // A battle runs in steps of 0.1 seconds without sleeping, five times as long as those of
      // Look. Outside it Look sleeps a little in each frame, which gives the servers time to
      // answer.
      Global::IsInGame() ? player.world->RunFrame(0.1) : player.Look();
    }
    return isOver();
  }

  static bool Start(const TBL::HuntTable::MonsterHunt::Handle& stage) {
    BattleDescription battle;
    battle.IngameBattleType = IngameBattleType::SingleNormal;
    battle.MonsterHuntItem = stage;
    return StartBattle(battle, stage->Area_ID);
  }

  // With the server's leave.
  void Fight(const TBL::HuntTable::MonsterHunt::Handle& stage) {
    bool mayStart = false;
    Requests<SingleGameRequests>().RequestSingleGameStart(
        stage, {Global::SceneObject(), [&](bool isDone) { mayStart = isDone; }}, {});
    ASSERT_TRUE(Until([&] { return mayStart; }));
    ASSERT_TRUE(Start(stage));
    ASSERT_TRUE(Until([] { return Global::IsGameStart; }));
  }

  // The monsters only wait for their death.
  bool Win() {
    // Kills again on each pass, so monsters who come later die too, and stops once the game is
    // over.
    return Until([] {
      if (!Global::IsGameOver) Level::IngameManager()->KillAllEnemyCharacters();
      return Global::IsGameOver;
    });
  }

  Player player;
};

// From the server's leave to its reward, on the screens that players see.
TEST_F(StageRunTest, AStageIsStartedFoughtAndSettled) {
  // Goes through the DataManager each time, so it reads whatever tables are current after the
  // settlement.
  const auto gold = [] { return Global::DataManager()->GameDataTable()->m_t_player->gold; };
  const auto before = gold();

  Fight(TBL::HuntTable::MonsterHunt::Find(10101));
  EXPECT_EQ(Global::PageManager()->CurrentPageResourcePath(), "IngameBattlePage");
  EXPECT_EQ(Level::IngameManager()->AllyCompanions.size(), 3u);
  EXPECT_TRUE(Level::IngameManager()->PlayerController);
  EXPECT_TRUE(Win());
  // The victory comes before the server's answer, so the reward has to be waited for.
  EXPECT_TRUE(Until([&] { return gold() > before; })) << "the server pays";
}

// As long as the server waits for it. Then the way out is open.
TEST_F(StageRunTest, AResultThatDoesNotArriveCanBeSentAgain) {
  using namespace GameSlice::GameServer;
  std::atomic<int> sent = 0;
  player.game.On<SingleGameEnd>([&](const auto&) -> SingleGameEnd::Out {
    // Counts each attempt before it fails, including those that the player asks for.
    ++sent;
    throw Rpc::UnknownException("lost");
  });
  Fight(TBL::HuntTable::MonsterHunt::Find(10101));
  EXPECT_TRUE(Win());
  ASSERT_TRUE(player.WaitsFor("The result couldn't be sent. Try again?"));
  // Set only once the question is on the screen. From then on the news carries a stage record
  // marked as changed, with no open stage in it, so the second failure doesn't hold the player.
  player.game.On<AlarmItemRemove>([](const auto&) {
    auto news = StandInServer::Success<AlarmItemRemove>();
    news.game_tables = std::make_shared<Database::game::GameTables>();
    news.game_tables->m_t_single_game = std::make_shared<Database::game::t_single_game>();  // none is open
    news.game_tables->m_t_single_game->eflag = InternalBase::eDirtyFlag::CHANGE;
    return news;
  });
  player.Touches("OK");
  EXPECT_TRUE(Until([] { return !Global::IsInGame(); }));
  // One attempt after the victory and one after the touch on OK.
  EXPECT_EQ(sent, 2);
}

TEST_F(StageRunTest, BattlesLeaveNothingBehind) {
  Global::GameManager()->Setting()->isNetworkServerVersion = false;  // they lead straight back
  Global::DataManager()->MergeGameDataTable(CopyTables(*Global::DataManager()->GameDataTable()));
  // Counts the components below all root objects, and the loaded assets, so a leftover of either
  // kind shows.
  const auto count = [&] {
    std::size_t components = 0;
    for (const Ref<SceneObject>& root : RootObjects()) components += root->GetAllBelow<Component>(Visit::All).size();
    return std::pair(components, player.world->loadedAssets.size());
  };
  std::pair<std::size_t, std::size_t> before;
  for (int battle = 0; battle < 3; ++battle) {
    ASSERT_TRUE(Start(TBL::HuntTable::MonsterHunt::Find(10101)));
    ASSERT_TRUE(Until([] { return Global::IsGameStart; }));
    ASSERT_TRUE(Win());
    // A page change must be over too, or objects of a page on its way in or out would be counted.
    // The twenty frames after it let the rest settle.
    ASSERT_TRUE(Until([] { return !Global::IsInGame() && !Global::PageManager()->IsChangingPage(); }));
    for (int i = 0; i < 20; ++i) player.Look();
    // Only the third battle is compared, with the second. Things that are loaded once and kept may
    // raise the first counts, but a steady growth such as 100, 110, 120 fails.
    if (battle == 2) EXPECT_EQ(count(), before) << "after battle " << battle;
    before = count();
  }
}

}  // namespace
