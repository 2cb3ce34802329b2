#include "battle/level/IngameSetting.h"
#include "tests/app/Player.h"

#include <gtest/gtest.h>

// The way that most of the game goes: a stage, its battle, what it brings, and the next stage.
TEST(CampaignRoadTest, ItLeadsByTouchesThroughAStageToTheNext) {
  Player player;
  player.SetSail();
  CurrentIngameSetting().SetLocalAutoBattleMode(true);
  for (const char* step : {"Campaign", "Crabs for breakfast", "EditParty", "Strongest", "Done", "Start"}) {
    ASSERT_TRUE(player.Touches(step)) << step;
  }
  ASSERT_TRUE(player.WaitsFor("Victory!", 200));
  ASSERT_TRUE(player.Touches("Continue"));
  ASSERT_TRUE(player.Touches("Again"));
  ASSERT_TRUE(player.WaitsFor("Victory!", 200));
  ASSERT_TRUE(player.Touches("Continue"));
  ASSERT_TRUE(player.Touches("Next stage"));
  EXPECT_TRUE(player.WaitsFor("Ember imps play with fire between the stalls."));
}
