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

}  // namespace UIExtension::Table::Item
