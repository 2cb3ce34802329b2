#include "battle/actions/CharacterBattle.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/appearance/TrailEffect.h"
#include "battle/hits/AttackCollider.h"
#include "battle/movement/CharacterMovement.h"
#include "core/SoundObject.h"
#include "tests/battle/BeachTest.h"

namespace {

class LooksTest : public BeachTest {
 protected:
  LooksTest() : BeachTest(true) {}
};

TEST_F(LooksTest, ABladeLeavesATrailWhileItsBlowFalls) {
  const Ref<AttackCollider> sabre = hero->Battle->UsingWeaponInfos[2]->WeaponAttackCollider;
  hero->Battle->RunAttack("MeleeAttack", true);
  EXPECT_FALSE(sabre->trailEffect->IsActive());
  RunUntil([&] { return sabre->trailEffect->IsActive(); });
  EXPECT_TRUE(sabre->trailEffect->Host()->Get<AudioSource>()->IsPlaying());
  Run(1.5);
  EXPECT_FALSE(sabre->trailEffect->IsActive());
}

TEST_F(LooksTest, FeetAreHeard) {
  const auto isHeard = [] {
    return std::ranges::any_of(FindAllInScenes<RandomSound>(),
                               [](const auto& step) { return step->Host()->template Get<AudioSource>()->IsPlaying(); });
  };
  Run(1);
  EXPECT_FALSE(isHeard());
  RunUntil([&] {
    hero->Movement->Move(hero->Host()->Forward());
    return isHeard();
  });
}

TEST_F(LooksTest, EventsOfClipsActByTheirNames) {
  hero->Animation->OnAnimationEvent("Die,1");  // no event has this name
  hero->Animation->OnAnimationEvent1String("ActivateTrail");
  hero->Animation->OnAnimationEvent1Float("SetProvokeRotatingTime,2.5");
  EXPECT_FALSE(hero->IsDead());
  EXPECT_FLOAT_EQ(hero->Battle->ProvokeRotatingRemainTime, 2.5f);
  hero->Animation->OnAnimationEvent1Float("SetProvokeRotatingTime,soon");
  EXPECT_FLOAT_EQ(hero->Battle->ProvokeRotatingRemainTime, 0);
  hero->Animation->OnAnimationEvent("Die");
  EXPECT_TRUE(hero->IsDead());
}

}  // namespace
