#include "tests/app/Player.h"

#include <gtest/gtest.h>

TEST(FirstStartTest, ItLeadsByTouchesFromTheSplashToTheLobby) {
  Player player;
  for (const char* step : {"Sign in", "OK", "Play", "OK", "Create", "_createButtonUIModule", "OK", "Set sail"}) {
    ASSERT_TRUE(player.Touches(step)) << step;
  }
  EXPECT_TRUE(player.WaitsFor("Campaign"));
}
