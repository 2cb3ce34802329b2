#include "battle/actions/CharacterBattle.h"
#include "battle/character/Character.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "core/DataManager.h"
#include "network/SingleGameRequests.h"
#include "protocol/Items.h"
#include "protocol/Player.h"
#include "protocol/PlayerState.h"
#include "protocol/Stages.h"
#include "tables/HuntTable.h"
#include "tests/app/Player.h"
#include "ui/PageManager.h"

#include <gtest/gtest.h>

// From the server's leave to its reward, on the screens that players see. The monsters only wait for their death.
TEST(StageRunTest, AStageIsStartedFoughtAndSettled) {
  Player player;
  for (const char* step : {"Sign in", "OK", "Play", "OK", "Create", "_createButtonUIModule", "OK", "Set sail"}) {
    ASSERT_TRUE(player.Touches(step)) << step;
  }
  ASSERT_TRUE(player.WaitsFor("Campaign"));
  const auto until = [&](const std::function<bool()>& isOver) {
    for (int i = 0; i < 20000 && !isOver(); ++i) player.Look();
    return isOver();
  };
  const auto gold = [] { return Global::DataManager()->GameDataTable()->m_t_player->gold; };
  const auto before = gold();

  const auto stage = TBL::HuntTable::MonsterHunt::Find(10101);
  bool mayStart = false;
  Requests<SingleGameRequests>().RequestSingleGameStart(
      stage, {Global::SceneObject(), [&](bool isDone) { mayStart = isDone; }}, {});
  ASSERT_TRUE(until([&] { return mayStart; }));
  BattleDescription battle;
  battle.IngameBattleType = IngameBattleType::SingleNormal;
  battle.MonsterHuntItem = stage;
  ASSERT_TRUE(StartBattle(battle, stage->Area_ID));
  ASSERT_TRUE(until([] { return Global::IsGameStart; }));
  EXPECT_EQ(Global::PageManager()->CurrentPageResourcePath(), "IngameBattlePage");
  EXPECT_EQ(Level::IngameManager()->AllyCompanions.size(), 3u);
  EXPECT_TRUE(Level::IngameManager()->PlayerController);
  EXPECT_TRUE(until([] {
    if (!Global::IsGameOver) Level::IngameManager()->KillAllEnemyCharacters();
    return Global::IsGameOver;
  }));
  EXPECT_TRUE(until([&] { return gold() > before; })) << "the server pays";
}
