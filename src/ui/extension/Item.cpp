/*
 * Tells how much of an item the player holds and whether that covers a need, with the two
 * currencies read from the player's record and other items from the inventory.
 */
#include "ui/extension/Item.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "protocol/Items.h"
#include "protocol/Player.h"

namespace UIExtension::Table::Item {

constexpr int kGold = 100;
constexpr int kCash = 110;

// Adds up all entries with the same id, since an item can lie in several stacks; 0 if there is
// none.
std::int64_t Function::GetHolingCount(const TBL::ItemTable::Item& tbl_item) {
  std::int64_t count = 0;
  for (const auto& item : Global::DataManager()->GameDataTable()->m_t_inventory_List) {
    if (item->item_id == tbl_item.Item_ID) count += item->count;
  }
  return count;
}

bool Function::GetConditionSatisfy(const TBL::ItemTable::Item& tbl_item, int needCount) {
  const auto& player = *Global::DataManager()->GameDataTable()->m_t_player;
  switch (tbl_item.Item_ID) {
    case kGold:
      return player.gold >= needCount;
    case kCash:
      // Both kinds of cash count together: 30 and 20 of bonus satisfy a need of 50.
      return player.cash + player.bonus_cash >= needCount;
    default:
      return GetHolingCount(tbl_item) >= needCount;
  }
}

}  // namespace UIExtension::Table::Item
