#include "battle/actions/CharacterBattle.h"
#include "battle/character/Character.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "core/DataManager.h"
#include "core/GameManager.h"
#include "network/requests/SingleGameRequests.h"
#include "protocol/Containers.h"
#include "protocol/Items.h"
#include "protocol/Player.h"
#include "protocol/PlayerState.h"
#include "protocol/Stages.h"
#include "tables/HuntTable.h"
#include "tests/app/Player.h"
#include "ui/PageManager.h"

#include <gtest/gtest.h>

namespace {

// A new player in the lobby.
class StageRunTest : public testing::Test {
 protected:
  void SetUp() override {
    player.SetSail();
    ASSERT_TRUE(player.WaitsFor("Campaign"));
  }

  bool Until(const std::function<bool()>& isOver) {
    for (int i = 0; i < 20000 && !isOver(); ++i) {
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

  // The monsters only wait for their death.
  bool Win() {
    return Until([] {
      if (!Global::IsGameOver) Level::IngameManager()->KillAllEnemyCharacters();
      return Global::IsGameOver;
    });
  }

  Player player;
};

// From the server's leave to its reward, on the screens that players see.
TEST_F(StageRunTest, AStageIsStartedFoughtAndSettled) {
  const auto gold = [] { return Global::DataManager()->GameDataTable()->m_t_player->gold; };
  const auto before = gold();

  const auto stage = TBL::HuntTable::MonsterHunt::Find(10101);
  bool mayStart = false;
  Requests<SingleGameRequests>().RequestSingleGameStart(
      stage, {Global::SceneObject(), [&](bool isDone) { mayStart = isDone; }}, {});
  ASSERT_TRUE(Until([&] { return mayStart; }));
  ASSERT_TRUE(Start(stage));
  ASSERT_TRUE(Until([] { return Global::IsGameStart; }));
  EXPECT_EQ(Global::PageManager()->CurrentPageResourcePath(), "IngameBattlePage");
  EXPECT_EQ(Level::IngameManager()->AllyCompanions.size(), 3u);
  EXPECT_TRUE(Level::IngameManager()->PlayerController);
  EXPECT_TRUE(Win());
  EXPECT_TRUE(Until([&] { return gold() > before; })) << "the server pays";
}

TEST_F(StageRunTest, BattlesLeaveNothingBehind) {
  Global::GameManager()->Setting()->isNetworkServerVersion = false;  // they lead straight back
  Global::DataManager()->MergeGameDataTable(CopyTables(*Global::DataManager()->GameDataTable()));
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
    ASSERT_TRUE(Until([] { return !Global::IsInGame() && !Global::PageManager()->IsChangingPage(); }));
    for (int i = 0; i < 20; ++i) player.Look();
    if (battle == 2) EXPECT_EQ(count(), before) << "after battle " << battle;
    before = count();
  }
}

}  // namespace
