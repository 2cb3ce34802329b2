#include "battle/ai/AIController.h"
#include "tests/battle/BeachTest.h"

namespace {

class FightTest : public BeachTest {
 protected:
  FightTest() {
    for (const Ref<Character>& character : {hero, crab}) {
      character->AiController->Initialize();
      Global::StartCoroutine(character->AiController->SelectFirstBattlePhase(false));
    }
    Level::IngameManager()->SetActiveCharacterAIs(true);
  }
};

TEST_F(FightTest, BothStandOnTheBeachAndLive) {
  Run(2);
  ASSERT_TRUE(hero && crab);
  EXPECT_EQ(Level::IngameManager()->AllCharacters(), (IngameManager::Characters{hero, crab}));
  EXPECT_FALSE(hero->IsDead() || crab->IsDead());
  EXPECT_EQ(hero->Level, 5);
  EXPECT_TRUE(hero->AiController->IsActiveAndEnabled() && crab->AiController->IsActiveAndEnabled());
}

}  // namespace
