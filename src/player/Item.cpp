/*
 * Tells how many of an item the player holds, where a type is worn, and whether an item can be
 * enchanted, have its skill raised or evolve. Those last three compare the item's own grade or
 * skill with the tables and leave the cost to the caller.
 */
#include "player/Item.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "player/HeldItems.h"
#include "protocol/Items.h"
#include "protocol/Skills.h"
#include "tables/SkillInfoTable.h"
#include "tables/TableIndex.h"

#include <algorithm>

using Database::game::t_inventory;
using TBL::ItemTable::ItemEnchant;
using TBL::SkillLevelTable::ItemSkill_Level;

namespace UIExtension::Table::Item {

// Counts inventory stacks alone, so it can differ from GetConditionSatisfy, which goes through
// HeldItems and so includes design scrolls and the money record.
std::int64_t Function::GetHolingCount(const TBL::ItemTable::Item& tbl_item) {
  std::int64_t count = 0;
  for (const auto& item : Global::DataManager()->GameDataTable()->m_t_inventory_List) {
    if (item->item_id == tbl_item.Item_ID) count += item->count;
  }
  return count;
}

bool Function::GetConditionSatisfy(const TBL::ItemTable::Item& tbl_item, int needCount) {
  // Each call counts everything anew; for many items, keep one HeldItems and ask that.
  return HeldItems()[tbl_item.Item_ID] >= needCount;
}

// Each class has a block of seven types from 1001, 2001, 3001 and 4001 on.
Tolvane::Item::eEquipmentType Function::GetEquipmentType(int ItemType) {
  using enum Tolvane::Item::eEquipmentType;
  constexpr std::array kinds = {Weapon, Armor, NECKLACE, EARRINGS, RING, BRACELET, SUB_PARTS};
  // 2006 gives place 5, BRACELET. 2000 gives -1 and 2008 gives 7, and both are refused below.
  const int place = ItemType % 1000 - 1;
  const bool isWorn = ItemType > 1000 && ItemType < 5000 && place >= 0 && place < std::ssize(kinds);
  return isWorn ? kinds[static_cast<std::size_t>(place)] : None;
}

const ItemEnchant* Function::NextEnchant(const t_inventory& item) {
  const auto steps = TableIndex<&ItemEnchant::Item_ID>::Find(item.item_id);
  // An item at grade 3 needs a row for level 4; without one it is at its end.
  const auto next = std::ranges::find(steps, item.enchant_grade + 1, &ItemEnchant::Enchant_lv);
  return next == steps.end() ? nullptr : *next;
}

ItemSkill_Level::Handle Function::NextSkillLevel(const t_inventory& item) {
  const auto row = TBL::ItemTable::Item::Find(item.item_id);
  const int skill = row ? row->BindingSkill_ID : 0;
  const auto step = ItemSkill_Level::Find(skill);
  if (!step || !TBL::SkillInfoTable::SkillInfo::Find(skill)) return nullptr;
  // Only the first skill counts, and it must be the one that the item's row binds.
  if (item.skill_list.empty() || item.skill_list[0]->skill_id != skill) return nullptr;
  const int level = item.skill_list[0]->level;
  // The upper limit is exclusive: with levels 1 to 10 in the row, a skill at 9 can still rise, one
  // at 10 can't.
  return level >= step->SkillLevel && level < step->MaxSkillLevel ? step : nullptr;
}

bool Function::CanEvolve(const t_inventory& item) {
  const auto row = TBL::ItemTable::Item::Find(item.item_id);
  const auto steps = TableIndex<&ItemEnchant::Item_ID>::Find(item.item_id);
  const auto isReached = [&](const ItemEnchant* step) { return item.enchant_grade >= step->Enchant_lv; };
  // An item without enchant rows passes this test at once, so Next_itemID alone decides for it.
  return row && row->Next_itemID != 0 && std::ranges::all_of(steps, isReached);
}

bool Function::IsEmpty(const std::shared_ptr<Database::game::t_gem>& socket) {
  // A socket is empty when its item id has no row in the item table. The socket itself must not be
  // null.
  return !TBL::ItemTable::Item::Find(socket->equip_item_id);
}

}  // namespace UIExtension::Table::Item
