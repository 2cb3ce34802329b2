/*
 * Checks which badges a player's equipment lights: for things that are new, for scrolls that can
 * be used, and for items that can be improved. The fixture loads a small set of tables for a
 * character of class 2, and each test signs in, sends JSON deltas as the server would and compares
 * the badges that follow. Marks turns the notify of one item into a string, so that a whole set of
 * flags is compared at once. The tables and the bags also hold id 999, which has no row in the
 * item table.
 */
#include "tests/player/BadgeTable.h"

using enum ContentsConditionsAttrib;

// The character wears types 2001 to 2007. In every bag are things that the tables don't know, or not with what they
// bring along: they never stand in the way of the others.
class EquipmentRulesTest : public BadgeTableTest {
 protected:
  EquipmentRulesTest() {
    // Items 1 to 7 give one item of each kind, each with its own scroll, and item 8 has a type
    // outside 2001 to 2007. Item 11 is the one that grows: its enchant rows lead from grade 0 to
    // 2, and then Next_itemID turns it into 12. The materials for that are listed under 12, but
    // the gold is item 11's own 500, not the 900 of item 12. Items 14 and 15 share a skill and
    // differ in grade, and the skill's row asks for grade 20.
    ReadTables({
        {"CharacterTable", R"({"Character": [{"character_id": 1, "class_type": 2}]})"},
        {"ItemTable", R"({
           "Item": [
             {"Item_ID": 1, "ItemType": 2001, "DesignScroll_ID": 101},
             {"Item_ID": 2, "ItemType": 2002, "DesignScroll_ID": 102},
             {"Item_ID": 3, "ItemType": 2003, "DesignScroll_ID": 103},
             {"Item_ID": 4, "ItemType": 2004, "DesignScroll_ID": 104},
             {"Item_ID": 5, "ItemType": 2005, "DesignScroll_ID": 105},
             {"Item_ID": 6, "ItemType": 2006, "DesignScroll_ID": 106},
             {"Item_ID": 7, "ItemType": 2007, "DesignScroll_ID": 107},
             {"Item_ID": 8, "ItemType": 1001, "DesignScroll_ID": 108},
             {"Item_ID": 11, "ItemType": 2001, "Manufacture_gold": 500, "Next_itemID": 12},
             {"Item_ID": 12, "ItemType": 2001, "Manufacture_gold": 900},
             {"Item_ID": 13, "ItemType": 2001, "Socket_quantity": 3},
             {"Item_ID": 14, "ItemType": 2001, "Item_grade": 20, "BindingSkill_ID": 900},
             {"Item_ID": 15, "ItemType": 2001, "Item_grade": 10, "BindingSkill_ID": 900},
             {"Item_ID": 200}, {"Item_ID": 201},
             {"Item_ID": 303, "ItemType": 303}, {"Item_ID": 306, "ItemType": 306}],
           "ItemEnchant": [
             {"Index": 1, "Item_ID": 11},
             {"Index": 2, "Item_ID": 11, "Enchant_lv": 1, "Material_IDS": [200, 999], "Material_quantitys": [3, 1],
              "Require_gold": 300},
             {"Index": 3, "Item_ID": 11, "Enchant_lv": 2, "Require_gold": 300, "Require_cash": 10},
             {"Index": 4, "Item_ID": 12}],
           "ItemManufacture": [
             {"Index": 1, "Subject_item_ID": 12, "Material_item_ID": 999, "Material_quantity": 1},
             {"Index": 2, "Subject_item_ID": 12, "Material_item_ID": 201, "Material_quantity": 2}],
           "ItemManufactureView": [
             {"Index": 1, "ItemType": 2001, "ItemID": 1}, {"Index": 2, "ItemType": 2002, "ItemID": 2},
             {"Index": 3, "ItemType": 2003, "ItemID": 3}, {"Index": 4, "ItemType": 2004, "ItemID": 4},
             {"Index": 5, "ItemType": 2005, "ItemID": 5}, {"Index": 6, "ItemType": 2006, "ItemID": 6},
             {"Index": 7, "ItemType": 2007, "ItemID": 7}, {"Index": 8, "ItemType": 1001, "ItemID": 8},
             {"Index": 9, "ItemType": 2001, "ItemID": 999}]})"},
        {"SkillInfoTable", R"({"SkillInfo": [{"Skill_ID": 900}]})"},
        {"SkillLevelTable", R"({"ItemSkill_Level": [
             {"BindingSkill_ID": 900, "Possible_Item_Grade": 20, "SkillLevel": 1, "MaxSkillLevel": 5, "Cost_Gold": 50,
              "Material_ID": 200, "Material_quantity": 2}]})"},
    });
  }

  static std::string Marks(std::int64_t uid) {
    const CharacterEquipmentNotify* const found = Badges().GetCharacterEquipmentNotify(uid);
    // An item without a notify gives "none", which keeps it apart from an item that has one with
    // no flag set, which gives an empty string.
    if (!found) return "none";
    // The flags are added in a fixed order, each with a space after it, so expected strings need
    // the same order and the closing space.
    std::string marks;
    if (found->Evolution) marks += "evolve ";
    if (found->Enchant) marks += "enchant ";
    if (found->Gem) marks += "gem ";
    if (found->Skill) marks += "skill ";
    if (found->AttribGem) marks += "attribute ";
    return marks;
  }
};

