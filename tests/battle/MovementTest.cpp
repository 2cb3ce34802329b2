/*
 * Checks how orders to a character's Movement carry his body over a walled field: walking, jumps,
 * dodges, dashes, knockbacks, a boss's forced moves, changes of size and the return from outside.
 * An order starts a movement and the frames run after it carry it on, so a case gives an order,
 * runs some time and measures the place with a tolerance. Rules such as pauses, reach and being
 * bound are tested by orders that must be refused. The last case mixes orders at random and checks
 * the hero after every frame.
 */
#include "battle/movement/CharacterMovement.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/ai/AIController.h"
#include "battle/ai/BattlePhase.h"
#include "battle/animation/AnimatorHash.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/buffs/BuffManager.h"
#include "battle/character/CharacterKinds.h"
#include "battle/hits/BodyCollider.h"
#include "battle/movement/RepulsiveBodyCollider.h"
#include "battle/stats/StatusManager.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/Physics.h"
#include "tests/battle/BattlefieldTest.h"

namespace {

using MovementTest = BattlefieldTest;

float AngleBetween(const Ref<Character>& character, const Vector3& direction) {
  return Angle(character->Host()->Forward(), direction);
}

// The walk has no speed of its own: the order sets the animator's parameters, whose clips move the body.
TEST_F(MovementTest, AnOrderTurnsTheBodyAndItsAnimationWalks) {
  const Ref<Character> hero = Make({0, 0.1f, 0});
  Run(0.5);
  EXPECT_TRUE(hero->Movement->IsOnGround());
  const Vector3 start = hero->Host()->Position();
  // The height in the order is ignored: he turns towards plain x.
  hero->Movement->Move({1, 5, 0});
  world.RunFrame(1.0 / 60);
  // A frame of a sixtieth takes off a quarter of the angle that is left, so 67.5 of the 90 degrees
  // remain.
  EXPECT_NEAR(AngleBetween(hero, {1, 0, 0}), 90 * 0.75f, 0.1f);
  Run(0.3);
  EXPECT_NEAR(GetFloat(hero->Animation->BaseAnimator, AnimatorHash::ForwardSpeed), 1, 0.01f);
  Run(1);
  const Vector3 way = hero->Host()->Position() - start;
  // About 1.3 seconds have passed, which would make 6.6 metres at full speed from the first
  // moment.
  EXPECT_GT(way.x, 4);  // 5 a second, after a start
  EXPECT_LT(way.x, 6.5f);
  // The sideways drift comes from walking while he still turns.
  EXPECT_NEAR(way.z, 0, 0.8f);

  hero->Movement->StopMoving();
  Run(0.3);
  const Vector3 stop = hero->Host()->Position();
  hero->Movement->Rotate({-1, 0, 0});
  Run(0.5);
  EXPECT_LT(AngleBetween(hero, {-1, 0, 0}), 1);
  EXPECT_LT(Distance(stop, hero->Host()->Position()), 0.05f);

  // Whoever is bound takes no order to walk: IsMoving stays false and he keeps his place.
  hero->NewBuffManager->bindCount = 1;
  hero->Movement->Move({1, 0, 0});
  Run(0.5);
  EXPECT_FALSE(hero->Movement->IsMoving);
  EXPECT_LT(Distance(stop, hero->Host()->Position()), 0.05f);
}

TEST_F(MovementTest, JumpsDodgesAndDashes) {
  const Ref<Character> hero = Make({0, 0.1f, 0});
  CharacterMovement& movement = *hero->Movement;
  Run(0.5);
  movement.Jump(0, 0);
  movement.Move({0, 0, 1});
  movement.TakeOff();
  // Checked before any frame runs, so nothing has slowed him yet: 22 upwards and 10 along the
  // ordered direction.
  EXPECT_EQ(movement.Velocity, Vector3(0, 22, 10));
  EXPECT_TRUE(movement.IsFlying());
  // In the air a dodge is refused.
  movement.Dodge();
  EXPECT_FALSE(movement.IsDodgeState());
  // A small speed upwards replaces the high jump and makes the flight short. The tenth of a second
  // keeps the wait from ending on the ground he started from.
  movement.Velocity = {0, 2, 0};
  Run(0.1);
  RunUntil([&] { return movement.IsOnGround(); });
  EXPECT_FALSE(movement.IsFlying());

  movement.Move({1, 0, 0});
  movement.Dodge();
  EXPECT_TRUE(movement.IsDodgeState());
  EXPECT_LT(AngleBetween(hero, {1, 0, 0}), 0.1f);
  Run(0.6);
  EXPECT_FALSE(movement.IsDodgeState());
  movement.Dodge();  // a second lies between two
  EXPECT_FALSE(movement.IsDodgeState());
  // 0.6 and 0.5 make 1.1 seconds since the first dodge, so the pause is over and the next one is
  // taken.
  Run(0.5);
  movement.Dodge();
  EXPECT_TRUE(movement.IsDodgeState());
  Run(1);

  movement.StopMoving();
  hero->Host()->SetPosition({0, 0.05f, -4});
  Run(0.1);
  // 10 metres a second for half a second are 5 metres: from z -4 to z 1.
  movement.Dash({0, 0, 1}, 10, 0.5f);
  Run(0.6);
  EXPECT_FALSE(movement.IsDashState());
  EXPECT_NEAR(hero->Host()->Position().z, 1, 0.4f);

  const Ref<Character> crab = Make<MonsterCharacter>({0, 0.1f, 6}, CharacterTeam::RedTeam);
  hero->SetTargetCharacter(crab);
  hero->AiController = nullptr;  // which would measure the distance itself
  const struct {
    float distance, speed, time;
    bool dashes;
  } cases[] = {{1.9f, 10, 0.5f, false}, {4, 10, 0.5f, true}, {5.1f, 10, 0.5f, false}, {4, 10, 0, false}};
  for (const auto& test : cases) {
    hero->Battle->TargetDistance = test.distance;
    movement.TargetDash(test.speed, test.time);
    EXPECT_EQ(movement.IsDashState(), test.dashes) << test.distance;
    // Longer than the dash of 0.5 seconds, so that no case starts in the dash of the one before.
    Run(0.7);
  }
}

// Who runs into an enemy is pushed back and aims at him; an attack doesn't push on through him.
TEST_F(MovementTest, BodiesAreInTheWay) {
  const Ref<Character> hero = Make({0, 0.1f, 0});
  const Ref<Character> crab = Make<MonsterCharacter>({0, 0.1f, 3}, CharacterTeam::RedTeam);
  Run(0.1);
  hero->Change(MotionCount::Attack, 1);
  hero->Movement->Move({0, 0, 1});
  bool wasStopped = false;
  for (int i = 0; i < 100; ++i) {
    world.RunFrame(0.02);
    // The flag may be up in some frames only, so it is gathered over all 100 of them.
    wasStopped |= hero->Movement->IsRootMotionXZDisableStateByCollision;
    EXPECT_GT(Distance(hero->Host()->Position(), crab->Host()->Position()), 0.9f);
  }
  EXPECT_TRUE(wasStopped);
  EXPECT_EQ(hero->TargetCharacter(), crab);
  hero->Movement->Move({0, 0, -1});
  Run(1);
  EXPECT_FALSE(hero->Movement->IsRootMotionXZDisableStateByCollision);

  // 6 metres a second for 0.1 seconds make 0.6 metres; braking by 20 then takes 6 * 6 / (2 * 20) =
  // 0.9 more, the sum expected below.
  crab->Battle->KnockBack({0, 0, 6}, 0.1f, 20, KnockBackMotionType::None, 0, hero, false);
  const float before = crab->Host()->Position().z;
  Run(1);
  EXPECT_NEAR(crab->Host()->Position().z - before, 0.6f + 0.9f, 0.25f);  // at full speed, then braked
  EXPECT_EQ(crab->Battle->KnockBackVelocity, Vector3());
}

TEST_F(MovementTest, ARepulsiveBodyPushesEnemiesOnly) {
  const Ref<Character> boss = Make<MonsterCharacter>({0, 0.1f, 0}, CharacterTeam::RedTeam);
  const Ref<SceneObject> shell = SceneObject::Create("Shell", boss->Host());
  shell->SetLocalPosition({0, 1, 0});
  shell->Add<SphereCollider>()->radius = 2;
  shell->Add<RepulsiveBodyCollider>()->InitializeForIngame();
  const Ref<Character> hero = Make({0, 0.1f, 4}), other = Make<MonsterCharacter>({0, 0.1f, -4}, CharacterTeam::RedTeam);
  hero->Movement->Move({0, 0, -1});
  other->Movement->Move({0, 0, 1});
  bool isPushed = false;
  for (int i = 0; i < 100; ++i) {
    world.RunFrame(0.02);
    isPushed |= Length(hero->Movement->CollisionHitBackVelocity()) > 9;
    // The companion of the boss gets no push in any frame, though he walks against the same shell;
    // he too ends up outside it.
    EXPECT_EQ(other->Movement->CollisionHitBackVelocity(), Vector3());
  }
  EXPECT_TRUE(isPushed);
  EXPECT_GT(hero->Host()->Position().z, 1.8f);
  EXPECT_LT(other->Host()->Position().z, -1.8f);
}

TEST_F(MovementTest, ForcedMovesFindTheirTargets) {
  const Ref<Character> boss = Make<MonsterCharacter>({0, 0.1f, 0}, CharacterTeam::RedTeam);
  const Ref<Character> near = Make({0, 0.1f, 3}), far = Make({0, 0.1f, -6});
  // These two lines make the targets differ in every respect asked for: one is 3 metres away, a
  // Range character with less health, the other 6 metres away with his health untouched.
  near->characterClass = CharacterClass::Range;
  near->Battle->SetHealthPoint(50);
  boss->AiController->CurrentBattlePhase = std::make_shared<AI::BattlePhase>();
  AI::BattlePhase& phase = *boss->AiController->CurrentBattlePhase;
  // Without time to gather speed, each move can end within the 1.2 seconds it is given.
  phase.forceMoveAccelTime = 0;
  const struct {
    ForceMoveTargetType type;
    Vector3 place;
  } cases[] = {
      {ForceMoveTargetType::Near1EnemyPosition, {0, 0, 3}}, {ForceMoveTargetType::Near2EnemyChase, {0, 0, -6}},
      {ForceMoveTargetType::Far1EnemyPosition, {0, 0, -6}}, {ForceMoveTargetType::MinHp1EnemyPosition, {0, 0, 3}},
      {ForceMoveTargetType::MaxHp1EnemyChase, {0, 0, -6}},  {ForceMoveTargetType::RangeEnemyPosition, {0, 0, 3}},
      {ForceMoveTargetType::LevelAnchor2, {-7, 0, 0}}};
  SetActive(near, false);  // their bodies are not in the way
  SetActive(far, false);
  Run(0.1);
  for (const auto& test : cases) {
    phase.forceMoveTargetType = test.type;
    // Near and far are measured from the boss, so each case has to start from the middle again.
    boss->Host()->SetPosition({0, 0.05f, 0});
    boss->Set(MotionCount::ForceMove, 1);
    Run(1.2);
    EXPECT_LT(Distance(Vector3{boss->Host()->Position().x, 0, boss->Host()->Position().z}, test.place), 0.3f)
        << static_cast<int>(test.type);
    // Back to 0, so that the next case begins a new move with its own target.
    boss->Set(MotionCount::ForceMove, 0);
  }
}

TEST_F(MovementTest, SizesChangeWithinASecond) {
  const Ref<Character> crab = Make<MonsterCharacter>({0, 0.1f, 0});
  crab->Movement->SetScaleRatioTransition(2);
  Run(0.1);
  EXPECT_LT(crab->Movement->CurrentScaleRatio, 1);  // it crouches first
  Run(1);
  EXPECT_EQ(crab->Host()->LocalScale(), Vector3(2, 2, 2));
  crab->Movement->SetScaleRatioTransition(1);
  Run(0.5);
  // An even change would stand at 1.5 after half a second; this one follows a curve and is still
  // near 1.75.
  EXPECT_NEAR(crab->Movement->CurrentScaleRatio, 1.75f, 0.05f);
}

TEST_F(MovementTest, WhoIsSentOutsideComesBack) {
  const Ref<Character> hero = Make({0, 0.1f, 0});
  Run(0.3);
  // A tenth of a second is far too short to walk back, so he has to be put back, both from beyond
  // the wall and from below the ground.
  hero->Host()->SetPosition({0, 0.05f, 40});
  Run(0.1);
  EXPECT_LE(Length(hero->Host()->Position()), 11.1f);
  hero->Host()->SetPosition({0, -5, 0});
  Run(0.1);
  EXPECT_GE(hero->Host()->Position().y, -0.1f);
}

TEST_F(MovementTest, TenRandomMinutesStayInsideAndOutOfWalls) {
  const Ref<SceneObject> rock = SceneObject::Create("Rock");
  rock->SetPosition({4, 1, 0});
  rock->SetLayer(LayerNumber("Wall"));
  rock->Add<BoxCollider>()->size = {2, 4, 2};
  // The size was written straight into the field, so the collider is told of it. The rock now
  // spans x 3 to 5, z -1 to 1 and reaches up to y 3, the box that the last check in the loop keeps
  // free.
  rock->Get<BoxCollider>()->Changed();
  const Ref<Character> hero = Make({0, 0.1f, 0});
  const Ref<Character> friendly = Make({-3, 0.1f, 0});
  const Ref<Character> crab = Make<MonsterCharacter>({0, 0.1f, 5}, CharacterTeam::RedTeam);
  // A fixed seed gives the same orders in each run, so the frame number printed by a failure can
  // be found again.
  Random random(7);
  const auto direction = [&] {
    const float angle = random.Between(0.0f, 360.0f);
    return FromEuler({0, angle, 0}) * Vector3{0, 0, 1};
  };
  float furthest = 0, way = 0;
  Vector3 last = hero->Host()->Position();
  // 600 seconds of 30 frames, with new orders every 20 frames, which is every two thirds of a
  // second.
  for (int frame = 0; frame < 600 * 30; ++frame) {
    CharacterMovement& movement = *hero->Movement;
    if (frame % 20 == 0) {
      movement.Move(direction());
      switch (random.Between(0, 8)) {
        case 0:
          movement.Dodge();
          break;
        case 1:
          movement.Dash(direction(), 20, 0.4f);
          break;
        case 2:
          movement.Jump(5, 4);
          movement.TakeOff();
          break;
        case 3:
          hero->Battle->KnockBack(direction() * 25, 0.2f, 50, KnockBackMotionType::None, 0, crab, false);
          // 5 metres at full speed and 25 * 25 / (2 * 50) = 6.25 while braking: enough to throw
          // him from the middle past the wall if nothing held him.
          break;
        default:
          break;
      }
      friendly->Movement->Move(direction());
      crab->Movement->Move(direction());
    }
    world.RunFrame(1.0 / 30);
    const Vector3 place = hero->Host()->Position();
    // exchange stores the new place and returns the one of the frame before, so the steps add up
    // to the way.
    way += Distance(place, std::exchange(last, place));
    furthest = std::max(furthest, Length(Vector3{place.x, 0, place.z}));
    // ASSERT ends the test at the first bad frame; otherwise one escape could fill the output with
    // thousands of failures.
    ASSERT_GT(place.y, -0.15f) << frame;
    ASSERT_LE(furthest, 10.5f) << frame;  // the boundary's corners
    ASSERT_FALSE(std::abs(place.x - 4) < 1 && std::abs(place.z) < 1 && place.y < 3) << frame;
  }
  // Guards against an empty success: a hero who stood still would pass all the checks above. He
  // must have come close to the wall and have covered more than a kilometre.
  EXPECT_GT(furthest, 9);
  EXPECT_GT(way, 1000);
}

}  // namespace
