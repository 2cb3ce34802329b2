/*
 * Adds up inventory, design scrolls and money into one map by item id when it is built. It is a
 * snapshot: later changes to the player's state don't reach it, so build a new one after them. The
 * player's tables must be loaded by then.
 */
#include "player/HeldItems.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "protocol/Items.h"
#include "protocol/Player.h"
#include "tables/ItemTable.h"
#include "tables/TableIndex.h"

HeldItems::HeldItems() {
  const auto& player = *Global::DataManager()->GameDataTable();
  counts_.reserve(player.m_t_inventory_List.size());
  // Stacks of the same item add up: 30 and 12 give 42.
  for (const auto& item : player.m_t_inventory_List) counts_[item->item_id] += item->count;
  for (const auto& design : player.m_t_design_scroll_List) ++counts_[design->item_id];  // those lie in no bag
  // Money is assigned, not added, so the player's record replaces whatever the loops counted under
  // these ids.
  counts_[kGold] = player.m_t_player->gold;
  counts_[kCash] = player.m_t_player->cash + player.m_t_player->bonus_cash;
}

std::int64_t HeldItems::operator[](int itemId) const {
  const auto held = counts_.find(itemId);
  return held == counts_.end() ? 0 : held->second;
}

std::int64_t HeldItems::CountOfType(int itemType) const {
  using TBL::ItemTable::Item;
  std::int64_t count = 0;
  for (const Item* item : TableIndex<&Item::ItemType>::Find(itemType)) count += (*this)[item->Item_ID];
  return count;
}
