/*
 * Tests single hits: blades, shots, explosions, mines, breakable parts and objects. Hero and crab
 * stand face to face, and a test gives a weapon an attack, activates it and reads the victim's
 * health. Attacks are made from their ids, and some tests then change values in them to suit the
 * case. The shared random numbers decide the damage, so exact comparisons seed them just before
 * the hit. A weapon needs its attack set before it is activated.
 */
#include "base/Random.h"
#include "battle/actions/Attack.h"
#include "battle/actions/Skill.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/buffs/BuffManager.h"
#include "battle/hits/AttackCollider.h"
#include "battle/hits/BodyCollider.h"
#include "battle/hits/Boomerang.h"
#include "battle/hits/DestructableBody.h"
#include "battle/hits/FirePoint.h"
#include "battle/hits/FractureObject.h"
#include "battle/hits/GuidedProjectile.h"
#include "battle/stats/StatusManager.h"
#include "engine/graphics/Renderer.h"
#include "engine/physics/Layers.h"
#include "tests/battle/BeachTest.h"

namespace {

class HitsTest : public BeachTest {
 protected:
  // The crab stands 1.2 in front of the hero and looks at him. The short run lets the new places
  // take effect before a test hits anything.
  HitsTest() {
    crab->Host()->SetPosition(hero->Host()->Position() + Vector3{0, 0, 1.2f});
    hero->Host()->SetRotation({});
    hero->StatusManager->Damage().weapon = {80, 90, 110};
    crab->Host()->SetRotation(FromEuler({0, 180, 0}));
    Run(0.04);
  }

  // Info isn't checked here, so an id that gives none shows only when the attack is used.
  static std::shared_ptr<Attack> MakeAttack(const Ref<Character>& owner, int id) {
    const auto attack = std::make_shared<Attack>();
    attack->Owner = owner;
    attack->Info = AttackInfoHelper::Create(owner, id);
    return attack;
  }

  // A weapon in the hands of the owner, at a place in front of him.
  static Ref<AttackCollider> MakeWeapon(const Ref<Character>& owner, const Vector3& place) {
    // A child of the owner, so the weapon moves and turns with him and place counts from him.
    // Initialize comes last, when the volume and the body are there. The body is kinematic, so
    // forces and gravity don't carry it away.
    const auto object = SceneObject::Create("Weapon", owner->Host());
    object->SetLocalPosition(place);
    const auto volume = object->Add<BoxCollider>();
    volume->size = {0.2f, 0.2f, 0.8f};
    volume->Changed();
    object->Add<Rigidbody>()->isKinematic = true;
    const auto weapon = object->Add<AttackCollider>();
    weapon->Initialize();
    return weapon;
  }

