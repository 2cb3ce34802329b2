#include "battle/actions/ActionHelpers.h"
#include "battle/actions/Attack.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/actions/Skill.h"
#include "battle/stats/StatusManager.h"
#include "tests/battle/BeachTest.h"

namespace {

class SkillsTest : public BeachTest {
 protected:
  SkillsTest() : BeachTest(true) {
    SkillInfoHelper::Create(*hero, std::array{201, 202, 203, 204, 205, 206});
    hero->Battle->InitializeBattleState();
    hero->SetTargetCharacter(crab);
    hero->Host()->SetRotation({});
    crab->Host()->SetPosition(hero->Host()->Position() + Vector3{0, 0, 1.2f});
    Run(0.1);
  }

  std::shared_ptr<Skill> Use(const char* triggerName) {
    const auto skill = hero->Battle->FindSkill(triggerName);
    hero->Battle->UseSkill(skill, hero->Host()->Forward(), false);
    return skill;
  }
};

TEST_F(SkillsTest, ASkillCostsCoolsDownAndStrikesWhenItsMotionSaysSo) {
  const int mana = hero->Battle->Mana(), whole = crab->Battle->HealthPoint();
  const auto leap = Use("Skill1");
  EXPECT_EQ(hero->Battle->Mana(), mana - 15);
  EXPECT_FLOAT_EQ(leap->RemainCoolTime, 6);
  Run(0.2);
  EXPECT_TRUE(hero->Is(MotionCount::Skill));
  EXPECT_EQ(crab->Battle->HealthPoint(), whole);  // she still leaps
  Run(0.6);
  EXPECT_LT(crab->Battle->HealthPoint(), whole);
  EXPECT_EQ(leap->Attack->Info->TableIDX, 204);

  Run(1);
  EXPECT_FALSE(hero->Is(MotionCount::Skill));
  const int left = hero->Battle->Mana();
  Use("Skill1");  // it isn't ready
  EXPECT_GE(hero->Battle->Mana(), left);
  Run(4.5);
  EXPECT_TRUE(leap->IsCoolTimeOver());
}

}  // namespace
