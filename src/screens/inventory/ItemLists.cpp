/*
 * Turns the player's inventory into what screens list: filtered and ranked stacks, the worn item
 * of a type, and materials summed by id. ShowMaterials builds on OwnedItems and relies on its
 * order, which puts the stacks of one id side by side. The game data table must be loaded before
 * these functions are called.
 */
#include "screens/inventory/ItemLists.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "player/DataExtension.h"

#include <algorithm>
#include <ranges>
#include <tuple>

using TBL::ItemTable::Item;

std::vector<OwnedItem> OwnedItems(const std::function<bool(const Item&)>& isListed) {
  using Rank = std::tuple<int, int, int, std::int64_t>;
  std::vector<std::pair<Rank, OwnedItem>> ranked;
  for (const auto& item : Global::DataManager()->GameDataTable()->m_t_inventory_List) {
    const auto row = Item::Find(item->item_id);
    if (!row || !isListed(*row)) continue;
    ranked.emplace_back(Rank(row->Item_grade, item->item_id, item->count, item->item_uid), item);
  }
  // Sorts downwards by grade, id, count and uid. The uid settles ties, so equal stacks keep their
  // order from call to call.
  std::ranges::sort(ranked, std::greater(), &std::pair<Rank, OwnedItem>::first);
  const auto items = ranked | std::views::values;
  return {items.begin(), items.end()};
}

OwnedItem FindWorn(int itemType) {
  const auto& player = *Global::DataManager()->GameDataTable();
  for (const std::int64_t uid : DataExtension::Function::GetEquipItemUidList(player, -1)) {
    const OwnedItem item = DataExtension::Function::GetInventoryData(player, uid);
    const auto row = item ? Item::Find(item->item_id) : nullptr;
    if (row && row->ItemType == itemType) return item;
  }
  return nullptr;
}

void ShowMaterials(const Ref<MaterialDynamicList>& list, const Ref<Text>& none, GameSlice::eItemType itemType) {
  std::vector<MaterialItem> materials;
  for (const OwnedItem& item :
       OwnedItems([&](const Item& row) { return row.ItemType == static_cast<int>(itemType); })) {
    // Stacks of one id are neighbours here, so a look at the last entry is enough: stacks of 5 and
    // 3 become one entry of 8.
    if (materials.empty() || materials.back().first != item->item_id) materials.emplace_back(item->item_id, 0);
    materials.back().second += item->count;
  }
  SetActive(list, !materials.empty());
  SetActive(none, materials.empty());
  if (list) list->Set(std::move(materials));
}