  // What the next hit must take, with the same luck.
  static int ExpectedDamage(const Character& attacker, const Character& victim, const AttackInfo& info) {
    // Works out the damage from one seed and then sets the same seed again, so that the next hit
    // draws the same numbers. Nothing else may draw in between, and only the first hit afterwards
    // is certain to match. It also leaves the attacker with the damage type of this attack.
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
  // Blade and body touch for many steps, but the damage is taken once, because the blade keeps a
  // list of whom it has hit.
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
  // Each blow is a round of its own with Activate and Deactivate, so the same victim can be hit
  // again. The limit of 1000 stops a fight in which nobody dies.
  for (int health = hero->Battle->HealthPoint(); !hero->IsDead() && blows < 1000; ++blows) {
    claw->Activate();
    claw->SimpleHitCheck();
    EXPECT_LT(hero->Battle->HealthPoint(), health);
    health = hero->Battle->HealthPoint();
    claw->Deactivate();
  }
  EXPECT_TRUE(hero->IsDead());
  EXPECT_GT(blows, 1);
  // One more blow at the dead must not bring health below zero.
  claw->Activate();
  claw->SimpleHitCheck();
  EXPECT_EQ(hero->Battle->HealthPoint(), 0);
}

TEST_F(HitsTest, TheDeadStrikeNoMore) {
  const Ref<AttackCollider> claw = crab->Battle->FindBareHandAttackCollider("Claw");
  claw->SetCurrentAttack(MakeAttack(crab, 100101));
  // The claw has its attack before its owner dies, so it is the death that has to stop the blow.
  crab->Battle->Die();
  const int health = hero->Battle->HealthPoint();
  claw->Activate();
  claw->SimpleHitCheck();
  EXPECT_EQ(hero->Battle->HealthPoint(), health);
}

// Announced blows strike by themselves, some time after their weapon was made ready.
TEST_F(HitsTest, AWeaponRestsWhenItsOwnerLivesAgain) {
  const Ref<AttackCollider> claw = crab->Battle->FindBareHandAttackCollider("Claw");
  const auto attack = MakeAttack(crab, 100101);
  // The blow would come 0.2 seconds after it was announced. The run of 0.5 goes past that, so one
  // still pending would have shown itself.
  attack->Info->noticeTime = 0.2f;
  claw->SetCurrentAttack(attack);
  crab->InitializeForIngame();
  Run(0.5);
  EXPECT_FALSE(claw->Host()->IsActiveInScene());
}

TEST_F(HitsTest, AVolleyFliesToItsTarget) {
  AddContent("Bullets");
  crab->Host()->SetPosition(hero->Host()->Position() + Vector3{0, 0, 8});
  hero->SetTargetCharacter(crab);
  const auto attack = MakeAttack(hero, 10301);
  ASSERT_TRUE(attack->Info && attack->Info->isRangeAttack);
  // Three shots 0.3 seconds apart. At 0.02 seconds a frame that is 15 frames between two hits,
  // give or take 2.
  attack->Info->rangeAttackCycleCount = 3;
  attack->Info->rangeAttackCycleTime = 0.3f;
  const Ref<AttackCollider> bow = MakeWeapon(hero, {0, 1, 0.5f});
  bow->rangeAttackMainFirePoints = {bow->Host()->Add<FirePoint>()};
  bow->SetCurrentAttack(attack);
  const int health = crab->Battle->HealthPoint();
  const int damage = ExpectedDamage(*hero, *crab, *attack->Info);
  bow->Activate();
  std::vector<int> steps;
  for (int frame = 0; frame < 100; ++frame) {
    const int before = crab->Battle->HealthPoint();
    Run(0.02);
    if (crab->Battle->HealthPoint() != before) steps.push_back(frame);
  }
  ASSERT_EQ(steps.size(), 3u) << "each arrow hits once";
  EXPECT_NEAR(steps[1] - steps[0], 15, 2);
  // Only the first arrow has the luck that was worked out; the other two draw their own numbers,
  // hence the wide tolerance.
  EXPECT_NEAR(health - crab->Battle->HealthPoint(), 3 * damage, damage * 1.5f);
}

TEST_F(HitsTest, AnExplosionHitsEverybodyAroundOnce) {
  const auto attack = MakeAttack(hero, 205);
  // The blade is 1.5 behind the hero, which makes it 2.7 from the crab: too far to touch, so the
  // damage has to come from the explosion.
  const Ref<AttackCollider> blade = MakeWeapon(hero, {0, 1, -1.5f});
  // A second body volume on the same crab; the explosion reaches both but may count only once.
  const auto second = SceneObject::Create("Second volume", crab->Host());
  second->Add<SphereCollider>();
  second->Add<BodyCollider>()->InitializeForIngame();
  blade->SetCurrentAttack(attack);
  const int health = crab->Battle->HealthPoint();
  const int damage = ExpectedDamage(*hero, *crab, *attack->Info);
  blade->Explosion(false);
  EXPECT_EQ(crab->Battle->HealthPoint(), health - damage);
  blade->Explosion(false);
  EXPECT_EQ(crab->Battle->HealthPoint(), health - damage) << "it has exploded already";
  // With true it goes off again, although it has exploded already.
  blade->Explosion(true);
  EXPECT_LT(crab->Battle->HealthPoint(), health - damage);
}

TEST_F(HitsTest, APartBreaksWhileItIsWeakAndGrowsBackStronger) {
  const auto part = SceneObject::Create("Claw", crab->Host())->Add<BodyCollider>();
  part->keyName = "Claw";
  part->SetMaxHealthPoint(100);
  crab->Battle->partBodyColliders = {part};
  const auto shell = SceneObject::Create("Shell", part->Host());
  const auto shown = shell->Add<MeshRenderer>();
  shell->Add<DestructableBody>()->linkedPartBodyColliderKeyName = "Claw";
  const auto tip = SceneObject::Create("Tip", part->Host())->Add<BodyCollider>();
  // The tip has no health of its own: what it takes goes to the part, and what it reports is the
  // part's.
  tip->partBodyColliderParent = part;
  // Only after part, shell and tip are in place, so that the shell finds its part by the key name.
  crab->InitializeForIngame();

  tip->SelfDamage(hero, 60);
  EXPECT_EQ(part->HealthPoint(), 100) << "it isn't weak";
  part->SetIsWeakState(true);
  tip->SelfDamage(hero, 50);
  EXPECT_EQ(tip->HealthPoint(), 50);
  EXPECT_FLOAT_EQ(shown->values.Get<float>("_RimPower"), 1.5f);
  // 100 - 50 - 49.5 leaves 0.5, and less than one point already counts as broken.
  tip->SelfDamage(hero, 49.5f);
  Run(0.02);
  EXPECT_TRUE(tip->IsDestructionState());
  EXPECT_EQ(part->HealthPoint(), 0);
  // Doubled on breaking, so the part comes back with 200 instead of 100.
  EXPECT_EQ(part->MaxHealthPoint(), 200);
  EXPECT_FALSE(shown->IsEnabled());
  // Still broken after 9.82 seconds and whole again after 10.52, so it grows back at about ten
  // seconds.
  Run(9.8);
  EXPECT_TRUE(part->IsDestructionState());
  Run(0.7);
  EXPECT_EQ(part->HealthPoint(), 200);
  EXPECT_TRUE(shown->IsEnabled());
  EXPECT_FLOAT_EQ(part->Host()->LocalScale().x, 1);
}

TEST_F(HitsTest, AGuidedProjectileBringsItsBuffsInTime) {
  const auto skill = std::make_shared<Skill>();
  skill->Owner = hero;
  skill->Info = std::make_shared<SkillInfo>();
  skill->Info->guidedProjectileBuffs = {Tolvane::NewBuff::BuffInfoHelper::Create(hero, 2)};
  const auto projectile = SceneObject::Create("Projectile")->Add<GuidedProjectile>();
  // Some 21 away from the crab, so at this speed it can't arrive within the two seconds in which
  // the buff is expected.
  projectile->Host()->SetPosition(hero->Host()->Position() + Vector3{0, 1, -20});
  projectile->owner = hero;
  projectile->targetCharacter = crab;
  projectile->CurrentSkill = skill;
  projectile->steering = {0, 1, 2};  // far too slow for the way
  Run(0.1);
  EXPECT_TRUE(crab->NewBuffManager->BuffList().empty());
  Run(2);
  EXPECT_EQ(crab->NewBuffManager->BuffList().size(), 1u);
  // The reference turns false once the projectile has been destroyed.
  EXPECT_FALSE(projectile);
}

TEST_F(HitsTest, AMineOpensOnTheGroundAndStrikesWhoIsNear) {
  AddContent("Bullets", true);
  const Ref<AttackCollider> staff = MakeWeapon(hero, {0, 1, -3});
  staff->rangeAttackMainFirePoints = {staff->Host()->Add<FirePoint>()};
  staff->SetCurrentAttack(MakeAttack(hero, 307));
  staff->Activate();
  Run(0.1);
  const Ref<AttackCollider> mine = FindObject("SpikeMine(Clone)")->Get<AttackCollider>();
  // The mine's height is taken off again, which puts the crab on the ground, half a unit beside
  // it.
  crab->Host()->SetPosition(mine->Host()->Position() + Vector3{0, -mine->Host()->Position().y, 0.5f});
  const int health = crab->Battle->HealthPoint();
  // By 0.9 seconds the mine has come down but does no harm yet; by 2.4 it has opened, struck and
  // gone.
  Run(0.8);
  EXPECT_LT(mine->Host()->Position().y, 0.5f);
  EXPECT_EQ(crab->Battle->HealthPoint(), health) << "it is still closed";
  Run(1.5);
  EXPECT_LT(crab->Battle->HealthPoint(), health);
  EXPECT_FALSE(mine->Host()->IsActiveInScene());
}

TEST_F(HitsTest, ABoltFliesOnToTheNextEnemy) {
  const auto next = AskMonster(1001, 101);
  RunUntil([&] { return next->count > 0; });
  Enter(next->character, CharacterTeam::RedTeam, Level::IngameManager()->RedTeamSpawnPoint);
  // Three to the side of the crab and so off the bolt's straight line: it can be hit only if the
  // bolt turns after the first victim.
  next->character->Host()->SetPosition(crab->Host()->Position() + Vector3{3, 0, 0});
  Level::IngameManager()->EnemySummons.push_back(next->character);
  Level::IngameManager()->UpdateAllCharacters();
  const auto bolt = SceneObject::Create("Bolt");
  bolt->SetPosition(crab->Host()->Position() + Vector3{0, 0.4f, -3});
  bolt->Add<SphereCollider>();
  bolt->Add<Rigidbody>()->useGravity = false;
  const auto striker = bolt->Add<AttackCollider>();
  // The bolt takes its attack over from a weapon of the hero and is initialized after that. At a
  // speed of 30 it covers the 3 to the crab in a tenth of a second.
  MakeWeapon(hero, {0, 0, -1})->TransitionAttackInfo(MakeAttack(hero, 305), *striker, nullptr);
  striker->Initialize();
  bolt->Get<Rigidbody>()->velocity = {0, 0, 30};
  Run(1);
  for (const auto& character : {crab, next->character})
    EXPECT_LT(character->Battle->HealthPoint(), character->Battle->MaxHealthPoint());
  EXPECT_FALSE(bolt) << "there is nobody left to fly to";
}

TEST_F(HitsTest, WhatCanBreakBreaksUnderTheHeroesBlade) {
  const auto crate = SceneObject::Create("Crate");
  crate->SetPosition(hero->Host()->Position() + Vector3{0, 0.5f, -1.5f});
  crate->Add<BoxCollider>();
  const auto fracture = crate->Add<FractureObject>();
  fracture->useFractureAttack = true;  // it is full of powder
  fracture->fractureAttack = 205;
  fracture->fractureAttackCollider = SceneObject::Create("Powder", crate)->Add<AttackCollider>();
  // Two beside the crate and away from the blade, so only the powder can hurt the crab.
  crab->Host()->SetPosition(crate->Position() + Vector3{2, -0.5f, 0});
  Run(0.04);
  // The blade is 0.8 long, from 0.8 to 1.6 behind the hero, and so takes in the middle of the
  // crate at 1.5.
  const Ref<AttackCollider> blade = MakeWeapon(hero, {0, 0.5f, -1.2f});
  blade->SetCurrentAttack(MakeAttack(hero, 201));
  blade->Activate();
  Run(0.04);
  EXPECT_EQ(fracture->HasFractured(), hero->Battle->isEnableFractureAction);
  EXPECT_TRUE(fracture->HasFractured());
  EXPECT_LT(crab->Battle->HealthPoint(), crab->Battle->MaxHealthPoint());
}

TEST_F(HitsTest, ABoomerangGoesOutOnTheLeftAndComesBackOnTheRight) {
  const auto thrown = SceneObject::Create("Thrown", hero->Host());
  const auto boomerang = thrown->Add<Boomerang>();
  boomerang->owner = hero;
  boomerang->StartBoomerangAction();
  // Places as the hero sees them, one per quarter of a second: left at half the distance, the
  // turning point 20 ahead, right at half the distance, and back at the start after one second.
  for (const Vector3 place : {Vector3{-1, 0, 10}, Vector3{0, 0, 20}, Vector3{1, 0, 10}, Vector3()}) {
    boomerang->UpdateBoomerangAction(0.25f);
    EXPECT_LT(Distance(hero->Host()->ToLocal(thrown->Position()), place), 0.001f);
  }
}

TEST_F(HitsTest, ABowHitsWhatItsOwnerAimsAt) {
  hero->characterClass = CharacterClass::Range;
  hero->Battle->TargetBodyCollider = crab->Battle->bodyColliderInfos.front();
  const Ref<AttackCollider> bow = MakeWeapon(hero, {0, 1, 0});
  // The bow points straight down, so a shot along it would miss. The hit has to come from the body
  // its owner aims at.
  bow->Host()->SetRotation(FromEuler({90, 0, 0}));
  bow->rangeAttackMainFirePoints = {bow->Host()->Add<FirePoint>()};
  const auto shot = MakeAttack(hero, 301);
  shot->Info->useRaycastRangeAttack = true;  // it arrives at once
  bow->SetCurrentAttack(shot);
  const int health = crab->Battle->HealthPoint();
  const int damage = ExpectedDamage(*hero, *crab, *bow->CurrentAttack()->Info);
  bow->Activate();
  Run(0.02);
  EXPECT_EQ(crab->Battle->HealthPoint(), health - damage);
}

TEST_F(HitsTest, AWeaponFightsForTheSideOfItsOwner) {
  const auto weapon = std::make_shared<WeaponInfo>();
  weapon->WeaponAttackCollider = MakeWeapon(hero, {0, 1, 0});
  // The weapon has to be in this list, because that is how InitializeForIngame reaches it after
  // the change of sides.
  hero->Part->WeaponInfos.push_back(weapon);
  EXPECT_EQ(weapon->WeaponAttackCollider->AttackTargetLayerMask(), LayerMask({"EnemyBody", "Fracture"}));
  hero->characterTeam = CharacterTeam::RedTeam;
  hero->InitializeForIngame();
  // The side is changed on the owner alone; the weapon's targets turn round with it, while
  // breakable things stay among them on either side.
  EXPECT_EQ(weapon->WeaponAttackCollider->AttackTargetLayerMask(), LayerMask({"FriendBody", "Fracture"}));
}

}  // namespace
