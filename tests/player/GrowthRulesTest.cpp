/*
 * Checks the badges for what the player can do for companions and for the character's skills. The
 * fixture loads tables in which companion 51 can go through summon, evolution, crafting and
 * promotion with small, round costs. The companion test signs in anew for each row and compares
 * the marks of companion 51 with the badge for all companions. The skill test sends a chain of
 * deltas, in which each step starts from the state that the one before left.
 */
#include "tests/player/BadgeTable.h"

using enum ContentsConditionsAttrib;

// Companions and skills of the player's character.
class GrowthRulesTest : public BadgeTableTest {
 protected:
  GrowthRulesTest() {
    // Some rows are there only to be passed over. Companion 50 starts at grade 9, for which
    // StoneQuantity has no row, and item 999 and skill 999 don't exist. Item 301 has no row in
    // ItemManufacture, so of the promotion items only 302 can be crafted, from two of item 202.
    ReadTables({
        {"CharacterTable", R"({"Character": [
             {"character_id": 1, "Skill_Info": [31, 32, 33, 999]},
             {"character_id": 50, "Character_division": 2, "StoneID": 200, "StartEvolutionGrade": 9},
             {"character_id": 51, "Character_division": 2, "StoneID": 201, "StartEvolutionGrade": 2,
              "EndEvolutionGrade": 3}]})"},
        {"CompanionGrowthTable", R"({
           "CompanionGrowth": [
             {"Index": 1, "Character_ID": 51, "Promotion_max": 1, "PromotionItem_ID": [301, 302, 999]},
             {"Index": 2, "Character_ID": 51, "Promotion_max": 1, "PromotionLV": 1, "Promotion_Gold": 1000}],
           "StoneQuantity": [
             {"Index": 1, "Companion_EvolutionGrade": 1, "Need_StoneQuantity": 10, "Evolution_Gold": 100},
             {"Index": 2, "Companion_EvolutionGrade": 2, "Need_StoneQuantity": 20, "Evolution_Gold": 200},
             {"Index": 3, "Companion_EvolutionGrade": 3, "Need_StoneQuantity": 40, "Evolution_Gold": 300}]})"},
        {"ItemTable", R"({
           "Item": [{"Item_ID": 73}, {"Item_ID": 74}, {"Item_ID": 301},
                    {"Item_ID": 302, "Manufacture_gold": 50, "Manufacture_cash": 5}],
           "ItemManufacture": [{"Index": 1, "Subject_item_ID": 302, "Material_item_ID": 202, "Material_quantity": 2}]})"},
        {"SkillInfoTable", R"({"SkillInfo": [
             {"Skill_ID": 31, "Skill_Group_ID": 3, "Learn_CharLevel": 20},
             {"Skill_ID": 32, "Skill_Group_ID": 4, "SkillType": 1, "Learn_CharLevel": 21},
             {"Skill_ID": 33, "Skill_Group_ID": 5, "SkillType": 2}]})"},
        {"SkillLevelTable", R"({"Skill_Level": [
             {"SkillLevel": 1, "Character_NormalSkill_ItemID": 73, "Character_NormalSkill_Cost": 1,
              "Character_UltraSkill_Item": 74, "Character_UltraSkill_Cost": 1},
             {"SkillLevel": 2, "Character_NormalSkill_ItemID": 73, "Character_NormalSkill_Cost": 2}]})"},
    });
  }

  static std::string Marks() {
    // The notify is used without a check, so it has to exist for companion 51 even while the
    // player doesn't own it, as in the first cases.
    const CompanionNotify& found = *Badges().GetCompanionNotify(51);
    std::string marks;
    if (found.Summon) marks += "summon ";
    if (found.Evolution) marks += "evolve ";
    if (found.Manufacture) marks += "craft ";
    if (found.Promotion) marks += "promote ";
    return marks;
  }
};

