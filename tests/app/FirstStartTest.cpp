#include "tests/app/Player.h"

#include <gtest/gtest.h>

namespace {

std::string Built() { return std::filesystem::read_symlink("/proc/self/exe").parent_path() / "data"; }

}  // namespace

TEST(FirstStartTest, ItLeadsByTouchesFromTheSplashToTheLobby) {
  Player player(Built());
  for (const char* step : {"Sign in", "OK", "Play", "OK", "Create", "_createButtonUIModule", "OK", "Set sail"}) {
    ASSERT_TRUE(player.Touches(step)) << step;
  }
  EXPECT_TRUE(player.WaitsFor("Campaign"));
}
