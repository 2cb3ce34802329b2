#pragma once
#include "player/DataExtension.h"
#include "tables/ItemTable.h"

// What screens and badges ask about items, for the player who is signed in.
namespace UIExtension::Table::Item {

struct Function {
  // How many the player has in the inventory, over all stacks.
  static std::int64_t GetHolingCount(const TBL::ItemTable::Item& tbl_item);
  // Whether the player has that many. Gold and cash are items too, which the player's own record counts.
  static bool GetConditionSatisfy(const TBL::ItemTable::Item& tbl_item, int needCount);
  // Where a kind of item is worn; None for what nobody wears.
  static Tolvane::Item::eEquipmentType GetEquipmentType(int ItemType);
};

}  // namespace UIExtension::Table::Item
