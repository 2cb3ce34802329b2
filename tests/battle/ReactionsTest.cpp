/*
 * Checks what a blow sets off beside the loss of health: flights, stuns, being carried,
 * staggering, death and revival, and the messages between the clients of a room. The tests call
 * the battle component of the hero or the crab directly and let frames pass until motion counts
 * and states show the result. For rooms, FakeRoomCharacter notes what would be sent to others, and
 * RemoteActions plays the part of what arrives from them. Both ways end in the same battle
 * component, so the tests also check that an incoming action isn't sent out again.
 */
#include "battle/actions/Attack.h"
#include "battle/actions/RemoteActions.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/buffs/BuffManager.h"
#include "battle/hits/AttackCollider.h"
#include "battle/level/IngameSetting.h"
#include "battle/movement/CharacterMovement.h"
#include "battle/stats/StatusManager.h"
#include "engine/physics/CharacterController.h"
#include "tests/battle/BeachTest.h"
#include "tests/battle/FakeRoom.h"

namespace {

// What hits do to a character beside the bare damage.
class ReactionsTest : public BeachTest {
 protected:
  ReactionsTest() : BeachTest(true) {
    // The hero looks along +z with the crab 1.2 metres in front of him.
    hero->Host()->SetRotation({});
    crab->Host()->SetPosition(hero->Host()->Position() + Vector3{0, 0, 1.2f});
    Run(1);  // it has landed
  }
  // The battle type isn't a part of the fixture, so the tutorial's has to be undone for the tests
  // that follow.
  ~ReactionsTest() override { CurrentIngameSetting().IngameBattleType = IngameBattleType::None; }

