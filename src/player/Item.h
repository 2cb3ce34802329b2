#pragma once
#include "player/DataExtension.h"
#include "tables/ItemTable.h"

// A line of what an item gives: "Strength", "120".
struct ItemOptionEntity {
  std::string tag, title, valueText;
  float value = 0;
};

// What screens and badges ask about items, for the player who is signed in.
namespace UIExtension::Table::Item {

struct Function {
  // How many the player has in the inventory, over all stacks.
  static std::int64_t GetHolingCount(const TBL::ItemTable::Item& tbl_item);
  // Whether the player has that many. Gold and cash are items too, which the player's own record counts.
  static bool GetConditionSatisfy(const TBL::ItemTable::Item& tbl_item, int needCount);
  // Where a kind of item is worn; None for what nobody wears.
  static Tolvane::Item::eEquipmentType GetEquipmentType(int ItemType);

  // What the item gives at an enchant level: the options of its row, in the order of their rarity. None where the
  // tables don't know that level.
  static std::vector<ItemOptionEntity> GetItemOptionEntitys(const TBL::ItemTable::Item& tbl_item, int enchantlv,
                                                            bool IncludePrimaryOption);
};

}  // namespace UIExtension::Table::Item
