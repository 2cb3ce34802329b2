/*
 * Checks the text that describes a skill: which values fill its placeholders, how they grow with
 * the level, and what stays when a value or the text itself is absent.
 */
#include "ui/SkillTexts.h"

#include "tests/player/BadgeTable.h"

namespace {

// By hand, for a character whom the tables don't know, so that only the flat values count.
TEST_F(BadgeTableTest, ASkillIsDescribedWithItsValuesAtALevel) {
  // Attack 8 has no row, so the index 1 in AttackPower leads to attack 9 and to the second entry
  // of both increase lists.
  ReadTables({{"SkillInfoTable", R"({"SkillInfo": [
      {"Skill_ID": 1, "EPCost": 7, "Ref_Attack_ID": [8, 9], "attackPowerRatio_increase": [5, 0.25],
       "attackPower_increase": [5, 10], "buffGroup_ID": 1}, {"Skill_ID": 2, "SPCost": 1200, "SkillType": 1}],
    "SkillDescription": [
      {"Skill_ID": 1, "EPCost": 1, "AttackPower": [1], "LifeTime": [0, 1], "DeltaValue": [1], "Skill_Desc_ID": 1},
      {"Skill_ID": 2, "EPCost": 1}]})"},
              {"AttackInfoTable", R"({"AttackInfo": [
      {"Attack_ID": 9, "attackPowerRatio": 0.5, "attackPower": 100, "buffGroup_ID": 2}]})"},
              {"BuffTable", R"({"Buff_Table": [
      {"Buff_ID": 1, "DeltaValue": 0.1, "DeltaValue_Skill_Lv_Increase": 0.0125}, {"Buff_ID": 2, "lifeTime": 2.5}],
    "Buff_Group_Table": [{"buffGroupId": 1, "buff_ID": [1]}, {"buffGroupId": 2, "deBuff_ID": [2]}]})"},
              {"MessageTable", R"({"SkillText": [
      {"ID": 1, "Text": "Costs {0}: {1} damage, {f3} slower for {a2} s. {f1} {4} {1}"}]})"}});
  SignIn();
  const auto describe = [](int skill, int level) {
    return SkillMangementUtility::Function::GetSkillInfoString(*SkillMangementUtility::SkillInfo::Find(skill), 1,
                                                               level);
  };
  EXPECT_EQ(describe(1, 1), "Costs 7: 150 damage, 10.0% slower for 2.50 s. {f1} {4} 150\n");
  // Two levels above the first, the flat part is 100 + 2 × 10 = 120 and the ratio 0.5 + 2 × 0.25 =
  // 1, which adds 100. The slowing is 0.1 + 2 × 0.0125 = 0.125.
  EXPECT_EQ(describe(1, 3), "Costs 7: 220 damage, 12.5% slower for 2.50 s. {f1} {4} 220\n");
  // Without a Skill_Desc_ID the bare placeholders remain, and {0} takes the SPCost instead of the
  // EPCost.
  EXPECT_EQ(describe(2, 1), "1,200{1}{2}{3}{4}{5}{6}{7}{8}{9}\n");
}

}  // namespace