  // A plain blow. The damage counts in whole points, rounded down: 12.9 takes 12.
  void Hurt(const Ref<Character>& victim, const Ref<Character>& attacker, float damage) {
    victim->Battle->Damage(attacker, damage, 0, {}, false, true, true);
  }
};

TEST_F(ReactionsTest, AThrownCharacterFliesLiesAndGetsUpAgain) {
  CharacterBattle& battle = *crab->Battle;
  crab->Movement->mass = 2;
  battle.KnockBack({0, 8, 10}, 0.2f, 4, KnockBackMotionType::FlyBack, 0.6f, hero, true);
  // A mass of 2 halves the push of (0, 8, 10) to (0, 4, 5). The part along the ground becomes the
  // knock-back velocity, and the upward part goes to the movement.
  EXPECT_EQ(battle.KnockBackVelocity, (Vector3{0, 0, 5}));
  EXPECT_FLOAT_EQ(crab->Movement->Velocity.y, 4);
  EXPECT_FLOAT_EQ(battle.KnockBackDamping, 10);
  const float place = crab->Host()->Position().z;
  Run(0.2);
  EXPECT_TRUE(crab->Is(MotionCount::Down) && battle.IsKnockBackState());
  EXPECT_FALSE(battle.IsEnableAttack());
  RunUntil([&] { return crab->Is(MotionCount::DownIdle); });
  EXPECT_GT(crab->Host()->Position().z, place + 0.8f);
  double lying = 0;
  // Measures in steps of one frame how long the crab lies. The limit of 5 seconds ends the loop if
  // it never gets up.
  for (; crab->Is(MotionCount::DownIdle) && lying < 5; lying += 0.02) Run(0.02);
  // 0.6 is the lying time passed to KnockBack above; the tolerance leaves room for the motions
  // around it.
  EXPECT_NEAR(lying, 0.6, 0.25);
  RunUntil([&] { return battle.IsEnableAttack(); });
  EXPECT_EQ(battle.KnockBackVelocity, Vector3());
}

TEST_F(ReactionsTest, SomeStandFirm) {
  // Tells whether a push leaves a velocity at once, without running a frame. The velocity is
  // cleared before and taken out afterwards, so no case can pass or fail because of the one
  // before.
  const auto isPushed = [&](const Ref<Character>& victim, KnockBackMotionType motion, const Ref<Character>& attacker) {
    victim->Battle->KnockBackVelocity = {};
    victim->Battle->KnockBack({3, 0, 0}, 0, 10, motion, 0, attacker, true);
    return SquaredLength(std::exchange(victim->Battle->KnockBackVelocity, {})) > 0;
  };
  EXPECT_TRUE(isPushed(crab, KnockBackMotionType::None, hero));
  EXPECT_FALSE(isPushed(hero, KnockBackMotionType::None, hero)) << "players don't shove each other";
  EXPECT_TRUE(isPushed(hero, KnockBackMotionType::KnockBack, crab));
  crab->Battle->isKnockBackImmune = true;
  EXPECT_FALSE(isPushed(crab, KnockBackMotionType::KnockBack, hero));
  crab->Battle->isKnockBackImmune = false;
  crab->Movement->IsFixture = true;
  EXPECT_FALSE(isPushed(crab, KnockBackMotionType::KnockBack, hero));
}

TEST_F(ReactionsTest, AVictimIsCarriedAndThrownInTheEnd) {
  const Ref<AttackCollider> claw = crab->Battle->FindBareHandAttackCollider("Claw");
  const auto attack = crab->Battle->Attacks.front();
  // The grip lasts half a second: after 0.3 seconds the hero still hangs on the claw, and after
  // 0.6 he is free.
  attack->Info->hitAttachTime = 0.5f;
  attack->Info->knockBackPower = 3;
  claw->SetCurrentAttack(attack);
  hero->Battle->HitAttach(*claw);
  ASSERT_TRUE(hero->Battle->IsHitAttachedState());
  EXPECT_TRUE(hero->Host()->IsBelow(*crab->Host()));
  EXPECT_FALSE(hero->Battle->IsActionEnableState());
  // The crab goes 4 metres away. A hero who stayed behind would be further from it than the 2.5
  // metres allowed below.
  crab->Host()->SetPosition(crab->Host()->Position() + Vector3{4, 0, 0});
  Run(0.3);
  EXPECT_LT(Distance(hero->Host()->Position(), crab->Host()->Position()), 2.5f);
  Run(0.3);
  EXPECT_FALSE(hero->Battle->IsHitAttachedState() || hero->Host()->Parent());
  // A released hero needs his own collision back, or he couldn't walk again.
  EXPECT_TRUE(hero->Movement->CharacterController()->IsActiveAndEnabled());

  hero->Battle->HitAttach(*claw);
  crab->Battle->Die();
  // No frame runs between the death and this check, so Die itself has to let go of the victim.
  EXPECT_FALSE(hero->Battle->IsHitAttachedState()) << "its carrier has let go";

  crab->Battle->Revive(100);
  // HitAttach is given the collider and not the attack, so the claw has to hold its attack before
  // it grips.
  claw->SetCurrentAttack(attack);
  hero->Battle->HitAttach(*claw);
  ASSERT_TRUE(hero->Battle->IsHitAttachedState());
  // An object's children are destroyed together with it. The hero hangs below the crab here and
  // has to be taken off before it goes.
  characters().DestroyMonster(crab);
  Run(0.04);
  EXPECT_TRUE(hero) << "it doesn't go with its carrier";
}

TEST_F(ReactionsTest, AStunnedCharacterCanDoNothing) {
  using namespace Tolvane::NewBuff;
  const auto stun = BuffInfoHelper::Create(crab, 6);
  stun->caster = hero;
  ASSERT_EQ(crab->NewBuffManager->AddBuff(stun), Result::Sucess);
  Run(0.1);
  // The stun has to reach the animator too, or the crab would be helpless without looking so.
  EXPECT_TRUE(crab->Battle->IsStunState() && GetBool(crab->Animation->BaseAnimator, NameHash("IsStunState")));
  EXPECT_FALSE(crab->Battle->IsEnableAttack() || crab->Battle->IsEnableUseSkill({}));
  Run(2.2);
  EXPECT_FALSE(crab->Battle->IsStunState());
  // The crab may need some more time after the stun before it can attack, so this waits and
  // doesn't expect it at once.
  RunUntil([&] { return crab->Battle->IsEnableAttack(); });
}

TEST_F(ReactionsTest, SomeSkillsLeaveTheirUserStaggeringUntilItIsHurtEnough) {
  CharacterBattle& battle = *crab->Battle;
  battle.SetMaxGroggyHealthPoint(100);
  battle.InitializeBattleState();
  // The second number is the share of the full health that ends the staggering. The blow below
  // takes 0.12 of it and so exceeds 0.1.
  battle.SetSkillEndGroggyInfo(5, 0.1f);
  battle.ActivateSkillEndGroggy();
  Run(0.5);
  EXPECT_TRUE(battle.IsGroggyLoopState() && crab->Is(MotionCount::Groggy));
  Hurt(crab, hero, static_cast<float>(battle.MaxHealthPoint()) * 0.12f);
  Run(0.1);
  EXPECT_FALSE(battle.IsGroggyLoopState());
  // Having been broken out of once, the limit has risen from 100 to 110.
  EXPECT_EQ(battle.MaxGroggyHealthPoint(), 110);
}

// ---- Health

// Notes the numbers that would rise.
class FakeNumbers : public Component, public TextEffects {
 public:
  std::vector<std::string> texts;
  void AddTextEffect(TextEffectType type, const std::string& text, const Vector3&, bool, bool) override {
    // Notes the type's number and then the text, as in "1 1,034".
    texts.push_back(fmt::format("{} {}", static_cast<int>(type), text));
  }
  void AddTextBuffEffect(TextEffectType, const std::string&, const Ref<Character>&, bool) override {}
};

TEST_F(ReactionsTest, DamageAndHealingAreCountedAndShown) {
  RegisterComponent<FakeNumbers, Component, TextEffects>();
  const auto numbers = SceneObject::Create("Numbers")->Add<FakeNumbers>();
  CurrentIngameSetting().TextEffectManager = numbers->Host()->Get<TextEffects>();
  crab->StatusManager->HPControl.Init(2000);
  // 1234.9 counts as 1234 and leaves 766 of 2000. The 200 are a part of it with a number of their
  // own, so 1,034 and 200 are shown.
  crab->Battle->Damage(hero, 1234.9f, 200, {}, true, true, true);
  EXPECT_EQ(crab->Battle->HealthPoint(), 766);
  hero->Battle->Damage(crab, 10, 0, {}, false, true, true);
  // The hero lacks 10 points. The number shown is the full +50, but just 10 count as valid
  // healing.
  hero->Battle->Heal(hero, 50, false);
  Hurt(crab, hero, 1000);
  EXPECT_TRUE(crab->IsDead());
  EXPECT_EQ(numbers->texts, (std::vector<std::string>{"1 1,034", "2 200", "0 -10", "4 +50", "0 1,000"}));
  // Taken damage is the plain sum, 1234 + 1000. Valid damage ends with the health that was left:
  // 1234 + 766 = 2000.
  EXPECT_FLOAT_EQ(crab->tally.TakenDamageSum, 2234);
  EXPECT_FLOAT_EQ(crab->tally.ValidTakenDamageSum, 2000);
  EXPECT_FLOAT_EQ(hero->tally.ValidGivenDamageSum, 2000);
  EXPECT_FLOAT_EQ(hero->tally.ValidTakenHealSum, 10);
  EXPECT_EQ(hero->tally.KoCount, 1);
  EXPECT_EQ(crab->HitCount, 2);
  Hurt(crab, hero, 5);
  EXPECT_EQ(crab->HitCount, 2) << "a dead body";
}

TEST_F(ReactionsTest, TheTutorialSparesThePlayer) {
  CurrentIngameSetting().IngameBattleType = IngameBattleType::Tutorial;
  const int whole = hero->Battle->HealthPoint();
  // A blow of three quarters of the health is swallowed whole, while a quarter gets through.
  Hurt(hero, crab, static_cast<float>(whole) * 0.75f);
  EXPECT_EQ(hero->Battle->HealthPoint(), whole);
  Hurt(hero, crab, static_cast<float>(whole) * 0.25f);
  EXPECT_LT(hero->Battle->HealthPoint(), whole);
}

TEST_F(ReactionsTest, TheDeadFallAndCanLiveAgain) {
  // The hero dies 2 metres up in the air. His CharacterController is off from then on, and he
  // still has to come down to the ground.
  hero->Host()->SetPosition(hero->Host()->Position() + Vector3{0, 2, 0});
  hero->Battle->Die();
  EXPECT_FALSE(hero->Movement->CharacterController()->IsActiveAndEnabled());
  Run(1.5);
  EXPECT_LT(hero->Host()->Position().y, 0.6f);
  EXPECT_TRUE(hero->Is(MotionCount::TargetDisable));
  hero->Battle->Revive(100);
  EXPECT_EQ(hero->Battle->HealthPoint(), 100);
  // A revival begins the tally anew.
  EXPECT_FLOAT_EQ(hero->tally.TakenDamageSum, 0);
  // Getting up takes time. The next blow and the second death are meant for a hero who is fully
  // back.
  RunUntil([&] { return hero->Battle->IsEnableAttack() && !hero->Is(MotionCount::TargetDisable); });
  Hurt(hero, crab, 20);
  EXPECT_EQ(hero->Battle->HealthPoint(), 80);
  hero->Battle->Die();
  Run(0.3);
  EXPECT_TRUE(hero->Is(MotionCount::TargetDisable)) << "it falls a second time";
}

// ---- Several players

TEST_F(ReactionsTest, OneClientDecidesAHitAndTellsTheOthers) {
  const int whole = crab->Battle->HealthPoint();
  // The hero belongs to this client and the crab to another one, as the last argument says.
  FakeRoomCharacter& ourHero = FakeRoomCharacter::Join(hero, 1, true);
  FakeRoomCharacter& theirCrab = FakeRoomCharacter::Join(crab, 2, false);
  Hurt(crab, hero, 12.9f);
  // The message carries the damage in whole points and the health that is left after it.
  EXPECT_EQ(theirCrab.sent, std::vector{fmt::format("damage 12 {}", whole - 12)});
  // Without an attacker of ours this client has no say about their crab, so its health stays as it
  // was.
  Hurt(crab, nullptr, 5);
  EXPECT_EQ(crab->Battle->HealthPoint(), whole - 12);
  Hurt(hero, crab, 7);
  EXPECT_EQ(ourHero.sent.size(), 1u) << "the victim's client decides about a monster's blow";
  ourHero.sent.clear();

  crab->Battle->KnockBack({0, 0, 6}, 0.2f, 4, KnockBackMotionType::KnockBack, 0, hero, true);
  // The attacker's client tells about a push, so the message leaves through the hero, while the
  // damage left through the crab.
  EXPECT_EQ(ourHero.sent, std::vector<std::string>{"reaction 2 1 (0, 0, 6) 10"});
  hero->Battle->KnockBack({0, 0, 6}, 0.2f, 4, KnockBackMotionType::KnockBack, 0, crab, true);
  EXPECT_EQ(hero->Battle->KnockBackVelocity, Vector3()) << "the crab's client will tell";
}

TEST_F(ReactionsTest, WhatOthersTellIsAppliedUnlessItMakesNoSense) {
  FakeRoomCharacter& theirCrab = FakeRoomCharacter::Join(crab, 2, false);
  CharacterBattle& battle = *crab->Battle;
  const int whole = battle.HealthPoint();
  const float never = std::numeric_limits<float>::quiet_NaN();
  // None of the calls up to the stun may have an effect: negative or endless numbers, motions,
  // skills and parts that don't exist. The health, velocity and buffs are compared after the last
  // of them.
  RemoteActions::Damage(crab, nullptr, -50, 0, {}, false, true);
  RemoteActions::Damage(crab, nullptr, 50, 0, {never, 0, 0}, false, true);
  RemoteActions::Heal(crab, hero, 10, -1);
  RemoteActions::Reaction(crab, 1, {never, 0, 0}, 0, 10, 0);
  // The number itself is finite, but its square is too large for a float.
  RemoteActions::Reaction(crab, 1, {std::numeric_limits<float>::max(), 0, 0}, 0, 10, 0);
  RemoteActions::Reaction(crab, 6, {1, 0, 0}, 0, 10, 0);
  RemoteActions::UseSkill(crab, -1);
  RemoteActions::UseSkill(crab, 99);
  RemoteActions::PartBodySelfDamage(crab, 99, 1);
  RemoteActions::ApplySkillEffect(hero, -1, crab, {123456, 6});  // a stun has a message of its own
  EXPECT_EQ(battle.HealthPoint(), whole);
  EXPECT_EQ(battle.KnockBackVelocity, Vector3());
  EXPECT_TRUE(crab->NewBuffManager->BuffList().empty());

  RemoteActions::Damage(crab, hero, 20, 0, {}, false, true);
  EXPECT_EQ(battle.HealthPoint(), whole - 20);
  // The last argument is the health after the healing, and it wins over the sum: whole - 20 + 5
  // would be whole - 15.
  RemoteActions::Heal(crab, hero, 5, whole - 3);
  EXPECT_EQ(battle.HealthPoint(), whole - 3);
  RemoteActions::Reaction(crab, 1, {0, 1, 5}, 0.1f, 4, 0);
  // As with a local push, the upward part isn't in the knock-back velocity.
  EXPECT_EQ(battle.KnockBackVelocity, (Vector3{0, 0, 5}));
  EXPECT_FLOAT_EQ(battle.KnockBackDamping, 4);
  RemoteActions::AddStun(hero, crab, 6);
  EXPECT_TRUE(battle.IsStunState());
  RemoteActions::RemoveStun(crab);
  // The removal shows after the buffs have had a frame or two to run.
  Run(0.04);
  EXPECT_FALSE(battle.IsStunState());
  RemoteActions::MaxHp(crab, whole + 100);
  EXPECT_EQ(battle.MaxHealthPoint(), whole + 100);
  RemoteActions::Death(crab);
  EXPECT_TRUE(crab->IsDead());
  EXPECT_TRUE(theirCrab.sent.empty()) << "none of it is sent on";
}

}  // namespace
