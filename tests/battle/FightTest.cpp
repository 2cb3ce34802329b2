/*
 * Lets whole fights run on the beach, with the characters' AI or with attacks ordered by the test,
 * and judges them by health, time and distance. The scene advances in short Runs, and between them
 * the tests move characters, give orders and read the results. Exact damage is compared only where
 * luck has been taken out of the numbers; elsewhere it is enough that health falls or somebody
 * dies. The loops have an upper limit, so a fight that gets stuck fails instead of hanging.
 */
#include "battle/actions/CharacterBattle.h"
#include "battle/ai/AIController.h"
#include "battle/hits/BodyCollider.h"
#include "battle/movement/CharacterMovement.h"
#include "battle/stats/StatusManager.h"
#include "tests/battle/BeachTest.h"

namespace {

class FightTest : public BeachTest {
 protected:
  FightTest() : BeachTest(true) { hero->StatusManager->Damage().weapon = {.attack = 40, .min = 90, .max = 110}; }

  void SwitchAIsOn() {
    // Two rounds: both are initialized and have their first phase started before either is
    // enabled, so neither begins against an opponent that isn't ready.
    for (const Ref<Character>& character : {hero, crab}) {
      character->AiController->Initialize();
      Global::StartCoroutine(character->AiController->SelectFirstBattlePhase(false));
    }
    for (const Ref<Character>& character : {hero, crab}) SetEnabled(character->AiController, true);
  }
};

TEST_F(FightTest, LeftToTheirAIsHeroAndCrabFightUntilOneIsDead) {
  SwitchAIsOn();
  const int health = hero->Battle->HealthPoint();
  for (double seconds = 0; seconds < 120 && !hero->IsDead() && !crab->IsDead(); seconds += 0.1) Run(0.1);
  EXPECT_TRUE(crab->IsDead());
  EXPECT_LT(hero->Battle->HealthPoint(), health) << "the crab fought back";
}

// It can't reach him in time, so it runs at him. A blow ends that, and it doesn't stand there for the rest of the run.
TEST_F(FightTest, AMonsterThatIsThrownDownInItsRunFightsOn) {
  SwitchAIsOn();
  SetEnabled(hero->AiController, false);
  const Vector3 there = hero->Host()->Position(), here = crab->Host()->Position();
  AI::AIController& ai = *crab->AiController;
  // The hero is put at whichever of the two places is farther from the crab, so it has to run
  // again and again. Ends when it runs and uses a skill at once, or after 20 seconds.
  for (int i = 0; i < 200 && !(ai.IsRunLoopExecuting() && ai.IsSkillExecuting()); ++i) {
    const Vector3 at = crab->Host()->Position();
    hero->Host()->SetPosition(Distance(at, there) > Distance(at, here) ? there : here);
    Run(0.1);
  }
  ASSERT_TRUE(ai.IsRunLoopExecuting());
  crab->Battle->KnockBack({0, 0, 1}, 0.1f, 10, KnockBackMotionType::KnockDown, 0.5f, hero, false);
  Run(0.2);
  EXPECT_FALSE(ai.IsRunLoopExecuting());
}

// By its rows: powers of 0.8, 0.9 and 1.4, and the third blow throws.
TEST_F(FightTest, AComboStrikesThreeTimesAsItsRowsAndItsMotionsSay) {
  // Enough health to live through all blows, no critical hits, and a weapon whose minimum equals
  // its maximum: with luck out of play the damage of each blow can be compared exactly.
  crab->StatusManager->HPControl.Init(100000);
  crab->StatusManager->Damage().base.criticalResist = 1e9f;
  hero->StatusManager->Damage().weapon = {.attack = 40, .min = 100, .max = 100};
  hero->Host()->SetRotation({});
  hero->SetTargetCharacter(crab);
  std::vector<std::pair<double, int>> blows;
  for (double time = 0; time < 1.9; time += 0.02) {
    // Keeps the crab in reach, except while it is being thrown, which would otherwise be undone.
    if (crab->Battle->KnockBackVelocity == Vector3())
      crab->Host()->SetPosition(hero->Host()->Position() + Vector3{0, 0, 1.2f});
    const int before = crab->Battle->HealthPoint();
    // Let go after the third blow, so that no new combo begins.
    if (blows.size() < 3) hero->Battle->RunAttack("MeleeAttack", false);  // the button is held
    Run(0.02);
    const int taken = before - crab->Battle->HealthPoint();
    // The time is that of the start of the step, so a blow is noted up to 0.02 seconds early; the
    // tolerance of 0.15 covers that.
    if (taken > 0) blows.emplace_back(time, taken);
  }
  ASSERT_EQ(blows.size(), 3u);
  const auto damage = [&](float power) {
    return static_cast<int>(hero->StatusManager->GetFinalDamage(*crab->StatusManager, power, 0).Total());
  };
  constexpr std::pair<double, float> expected[] = {{0.2, 0.8f}, {0.7, 0.9f}, {1.35, 1.4f}};
  for (std::size_t i = 0; i < 3; ++i) {
    EXPECT_NEAR(blows[i].first, expected[i].first, 0.15);
    EXPECT_EQ(blows[i].second, damage(expected[i].second));
  }
}

// A blow that runs into its victim doesn't push on. Whoever walks then isn't held by it any more.
TEST_F(FightTest, AStruckBodyDoesNotKeepItsAttackerFromFollowing) {
  hero->Host()->SetRotation({});
  crab->Host()->SetPosition(hero->Host()->Position() + Vector3{0, 0, 2.4f});
  hero->SetTargetCharacter(crab);
  CharacterMovement& movement = *hero->Movement;
  // Sets up by hand what a blow leaves behind that ran into the crab: the body that was hit, and
  // root motion held back by it. Walking for half a second has to get past this.
  movement.ColliderHitBodyCollider = crab->Battle->TargetEnableBodyColliders()[0];
  hero->Battle->SetTargetBodyCollider(movement.ColliderHitBodyCollider);
  movement.ColliderHitLength = 0.6f;
  movement.IsRootMotionXZDisableStateByCollision = true;
  const float start = hero->Host()->Position().z;
  for (int i = 0; i < 25; ++i) {
    movement.Move({0, 0, 1}, 5, false);
    Run(0.02);
  }
  EXPECT_GT(hero->Host()->Position().z, start + 0.5f);
}

// The player only watches.
TEST_F(FightTest, ACompanionKeepsNearItsLeaderAndFightsForIt) {
  AddContent("Companions/Pelka", true);
  AddContent("Weapons/CompanionWeapon", true);
  IngameManager& battle = *Level::IngameManager();
  CharacterRequest request;
  request.id = 102;
  const auto given = Ask(request);
  RunUntil([&] { return given->count > 0; });
  const Ref<Character> pelka = given->character;
  // On the hero's side but at the far spawn point, so the companion starts more than 9 away and
  // has a way to go.
  Enter(pelka, CharacterTeam::BlueTeam, battle.RedTeamSpawnPoint);
  pelka->StatusManager->Damage().weapon = {.attack = 40, .min = 90, .max = 110};
  pelka->ParentCharacter = hero;
  battle.AllyCompanions = {pelka};
  // With no enemy left it can only follow. The lists take effect with UpdateAllCharacters, so that
  // call follows each change to them.
  battle.EnemySummons.clear();
  battle.UpdateAllCharacters();
  hero->AiController->Initialize();
  pelka->AiController->Initialize();
  Global::StartCoroutine(pelka->AiController->SelectFirstBattlePhase(false));
  SetEnabled(pelka->AiController, true);
  const auto distance = [&] { return Distance(pelka->Host()->Position(), hero->Host()->Position()); };
  EXPECT_GT(distance(), 9);
  Run(4);
  EXPECT_LT(distance(), 8.2f);
  // The leader is put 1 beside it, which is too close; within two seconds it has to make that more
  // than 1.7.
  hero->Host()->SetPosition(pelka->Host()->Position() + Vector3{1, 0, 0});
  Run(2);
  EXPECT_GT(distance(), 1.7f) << "it steps out of the way";

  battle.EnemySummons = {crab};
  battle.UpdateAllCharacters();
  // Up to 40 seconds, as the companion fights alone: the hero's AI is initialized but not enabled.
  for (int i = 0; i < 400 && !crab->IsDead(); ++i) Run(0.1);
  EXPECT_TRUE(crab->IsDead());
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
  // Up to 60 seconds of attacks. The crab is put back before each one, since blows may push it out
  // of reach.
  for (int i = 0; i < 3000 && !crab->IsDead(); ++i) {
    crab->Host()->SetPosition(hero->Host()->Position() + hero->Host()->Forward() * 1.2f);
    hero->Battle->RunAttack("MeleeAttack", false);
    Run(0.02);
  }
  EXPECT_TRUE(crab->IsDead());
  EXPECT_FALSE(hero->IsDead());
  // The last blow may take more than is left, yet health ends at exactly zero.
  EXPECT_EQ(crab->Battle->HealthPoint(), 0);
}

}  // namespace
