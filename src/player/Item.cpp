#include "player/Item.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "player/HeldItems.h"
#include "protocol/Items.h"

namespace UIExtension::Table::Item {

std::int64_t Function::GetHolingCount(const TBL::ItemTable::Item& tbl_item) {
  std::int64_t count = 0;
  for (const auto& item : Global::DataManager()->GameDataTable()->m_t_inventory_List) {
    if (item->item_id == tbl_item.Item_ID) count += item->count;
  }
  return count;
}

bool Function::GetConditionSatisfy(const TBL::ItemTable::Item& tbl_item, int needCount) {
  return HeldItems()[tbl_item.Item_ID] >= needCount;
}

// Each class has a block of seven types from 1001, 2001, 3001 and 4001 on.
Tolvane::Item::eEquipmentType Function::GetEquipmentType(int ItemType) {
  using enum Tolvane::Item::eEquipmentType;
  constexpr std::array kinds = {Weapon, Armor, NECKLACE, EARRINGS, RING, BRACELET, SUB_PARTS};
  const int place = ItemType % 1000 - 1;
  const bool isWorn = ItemType > 1000 && ItemType < 5000 && place >= 0 && place < std::ssize(kinds);
  return isWorn ? kinds[static_cast<std::size_t>(place)] : None;
}

}  // namespace UIExtension::Table::Item
