#include "battle/actions/CharacterBattle.h"
#include "battle/ai/AIController.h"
#include "battle/stats/StatusManager.h"
#include "tests/battle/BeachTest.h"

namespace {

class FightTest : public BeachTest {
 protected:
  FightTest() : BeachTest(true) {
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

TEST_F(FightTest, BlowsFallWhenTheAnimationSaysAndKillInTheEnd) {
  crab->Host()->SetPosition(hero->Host()->Position() + Vector3{0, 0, 1.2f});
  hero->Host()->SetRotation({});
  hero->StatusManager->Damage().weapon = {.attack = 40, .min = 90, .max = 110};
  const int whole = crab->Battle->HealthPoint();
  hero->Battle->RunAttack("MeleeAttack", false);
  Run(0.1);
  EXPECT_TRUE(hero->Is(MotionCount::Attack));
  EXPECT_EQ(crab->Battle->HealthPoint(), whole);  // the sword is still raised
  Run(0.5);
  EXPECT_LT(crab->Battle->HealthPoint(), whole);
  for (int i = 0; i < 3000 && !crab->IsDead(); ++i) {
    crab->Host()->SetPosition(hero->Host()->Position() + hero->Host()->Forward() * 1.2f);
    hero->Battle->RunAttack("MeleeAttack", false);
    Run(0.02);
  }
  EXPECT_TRUE(crab->IsDead());
  EXPECT_FALSE(hero->IsDead());
  EXPECT_EQ(crab->Battle->HealthPoint(), 0);
}

}  // namespace
