#include "battle/actions/CharacterBattle.h"
#include "battle/ai/AIController.h"
#include "battle/stats/StatusManager.h"
#include "tests/battle/BeachTest.h"

namespace {

// Both are left to their AI.
class FightTest : public BeachTest {
 protected:
  FightTest() : BeachTest(true) {
    hero->StatusManager->Damage().weapon = {80, 90, 110};
    for (const Ref<Character>& character : {hero, crab}) {
      character->AiController->Initialize();
      Global::StartCoroutine(character->AiController->SelectFirstBattlePhase(false));
    }
    Level::IngameManager()->SetActiveCharacterAIs(true);
  }
};

TEST_F(FightTest, HeroAndCrabFightUntilOneIsDead) {
  const int health = hero->Battle->HealthPoint();
  for (double seconds = 0; seconds < 120 && !hero->IsDead() && !crab->IsDead(); seconds += 0.1) Run(0.1);
  EXPECT_TRUE(crab->IsDead());
  EXPECT_LT(hero->Battle->HealthPoint(), health) << "the crab fought back";
}

}  // namespace
