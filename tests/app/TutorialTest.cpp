/*
 * Takes new players through the tutorial, once by playing it with touches and once by skipping it,
 * until the lobby's lesson appears. Both tests must turn _tutorialSkip off themselves, since
 * Player::Start turns it on for each client it makes.
 */
#include "core/GameManager.h"
#include "network/requests/TutorialRequests.h"
#include "screens/characters/CharacterSelectPage1.h"
#include "tests/app/Hands.h"

#include <gtest/gtest.h>

// Whoever makes his first hero is taught to walk and to fight, up to his great skill, and only then sees the harbour.
TEST(TutorialTest, ANewHeroLearnsToFightByTouches) {
  Player player;
  Global::GameManager()->Setting()->_tutorialSkip = false;
  player.SetSail();
  constexpr const char* kTalk = "OnClickNextTalk";
  ASSERT_TRUE(player.WaitsFor(kTalk));
  Hands hands(player);
  int points = 0;  // that the great skill costs
  bool hasUsedGreatSkill = false;
  // Each pass does what the screen asks for: talk comes first, then walking to a goal, and
  // fighting when there is neither.
  for (int frame = 0; frame < 10'000 && !Player::Sees("To the harbour"); ++frame) {
    if (Player::Sees(kTalk)) {
      // Forgets the last count, so that a change of points during the talk isn't taken for the
      // cost of a skill.
      points = 0;
      // The fingers must leave the stick and the buttons before the talk is touched.
      hands.Lift();
      player.Touches(kTalk);
    } else if (const Ref<SceneObject> goal = FindObject("Tutorial_Move")) {
      hands.WalkTo(goal->Position());
    } else {
      if (frame % 100 == 99) hands.UseSkill();
      hands.Fight();
      const int now = Hands::Hero()->Battle->SkillPoint();
      // exchange yields the count of the pass before: from 100 to 20 is a drop of 80 and counts,
      // from 60 to 30 is one of 30 and doesn't.
      hasUsedGreatSkill |= std::exchange(points, now) - now > 50;
    }
  }
  EXPECT_TRUE(hasUsedGreatSkill);
  ASSERT_TRUE(player.Touches("To the harbour")) << Player::Reads();
  EXPECT_TRUE(player.WaitsFor("Marla Tidewell")) << Player::Reads();  // the lobby's lesson
}

TEST(TutorialTest, WhoKnowsHowToFightMaySkipIt) {
  Player player;
  player.SetSail();
  ASSERT_TRUE(player.WaitsFor("Campaign"));
  bool isTold = false;
  Requests<TutorialRequests>().RequestTutorialUpdateState(
      1, false, {Global::SceneObject(), [&](int, bool isDone) { isTold = isDone; }}, {});
  for (int frame = 0; frame < 20'000 && !isTold; ++frame) player.Look();
  ASSERT_TRUE(isTold);

  // Makes a new client but keeps the servers and the data folder, so the account still has what
  // was just recorded for it.
  player.Start();
  Global::GameManager()->Setting()->_tutorialSkip = false;
  for (const char* step : {"Sign in", "OK", "Play"}) ASSERT_TRUE(player.Touches(step)) << step;
  ASSERT_TRUE(player.WaitsFor("Set sail")) << Player::Reads();
  // Presses the second character's button through its handler, not by a touch.
  FindObjectByTag("CharacterSelectPage")->Get<CharacterSelectPage1>()->CharacterSelectButtons[1]->OnClick();
  // The order matters: the battle is paused and resumed once before Skip is touched.
  for (const char* step : {"Create", "_createButtonUIModule", "OK", "Set sail", "_pauseMenuButton", "Resume", "Skip"}) {
    ASSERT_TRUE(player.Touches(step)) << step << " " << Player::Reads();
  }
  EXPECT_TRUE(player.WaitsFor("Marla Tidewell")) << Player::Reads();  // the lobby's lesson
}
