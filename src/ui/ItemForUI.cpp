/*
 * Pairs an inventory entry with its table row and count for display. Beside that stand helpers
 * that sort item types into groups, word the options of gems and search the inventory; these use
 * no state of the object.
 */
#include "ui/ItemForUI.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "player/Item.h"
#include "protocol/ItemTypes.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

#include <algorithm>

using TBL::ItemTable::Item;

namespace GeneralClassForUI {

bool ItemForUI::SetFromIventoryInfo(const std::shared_ptr<Database::game::t_inventory>& invenInfo,
                                    Item::Handle tableRecord) {
  if (!invenInfo) return false;
  // The fields belong together only after a result of true. Where no row is found, the entry is
  // already replaced and the row is null, while Count keeps its former value.
  InventoryInfo = invenInfo;
  // A row that the caller passes saves the search and isn't compared with the entry's item_id.
  TableRecord = tableRecord ? std::move(tableRecord) : Item::Find(invenInfo->item_id);
  if (!TableRecord) return false;
  Count = invenInfo->count;
  return true;
}

void ItemForUI::CopyFrom(const ItemForUI& item) {
  InventoryInfo = item.InventoryInfo;
  TableRecord = item.TableRecord;
  Count = item.Count;
}

int ItemForUI::GetItemTypeOfEquipment(Tolvane::Item::eEquipmentType equipmentType) {
  const auto& player = Global::DataManager()->GameDataTable();
  return player ? std::max(0, DataExtension::Function::GetEquipmentItemType(*player, equipmentType)) : 0;
}

ItemForUI::eItemTypeGroup ItemForUI::GetItemTypeGroupByItemType(int itemType) {
  using GameSlice::eItemGemType;
  using GameSlice::eItemType;
  // Both ends belong to the range, so the groups rest on the numeric order of the enumerators: a
  // type added between first and last joins the group.
  const auto isWithin = [itemType](auto first, auto last) {
    return itemType >= static_cast<int>(first) && itemType <= static_cast<int>(last);
  };
  if (isWithin(eItemGemType::ITEM_GEM_RUBY, eItemGemType::ITEM_GEM_AMBER)) return eItemTypeGroup::AttribGem;
  if (isWithin(eItemType::ITEM_TYPE_CLEAR_TICKET, eItemType::ITEM_TYPE_NICK_NAME_RESET)) {
    return eItemTypeGroup::Consumable;
  }
  // Any type outside both ranges ends up here, not just gems.
  return eItemTypeGroup::Gem;
}

std::vector<std::string> ItemForUI::AttribGemLines(const Item& tbl_gem) {
  constexpr int kInWeapons = 160134, kElsewhere = 160135;
  using UIExtension::Table::Item::Function;
  const auto line = [](int where, const ItemOptionEntity& option) {
    return fmt::format("{} {} {}", UIExtension::TextExtension::GetText(where), option.title, option.valueText);
  };
  // The level comes from the UI manager and is the same for whichever gem is asked about.
  const int level = UIManager::GetGemEnchantLevel();
  std::vector<std::string> lines = {line(kInWeapons, Function::GetPrimaryOption(tbl_gem, level))};
  const auto options = Function::GetItemOptionEntitys(tbl_gem, level, false);
  // A gem without further options gives the weapon line alone.
  if (!options.empty()) lines.push_back(line(kElsewhere, options[0]));
  return lines;
}

std::string ItemForUI::GetAttribGemAbilityString(const Item& tbl_gem) {
  return fmt::format("{}", fmt::join(AttribGemLines(tbl_gem), "\n"));
}

bool ItemForUI::CheckHaveAllowExtractItem() {
  return std::ranges::any_of(Global::DataManager()->GameDataTable()->m_t_inventory_List, [](const auto& item) {
    const auto row = Item::Find(item->item_id);
    // An entry whose item has no table row doesn't count.
    return row && row->ExtractType == 1;
  });
}

}  // namespace GeneralClassForUI