TEST_F(GrowthRulesTest, ACompanionShowsWhatCanBeDoneForIt) {
  struct Case {
    std::string_view owned;  // none when the player doesn't have the companion
    std::string_view money;
    int item, count;
    std::string_view marks;
  };
  // The summon at grade 2 takes 10 and 20 stones, 30 in all, but only the 100 gold of grade 1.
  // Evolving from 2 takes the row of grade 3, with 40 stones and 300 gold, and grade 3 is the
  // last. Promotion asks for items 301 and 302 to be put on, not for the unknown 999, and takes
  // its 1000 gold from the row of level 1, the level it leads to. At level 1 the maximum is
  // reached, and level 7 has no row.
  const Case cases[] = {
      // The summon takes the stones of the first two grades, and the gold of the first.
      {"", R"("gold": 100)", 201, 30, "summon "},
      {"", R"("gold": 100)", 201, 29, ""},
      {"", R"("gold": 99)", 201, 30, ""},
      {R"("evolution_grade": 2)", R"("gold": 300)", 201, 40, "evolve "},
      {R"("evolution_grade": 2)", R"("gold": 300)", 201, 39, ""},
      {R"("evolution_grade": 2)", R"("gold": 299)", 201, 40, ""},
      {R"("evolution_grade": 3)", R"("gold": 300)", 201, 40, ""},
      // Only the second of its items can be crafted, whether or not the server tells that it isn't put on.
      {R"("promotion_equip": [1, 0])", R"("gold": 50, "cash": 2, "bonus_cash": 3)", 202, 2, "craft "},
      {R"("promotion_equip": [1])", R"("gold": 50, "cash": 2, "bonus_cash": 3)", 202, 2, "craft "},
      {R"("promotion_equip": [1, 0])", R"("gold": 50, "cash": 4)", 202, 2, ""},
      {R"("promotion_equip": [1, 0])", R"("gold": 50, "cash": 5)", 202, 1, ""},
      {R"("promotion_equip": [0, 1])", R"("gold": 1000, "cash": 5)", 202, 2, ""},
      {R"("promotion_equip": [1, 1])", R"("gold": 1000)", 202, 2, "promote "},
      {R"("promotion_equip": [1, 1])", R"("gold": 999)", 202, 2, ""},
      {R"("promotion_equip": [1, 1], "promotion_level": 1)", R"("gold": 1000)", 202, 2, ""},
      {R"("promotion_equip": [1, 1], "promotion_level": 7)", R"("gold": 1000)", 202, 2, ""},
  };
  for (const Case& test : cases) {
    SignIn();
    const std::string owned =
        test.owned.empty() ? "" : fmt::format(R"(, "m_t_companion_List": [{{"character_id": 51, {}}}])", test.owned);
    Change(fmt::format(
        R"({{"m_t_player": {{{}}}, "m_t_inventory_List": [{{"item_uid": 1, "item_id": {}, "count": {}}}]{}}})",
        test.money, test.item, test.count, owned));
    EXPECT_EQ(Marks(), test.marks) << owned << test.money;
    // The shared badge has to follow companion 51 alone. Companion 50 is never owned and its
    // stones are never in the bag, so it must not light it.
    EXPECT_EQ(Badges().GetContentsNotify(companion_notify), !test.marks.empty()) << owned;
  }
}

TEST_F(GrowthRulesTest, ASkillCanBeLearnedAndRaised) {
  // The skill_id in the list is the group: 3 stands for skill 31. Learning it takes one of item 73
  // and level 2 takes two, so a count of 1 is enough at first and then falls short. There is no
  // row for level 3, so the badge goes dark at level 2. Skill 32 takes item 74 and character level
  // 21, and lights the badge only when that level comes. Skill 33, of SkillType 2, never lights
  // it, although it has no Learn_CharLevel.
  Check(
      {{character_skill,
        {{"{}", false},
         {R"({"m_t_inventory_List": [{"item_uid": 1, "item_id": 73, "count": 1}]})", true},
         {R"({"m_t_character": {"character_id": 1, "level": 20, "skill_list": [{"skill_id": 3, "level": 1}]}})", false},
         {R"({"m_t_inventory_List": [{"item_uid": 1, "item_id": 73, "count": 2}]})", true},
         {R"({"m_t_character": {"character_id": 1, "level": 20, "skill_list": [{"skill_id": 3, "level": 2}]}})", false},
         {R"({"m_t_inventory_List": [{"item_uid": 2, "item_id": 74, "count": 1}]})", false},
         {R"({"m_t_character": {"character_id": 1, "level": 21, "skill_list": [{"skill_id": 3, "level": 2}]}})",
          true}}}});
}