TEST_F(EquipmentRulesTest, EachKindHasItsBadges) {
  const std::pair<int, std::string> kinds[] = {{1, "Weapon"}, {2, "Armor"},    {3, "NECKLACE"}, {4, "EARRINGS"},
                                               {5, "RING"},   {6, "BRACELET"}, {7, "SUB_PARTS"}};
  for (const auto& [item, kind] : kinds) {
    SignIn();
    // The two badges of this kind are spelled differently: new_character_equipment_SUB_PARTS for
    // the item, but manufacture_equipment_PARTS for its scroll.
    const std::string scrolls = kind == "SUB_PARTS" ? "PARTS" : kind;
    EXPECT_EQ(
        Change(fmt::format(R"({{"m_t_inventory_List": [{{"item_uid": 1, "item_id": {}}}],
                                      "m_t_design_scroll_List": [{{"item_id": {}}}]}})",
                           item, item + 100)),
        (Lines{"badge new_character_equipment_" + kind + " lit", "badge manufacture_equipment_" + scrolls + " lit"}));
  }
  // Item 8 is of type 1001, which this character doesn't wear, so neither the item nor its scroll
  // lights a badge. Item 999 has no row at all.
  SignIn();
  EXPECT_EQ(Change(R"({"m_t_inventory_List": [{"item_uid": 1, "item_id": 8}, {"item_uid": 2, "item_id": 999}],
                       "m_t_design_scroll_List": [{"item_id": 108}]})"),
            Lines());
}

TEST_F(EquipmentRulesTest, NewIsWhatIsNeitherWornNorLookedAt) {
  // The steps build on each other. Uid 1 is worn, so it isn't new, but uid 2, a second copy of
  // item 1, is. The 1 after that step is the item's id, not its uid: once item 1 has been looked
  // at, a further copy, uid 3, stays dark, while uid 4 of item 11 lights the same badge again. A
  // scroll goes dark through is_open.
  Check({
      {new_character_equipment_Weapon,
       {{R"({"m_t_inventory_List": [{"item_uid": 1, "item_id": 1}],
             "m_t_equip_preset_List": [{"equip_preset_uid": 1, "item_list": [{"item_uid": 1}]}]})",
         false},
        {R"({"m_t_inventory_List": [{"item_uid": 2, "item_id": 1}]})", true, 1},
        {R"({"m_t_inventory_List": [{"item_uid": 3, "item_id": 1}]})", false},
        {R"({"m_t_inventory_List": [{"item_uid": 4, "item_id": 11}]})", true}}},
      {manufacture_equipment_Weapon,
       {{R"({"m_t_design_scroll_List": [{"item_id": 101}]})", true},
        {R"({"m_t_design_scroll_List": [{"item_id": 101, "is_open": true}]})", false}}},
  });
}

