#include "base/Random.h"
#include "battle/actions/Attack.h"
#include "battle/hits/AttackCollider.h"
#include "battle/hits/BodyCollider.h"
#include "battle/stats/StatusManager.h"
#include "tests/battle/BeachTest.h"

namespace {

class HitsTest : public BeachTest {
 protected:
  HitsTest() {
    crab->Host()->SetPosition(hero->Host()->Position() + Vector3{0, 0, 1.2f});
    hero->Host()->SetRotation({});
    hero->StatusManager->Damage().weapon = {80, 90, 110};
    crab->Host()->SetRotation(FromEuler({0, 180, 0}));
    Run(0.04);
  }

  static std::shared_ptr<Attack> MakeAttack(const Ref<Character>& owner, int id) {
    const auto attack = std::make_shared<Attack>();
    attack->Owner = owner;
    attack->Info = AttackInfoHelper::Create(owner, id);
    return attack;
  }

  // A weapon in the hands of the owner, at a place in front of him.
  static Ref<AttackCollider> MakeWeapon(const Ref<Character>& owner, const Vector3& place) {
    const auto object = SceneObject::Create("Weapon", owner->Host());
    object->SetLocalPosition(place);
    object->Add<BoxCollider>()->size = {0.2f, 0.2f, 0.8f};
    object->Add<Rigidbody>()->isKinematic = true;
    const auto weapon = object->Add<AttackCollider>();
    weapon->Initialize();
    return weapon;
  }

  // What the next hit must take, with the same luck.
  static int ExpectedDamage(const Character& attacker, const Character& victim, const AttackInfo& info) {
    SharedRandom().Seed(7);
    attacker.StatusManager->Damage().SetDamageType(info.DamageType);
    const auto damage = attacker.StatusManager->GetFinalDamage(*victim.StatusManager, info.attackPowerRatio,
                                                               static_cast<float>(info.AttackPower));
    SharedRandom().Seed(7);
    return static_cast<int>(damage.Total());
  }
};

TEST_F(HitsTest, ABladeHitsEachCharacterOnceWithTheDamageOfItsAttack) {
  const auto attack = MakeAttack(hero, 201);
  const Ref<AttackCollider> blade = MakeWeapon(hero, {0, 0.4f, 1.1f});
  const int health = crab->Battle->HealthPoint();
  Run(0.1);
  EXPECT_EQ(crab->Battle->HealthPoint(), health) << "a weapon at rest";
  const int damage = ExpectedDamage(*hero, *crab, *attack->Info);
  ASSERT_GT(damage, 0);
  blade->SetCurrentAttack(attack);
  blade->Activate();
  Run(0.2);
  EXPECT_EQ(crab->Battle->HealthPoint(), health - damage);
  EXPECT_EQ(blade->AlreadyHitCharacters(), std::vector{crab});
  EXPECT_EQ(crab->TargetCharacter(), hero);
  blade->Deactivate();
}

TEST_F(HitsTest, BlowsKill) {
  const auto attack = MakeAttack(crab, 100101);
  const Ref<AttackCollider> claw = crab->Battle->FindBareHandAttackCollider("Claw");
  ASSERT_TRUE(claw);
  claw->SetCurrentAttack(attack);
  int blows = 0;
  for (int health = hero->Battle->HealthPoint(); !hero->IsDead() && blows < 1000; ++blows) {
    claw->Activate();
    claw->SimpleHitCheck();
    EXPECT_LT(hero->Battle->HealthPoint(), health);
    health = hero->Battle->HealthPoint();
    claw->Deactivate();
  }
  EXPECT_TRUE(hero->IsDead());
  EXPECT_GT(blows, 1);
  claw->Activate();
  claw->SimpleHitCheck();
  EXPECT_EQ(hero->Battle->HealthPoint(), 0);
}

}  // namespace
