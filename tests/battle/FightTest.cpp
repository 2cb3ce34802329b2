#include "battle/actions/CharacterBattle.h"
#include "battle/ai/AIController.h"
#include "battle/stats/StatusManager.h"
#include "tests/battle/BeachTest.h"

namespace {

class FightTest : public BeachTest {
 protected:
  FightTest() : BeachTest(true) { hero->StatusManager->Damage().weapon = {.attack = 40, .min = 90, .max = 110}; }

  void SwitchAIsOn() {
    for (const Ref<Character>& character : {hero, crab}) {
      character->AiController->Initialize();
      Global::StartCoroutine(character->AiController->SelectFirstBattlePhase(false));
    }
    Level::IngameManager()->SetActiveCharacterAIs(true);
  }
};

TEST_F(FightTest, LeftToTheirAIsHeroAndCrabFightUntilOneIsDead) {
  SwitchAIsOn();
  const int health = hero->Battle->HealthPoint();
  for (double seconds = 0; seconds < 120 && !hero->IsDead() && !crab->IsDead(); seconds += 0.1) Run(0.1);
  EXPECT_TRUE(crab->IsDead());
  EXPECT_LT(hero->Battle->HealthPoint(), health) << "the crab fought back";
}

TEST_F(FightTest, BlowsFallWhenTheAnimationSaysAndKillInTheEnd) {
  crab->Host()->SetPosition(hero->Host()->Position() + Vector3{0, 0, 1.2f});
  hero->Host()->SetRotation({});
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