TEST_F(EquipmentRulesTest, AnItemShowsWhatCanBeDoneWithIt) {
  struct Case {
    std::string_view item;                 // as the server sends it
    std::vector<std::pair<int, int>> bag;  // other items and their counts
    std::string_view money, marks;
    bool isWorn = true;
  };
  // Stacks are added up, as 1 and 2 make the three 200 for the first enchant, and cash and bonus
  // cash are too, as 4 and 6 make 10. Only sockets that the server sends count: item 13 has a
  // Socket_quantity of 3, but with two entries and the second filled there is no gem mark. Items
  // 200 and 201 both lack an ItemType and so pass for the same kind, which lets one of each raise
  // the skill.
  const Case cases[] = {
      // The next step takes three 200 and gold, the last one only cash.
      {R"("item_id": 11)", {{200, 1}, {200, 2}}, R"("gold": 300)", "enchant "},
      {R"("item_id": 11)", {{200, 2}}, R"("gold": 300)", ""},
      {R"("item_id": 11)", {{200, 3}}, R"("gold": 299)", ""},
      {R"("item_id": 11, "enchant_grade": 1)", {}, R"("cash": 4, "bonus_cash": 6)", "enchant "},
      {R"("item_id": 11, "enchant_grade": 1)", {}, R"("cash": 3, "bonus_cash": 6)", ""},
      // After it the item evolves, for two 201 and its own price. One without steps never does.
      {R"("item_id": 11, "enchant_grade": 2)", {{201, 2}}, R"("gold": 500)", "evolve "},
      {R"("item_id": 11, "enchant_grade": 2)", {{201, 1}}, R"("gold": 500)", ""},
      {R"("item_id": 11, "enchant_grade": 2)", {{201, 2}}, R"("gold": 499)", ""},
      {R"("item_id": 12)", {{201, 2}}, R"("gold": 5000)", ""},
      // The first socket is for gems of an attribute, and only what is worn asks for one.
      {R"("item_id": 13, "gem_sockets": [{}, {"equip_item_id": 306}, {}])", {{306, 1}}, "", "gem "},
      {R"("item_id": 13, "gem_sockets": [{}, {"equip_item_id": 306}])", {{306, 1}}, "", ""},
      {R"("item_id": 13, "gem_sockets": [{}, {}])", {{303, 1}}, "", "attribute "},
      {R"("item_id": 13, "gem_sockets": [{}, {}])", {{303, 1}}, "", "", false},
      {R"("item_id": 13, "gem_sockets": [{"equip_item_id": 303}])", {{303, 1}}, "", ""},
      // Two of a kind and gold raise the skill, up to level 5.
      {R"("item_id": 14, "skill_list": [{"skill_id": 900, "level": 4}])",
       {{200, 1}, {201, 1}},
       R"("gold": 50)",
       "skill "},
      {R"("item_id": 14, "skill_list": [{"skill_id": 900, "level": 4}])", {{200, 2}}, R"("gold": 50)", "skill "},
      {R"("item_id": 14, "skill_list": [{"skill_id": 900, "level": 4}])", {{200, 1}}, R"("gold": 50)", ""},
      {R"("item_id": 14, "skill_list": [{"skill_id": 900, "level": 5}])", {{200, 2}}, R"("gold": 50)", ""},
      {R"("item_id": 15, "skill_list": [{"skill_id": 900, "level": 4}])", {{200, 2}}, R"("gold": 50)", ""},
      {R"("item_id": 200)", {}, "", "none"},
  };
  for (const Case& test : cases) {
    std::string bag;
    // Uids 1 to 3 are taken by the fixed items below, so the bag starts at 4.
    int uid = 3;
    for (const auto& [item, count] : test.bag) {
      bag += fmt::format(R"(, {{"item_uid": {}, "item_id": {}, "count": {}}})", ++uid, item, count);
    }
    // Without a new sign-in the bag of the case before would stay. The second case would then
    // still have uid 5 with two more of item 200, and its enchant would be affordable.
    SignIn();
    // When the tested item isn't worn, uid 2 is worn in its place, so the preset is never empty.
    Change(fmt::format(R"({{"m_t_player": {{{}}},
                            "m_t_equip_preset_List": [{{"item_list": [{{"item_uid": {}}}]}}],
                            "m_t_inventory_List": [{{"item_uid": 1, "item_id": 999}}, {{"item_uid": 2, "item_id": 14}},
                                                   {{"item_uid": 3, {}}}{}]}})",
                       test.money, test.isWorn ? 3 : 2, test.item, bag));
    EXPECT_EQ(Marks(3), test.marks) << test.item << bag;
    // The attribute mark has a badge of its own, so it must not light the one for equipment. The
    // other marks share that one.
    const bool isAction = !test.marks.empty() && test.marks != "none" && test.marks != "attribute ";
    EXPECT_EQ(Badges().GetContentsNotify(character_equipment_Weapon), isAction) << test.item;
    EXPECT_EQ(Badges().GetContentsNotify(character_attribGem_Weapon), test.marks == "attribute ") << test.item;
  }
}
