/*
 * Tests single characters without a whole battle: their motion counts, whether they can be aimed
 * at, how they hold a target, what becomes of their bodies and how their states change. Make()
 * puts a character of the wanted kind on an object of its own. The tests then change it directly
 * and, where time matters, run the world for a while.
 */
#include "battle/actions/CharacterBattle.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/character/CharacterKinds.h"
#include "battle/character/StateManager.h"
#include "battle/movement/CharacterMovement.h"
#include "battle/stats/StatusManager.h"
#include "tests/battle/BattleTest.h"

namespace {

class CharacterTest : public BattleTest {
 protected:
  template <class Kind = PlayerMeleeCharacter>
  static Ref<Character> Make(CharacterTeam team = CharacterTeam::BlueTeam) {
    const Ref<SceneObject> host = SceneObject::Create("Somebody");
    const Ref<Character> character = host->Add<Kind>();
    character->characterTeam = team;
    // Without hit points the character would count as dead, and nobody could aim at it.
    character->StatusManager->HPControl.Init(100);
    return character;
  }
};

// The animator of a character that is switched off never leaves the state that it was in.
TEST_F(CharacterTest, AnAttackThatWasBrokenOffLeavesNoCounts) {
  const Ref<Character> character = Make();
  for (const MotionCount count : {MotionCount::Attack, MotionCount::Skill, MotionCount::CharacterControllerDisable}) {
    // Raised by two, so that taking back a single step wouldn't be enough to reach zero.
    character->Change(count, 2);
  }
  EXPECT_TRUE(character->Is(MotionCount::Attack));
  SetActive(character, false);
  SetActive(character, true);
  // Goes through every kind of count, not just the three that were raised, so a new one is covered
  // as soon as it stands before Count.
  for (int i = 0; i < static_cast<int>(MotionCount::Count); ++i) {
    EXPECT_EQ(character->CountOf(static_cast<MotionCount>(i)), 0);
  }
}

TEST_F(CharacterTest, WhoCanBeAimedAt) {
  const Ref<Character> character = Make<MonsterCharacter>();
  EXPECT_TRUE(character->IsAbleTargetting());
  // A monster of a wave can't be aimed at until its setup is reported as done.
  character->isWaveMonster = true;
  EXPECT_FALSE(character->IsAbleTargetting());
  character->isWaveMonsterInitOk = true;
  character->Change(MotionCount::TargetDisable, 1);
  EXPECT_FALSE(character->IsAbleTargetting());
  // The counts are balanced: each raise needs its own step back before the character can be aimed
  // at again.
  character->Change(MotionCount::TargetDisable, -1);
  EXPECT_TRUE(character->IsAbleTargetting());
  character->Battle->SetHealthPoint(0);
  EXPECT_FALSE(character->IsAbleTargetting());
}

TEST_F(CharacterTest, ATargetThatIsHeldStays) {
  const Ref<Character> character = Make(), other = Make<MonsterCharacter>();
  character->Battle->RemainTargetFixTime = 1;
  character->SetTargetCharacter(other);
  // While the time runs, a new target is refused even though there was none before.
  EXPECT_FALSE(character->TargetCharacter());
  character->Battle->RemainTargetFixTime = 0;
  character->SetTargetCharacter(other);
  EXPECT_EQ(character->CameraTargetCharacter(), other);
}

// A monster's body lies for ten seconds, unless it has been called back to life.
TEST_F(CharacterTest, ADeadMonsterGoesAndARevivedOneStays) {
  const Ref<Character> dead = Make<MonsterCharacter>(), revived = Make<MonsterCharacter>();
  dead->Battle->Die();
  revived->Battle->Die();
  Run(5);
  revived->InitializeForIngame();
  // Eleven seconds have passed since both deaths, more than the ten that a body lies. The revival
  // came after five, so the removal that was already due must not hit the revived one.
  Run(6);
  EXPECT_FALSE(dead->Host()->IsActiveSelf());
  EXPECT_TRUE(revived->Host()->IsActiveSelf());
}

TEST_F(CharacterTest, StatesComeToAnEndAndRefuseWhatDoesntFit) {
  using Tolvane::FSM::StateType;
  const Ref<Character> character = Make();
  auto& states = *character->StateManager;
  states.Transition(StateType::Follow);
  states.Transition(StateType::Dodge);  // only following itself leads there
  EXPECT_EQ(states.Current().Type, StateType::Follow);
  // There is nobody to follow, so the state ends by itself and falls back to Idle.
  Run(0.1);
  EXPECT_EQ(states.Current().Type, StateType::Idle);
  // Death is forced here, and an ordinary transition doesn't lead out of it.
  states.ForcedTransition(StateType::Dead);
  states.Transition(StateType::Move);
  EXPECT_EQ(states.Current().Type, StateType::Dead);
}

}  // namespace
