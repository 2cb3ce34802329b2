/*
 * Works out whether one item of the tables can be made now, and shows it. Set looks up the item,
 * then SetDesignScrollInfo and SetMaterialInfo compare its design and its recipe with what the
 * player has; the verdict needs both, so it comes after them. What they find stays in the object,
 * where the panel reads it through the getters.
 */
#include "screens/smithy/SmithyManufactureItem.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "player/HeldItems.h"
#include "player/Item.h"
#include "protocol/Containers.h"
#include "tables/TableIndex.h"
#include "ui/UIManager.h"

#include <algorithm>

using TBL::ItemTable::Item;
using TBL::ItemTable::ItemManufacture;

ComponentParts SmithyManufactureItem::Parts() {
  static constexpr Member fields[] =
      MEMBERS(SmithyManufactureItem, _disableImage, _designScrollUsableImage, _designScrollNoHaveImage, _itemIcon,
              _itemNameText, _buttonUIModule, _arrowObject, _chosenMark);
  return {fields, {}};
}

void SmithyManufactureItem::Set(int itemID, Callback<const Ref<SmithyManufactureItem>&> action) {
  itemRecord_ = Item::Find(itemID);
  SetActive(Host(), itemRecord_ != nullptr);
  if (!itemRecord_) {
    // 0 is the way to hide a place, so only other ids are logged.
    if (itemID != 0) Global::LogManager()->AddLog(LOG_TYPE::ERROR, fmt::format("There is no item {}.", itemID));
    return;
  }
  SetText(_itemNameText, itemRecord_->Name);
  SetDesignScrollInfo();
  const bool isKnown = SetMaterialInfo();
  const bool hasDesign = isHaveDesignScroll_ && isOpenDesignScroll_;
  // all_of is true for an empty range, so an item without recipe lines has to be ruled out on its
  // own. isKnown rules out a recipe that broke off halfway, with only its first lines in
  // materials_.
  isPossibleManufacture_ = hasDesign && isKnown && !materials_.empty() &&
                           std::ranges::all_of(materials_, &SmithyManufactureItemMaterialInfo::IsEnough);
  using UIExtension::Table::Item::Function;
  SetActive(_arrowObject, Function::GetEquipmentType(itemRecord_->ItemType) != Tolvane::Item::eEquipmentType::None);
  if (_buttonUIModule) _buttonUIModule->SetButtonAction(true, {this, [this, action] { action(this); }});
  if (_itemIcon) _itemIcon->SetIconByTable(itemRecord_.get());
  SetActive(_designScrollNoHaveImage, !isHaveDesignScroll_);
  // A scroll that is held but not opened shows this image and _disableImage together.
  SetActive(_designScrollUsableImage, isHaveDesignScroll_ && !isOpenDesignScroll_);
  SetActive(_disableImage, !isPossibleManufacture_);
}

bool SmithyManufactureItem::SetMaterialInfo() {
  materials_.clear();
  const HeldItems held;
  const auto& inventory = Global::DataManager()->GameDataTable()->m_t_inventory_List;
  for (const ItemManufacture* line : TableIndex<&ItemManufacture::Subject_item_ID>::Find(itemRecord_->Item_ID)) {
    // Lines without a quantity are left out, so a recipe made only of them counts as empty.
    if (line->Material_quantity <= 0) continue;
    SmithyManufactureItemMaterialInfo material{._itemRecord = Item::Find(line->Material_item_ID),
                                               ._haveCount = held[line->Material_item_ID],
                                               ._requireCount = line->Material_quantity};
    if (!material._itemRecord) {
      Global::LogManager()->AddLog(LOG_TYPE::ERROR, fmt::format("There is no item {} to make {} of.",
                                                                line->Material_item_ID, itemRecord_->Item_ID));
      return false;
    }
    material._isEquipment = UIManager::GetCharacterWearingEquipmentType(*material._itemRecord);
    for (const auto& piece : inventory) {
      // The grade must be strictly higher, starting from 0: of grades 0, 3, 5 and 5 the first 5 is
      // taken, and where all are 0, _itemUID stays 0.
      const bool isBetter = piece->item_id == line->Material_item_ID && piece->enchant_grade > material._enchant;
      if (!material._isEquipment || !isBetter) continue;
      material._enchant = piece->enchant_grade;
      material._itemUID = piece->item_uid;
    }
    materials_.push_back(std::move(material));
  }
  return true;
}

void SmithyManufactureItem::SetDesignScrollInfo() {
  const int design = itemRecord_->DesignScroll_ID;
  const auto& scrolls = Global::DataManager()->GameDataTable()->m_t_design_scroll_List;
  const auto held = FindRow(scrolls, &Database::game::t_design_scroll::item_id, design);
  // Design 0 means that none is needed, so it counts as held and opened.
  isHaveDesignScroll_ = design == 0 || held;
  isOpenDesignScroll_ = design == 0 || (held && held->is_open);
}
