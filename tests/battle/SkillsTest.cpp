#include "battle/actions/ActionHelpers.h"
#include "battle/actions/Attack.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/actions/Skill.h"
#include "battle/buffs/BuffManager.h"
#include "tests/battle/BeachTest.h"

namespace {

class SkillsTest : public BeachTest {
 protected:
  SkillsTest() : BeachTest(true) {
    SkillInfoHelper::Create(*hero, std::array{201, 102, 106});  // Deck Leap, Come Here!, War Cry
    hero->Battle->InitializeBattleState();
    hero->SetTargetCharacter(crab);
    hero->Host()->SetRotation({});
    crab->Host()->SetPosition(hero->Host()->Position() + Vector3{0, 0, 1.2f});
    Run(0.1);
  }

  void Use(const std::shared_ptr<Skill>& skill) { hero->Battle->UseSkill(skill, hero->Host()->Forward(), false); }
};

TEST_F(SkillsTest, ASkillCostsCoolsDownAndStrikesWhenItsMotionSaysSo) {
  const int mana = hero->Battle->Mana(), whole = crab->Battle->HealthPoint();
  const auto leap = hero->Battle->FindSkill("Skill1");
  Use(leap);
  EXPECT_EQ(hero->Battle->Mana(), mana - 15);
  EXPECT_FLOAT_EQ(leap->RemainCoolTime, 6);
  Run(0.2);
  EXPECT_TRUE(hero->Is(MotionCount::Skill));
  EXPECT_EQ(crab->Battle->HealthPoint(), whole) << "she still leaps";
  Run(0.6);
  ASSERT_TRUE(leap->Attack);
  EXPECT_EQ(leap->Attack->Info->TableIDX, 204);
  EXPECT_LT(crab->Battle->HealthPoint(), whole);

  Run(1);
  EXPECT_FALSE(hero->Is(MotionCount::Skill));
  Use(leap);
  EXPECT_LT(leap->RemainCoolTime, 5) << "it can't begin anew yet";
  Run(4.5);
  EXPECT_TRUE(leap->IsEnable());
  hero->Battle->SetMana(14);
  EXPECT_FALSE(leap->IsEnable());
}

TEST_F(SkillsTest, ItsBuffsReachThoseThatItsRowNames) {
  using Tolvane::NewBuff::BuffType;
  const auto has = [](const Ref<Character>& character, BuffType type) {
    return character->NewBuffManager->HasBuff(static_cast<int>(type));
  };
  crab->SetTargetCharacter(nullptr);
  const auto taunt = hero->Battle->Skills[1], warCry = hero->Battle->Skills[2];
  Use(taunt);
  taunt->ActivateBuff();
  EXPECT_TRUE(has(crab, BuffType::Provoke) && !has(hero, BuffType::Provoke));
  EXPECT_TRUE(crab->Battle->IsProvokedState());
  EXPECT_EQ(crab->TargetCharacter(), hero);
  EXPECT_EQ(hero->Battle->SkillTargetCharacter, nullptr);
  Run(0.1);
  EXPECT_EQ(hero->Battle->SkillTargetCharacter, crab) << "she turns to it";

  warCry->CollectSkillTargets();
  warCry->ActivateBuff();
  EXPECT_TRUE(has(hero, BuffType::AttackPowerVariationRatio) && !has(crab, BuffType::AttackPowerVariationRatio));
  Run(4);
  EXPECT_FALSE(crab->Battle->IsProvokedState());
}

}  // namespace
