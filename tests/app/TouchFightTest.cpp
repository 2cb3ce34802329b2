/*
 * Fights a real battle through touches alone and checks that they do harm, and that a call or a
 * pause neither leaves a finger stuck nor changes the fight. SetUp starts the stage directly and
 * switches the companions' AI off, so the hero has to do the work. FightsUntil drives Hands frame
 * by frame until a condition holds, and Wait lets frames pass without new touches.
 */
#include "battle/ai/AIController.h"
#include "battle/level/IngameSetting.h"
#include "tables/HuntTable.h"
#include "tests/app/Hands.h"

#include <gtest/gtest.h>

namespace {

// A new player in his first stage, where nobody helps him.
class TouchFightTest : public testing::Test {
 protected:
  void SetUp() override {
    player.SetSail();
    ASSERT_TRUE(player.WaitsFor("Campaign"));
    BattleDescription description;
    description.IngameBattleType = IngameBattleType::SingleNormal;
    description.MonsterHuntItem = TBL::HuntTable::MonsterHunt::Find(10101);
    ASSERT_TRUE(StartBattle(description, description.MonsterHuntItem->Area_ID));
    // The manager is checked first because Battle() dereferences it.
    const auto hasBegun = [] { return Level::IngameManager() && Battle().IsInBattle(); };
    for (int i = 0; i < 20'000 && !hasBegun(); ++i) player.Look();
    ASSERT_TRUE(hasBegun());
    for (const Ref<Character>& companion : Battle().AllyCompanions) SetEnabled(companion->AiController, false);
  }

  static IngameManager& Battle() { return *Level::IngameManager(); }

  // Whether the player gets there in two minutes of the game.
  bool FightsUntil(const std::function<bool()>& isSo) {
    // Each Fight runs one frame of 0.02 seconds, so 6,000 make 120 seconds; a skill on every
    // hundredth pass adds a few frames.
    for (int frame = 0; frame < 6'000 && !isSo() && !Global::IsGameOver; ++frame) {
      if (frame % 100 == 99) hands.UseSkill();
      hands.Fight();
    }
    // Asked again after the loop, so a last blow that also ends the game still counts.
    return isSo();
  }
  void Wait(int frames) {
    while (frames-- > 0) player.Look();
  }

  Player player;
  // Keeps a reference to the player and must therefore be declared after him.
  Hands hands{player};
};

TEST_F(TouchFightTest, APlayerKillsMonstersWithHisFingersAlone) {
  EXPECT_TRUE(FightsUntil([] { return Hands::Hero()->tally.KoCount > 0; }))
      << Hands::Hero()->tally.GivenDamageSum << " damage given, " << Hands::Hero()->Battle->HealthPoint() << " left";
}

// A call comes in while he fights, and again while he has paused.
TEST_F(TouchFightTest, WhoIsCalledAwayFindsHisFightAgain) {
  const auto hasStruck = [] { return Hands::Hero()->tally.GivenDamageSum > 0; };
  const auto goAway = [this] {
    hands.Cancel();
    player.world->Pause(true);
    player.world->Focus(false);
  };
  const auto comeBack = [this] {
    player.world->Pause(false);
    player.world->Focus(true);
  };
  ASSERT_TRUE(FightsUntil(hasStruck));
  goAway();
  // No frame has run since goAway, so the cancelled touches are first seen during the wait that
  // follows.
  comeBack();
  Wait(100);  // a blow that has begun ends
  EXPECT_FALSE(Hands::Control()->movingStick->IsPressingTouchStick);
  EXPECT_FALSE(Hands::Hero()->Is(MotionCount::Attack));

  ASSERT_TRUE(player.Touches("_pauseMenuButton"));
  ASSERT_TRUE(player.WaitsFor("Resume"));
  const auto state = [] {
    return std::tuple(Battle().BattleElapsedTime, Hands::Hero()->Battle->HealthPoint(),
                      Hands::Hero()->tally.GivenDamageSum);
  };
  const auto paused = state();
  Wait(50);
  // No finger is down by now, so this time only the pause and the lost focus reach the world.
  goAway();
  Wait(5);
  comeBack();
  Wait(50);
  EXPECT_EQ(state(), paused);
  ASSERT_TRUE(player.Touches("Resume"));
  // The sum is above zero already, so only a further blow proves that the fight goes on.
  const float before = Hands::Hero()->tally.GivenDamageSum;
  EXPECT_TRUE(FightsUntil([&] { return Hands::Hero()->tally.GivenDamageSum > before; }));
}

}  // namespace
