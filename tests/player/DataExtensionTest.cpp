/*
 * Checks the lookups in DataExtension's Function against one player state and three small tables.
 * Load packs JSON rows into a table file and reads them back, and a delta with the bag and two
 * equip presets is merged into fresh GameTables. The character is set afterwards, on the merged
 * result. Shuffled uids, an item without a table row and a worn item outside the bag try the
 * lookups at their edges.
 */
#include "player/DataExtension.h"

#include "protocol/Characters.h"
#include "protocol/Companions.h"
#include "protocol/Containers.h"
#include "protocol/Items.h"
#include "tables/CharacterTable.h"
#include "tables/ItemTable.h"
#include "tables/MessageTable.h"
#include "tables/TableText.h"

#include <gtest/gtest.h>

using namespace Database::game;
using DataExtension::Function;
using Tolvane::Item::eEquipmentType;

static void Load(const TableFile& file, std::string_view text) {
  ReadTableFile(file, PackTableText(file, text, "eng"));
}

TEST(DataExtension, AnswersFromTheStateAndTheDataTables) {
  Load(TBL::ItemTable::file, R"({"Item": [
    {"Item_ID": 1, "ItemType": 3003}, {"Item_ID": 2, "ItemType": 2006}, {"Item_ID": 3, "ItemType": 1008},
    {"Item_ID": 4, "ItemType": 5001}, {"Item_ID": 5, "ItemType": 1000}]})");
  Load(TBL::CharacterTable::file, R"({"Character": [{"character_id": 7, "class_type": 4}]})");
  Load(TBL::MessageTable::file, R"({"UIText": [{"ID": 110021, "Text": "Fire"}]})");

  const auto tables = CreateContainer<GameTables>();
  const auto item = [](std::int64_t uid, int id) {
    auto row = std::make_shared<t_inventory>();
    row->item_uid = uid;
    row->item_id = id;
    return row;
  };
  GameTables delta;
  delta.m_t_inventory_List = {item(14, 1), item(13, 5), item(12, 3), item(11, 2),
                              item(10, 1), item(15, 4), item(16, 99)};
  for (int preset = 0; preset < 2; ++preset) {
    delta.m_t_equip_preset_List.Items().push_back(std::make_shared<t_equip_preset>());
    delta.m_t_equip_preset_List[preset]->equip_preset_uid = preset;
  }
  std::vector worn(delta.m_t_inventory_List.begin(), delta.m_t_inventory_List.end());
  worn.push_back(item(17, 1));  // not in the inventory
  delta.m_t_equip_preset_List[1]->item_list = worn;
  AffectedTables(*tables, delta);
  tables->m_t_character->character_id = 7;
  tables->m_t_character->equip_group_uid = 1;

  EXPECT_EQ(Function::GetInventoryData(*tables, 12)->item_id, 3);
  EXPECT_EQ(Function::GetInventoryData(*tables, 17), nullptr);
  EXPECT_EQ(Function::GetCompanionData(*tables, 1), nullptr);
  EXPECT_EQ(Function::GetInventoryDataList(*tables, 1).size(), 2u);
  // Uid 16 does hold item 99, but the table has no row for that item, and the list is expected to
  // be empty all the same.
  EXPECT_EQ(Function::GetInventoryDataList(*tables, 99).size(), 0u);
  EXPECT_EQ(Function::GetInventoryDataListWithType(*tables, 2006).size(), 1u);
  // Only the uid decides: uid 10 counts as worn although the row given here has item id 0.
  EXPECT_TRUE(Function::IsEquipped(*tables, *item(10, 0)));
  EXPECT_FALSE(Function::IsEquipped(*tables, *item(18, 0)));
  // A negative index stands for the preset in equip_group_uid, here 1, with all eight worn uids,
  // 17 included.
  EXPECT_EQ(Function::GetEquipItemUidList(*tables, -5).size(), 8u);
  EXPECT_EQ(Function::GetEquipItemUidList(*tables, 0).size(), 0u);
  EXPECT_EQ(Function::GetEquipItemUidList(*tables, 7).size(), 0u) << "the third preset, which isn't there";
  // Counted from 0, slot 2 holds uid 11 of type 2006. Uids 14 and 10 both have type 3003 for slot
  // 4, and 10, the later in the preset, is expected.
  EXPECT_EQ(Function::GetEquipItemSetArray(*tables, -1), (std::array<std::int64_t, 7>{0, 0, 11, 0, 10, 0, 0}));

  EXPECT_EQ(Function::GetEquipmentItemType(*tables, eEquipmentType::EARRINGS), 4004);
  EXPECT_EQ(Function::GetEquipmentItemType(*tables, eEquipmentType::None), -1);
  EXPECT_EQ(Function::GetMonsterElementName(2), "Fire");
  EXPECT_EQ(Function::GetMonsterElementName(-1), "");
  // Now the fallback is negative as well, and the lookup has to end in an empty list.
  tables->m_t_character->equip_group_uid = -1;
  EXPECT_TRUE(Function::GetEquipItemUidList(*tables, -1).empty());
}
