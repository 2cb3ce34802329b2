/*
 * Shows a gem with its name, grade colour and options, or an empty socket when given null. GemOf
 * finds the item that a caller can pass to Set.
 */
#include "screens/companions/CompanionSocketElement.h"

#include "player/CompanionMangementUtility.h"
#include "protocol/Companions.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

using TBL::ItemTable::Item;
using UIExtension::Table::Item::Function;

ComponentParts CompanionSocketElement::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CompanionSocketElement, _itemIcon, _itemNameText, _equipmentOptionStateElement);
  return {fields, {}};
}

// Looks at the first socket alone. An equipped id without a row in the item table also gives null,
// and so looks like an empty socket.
std::shared_ptr<const Item> CompanionSocketElement::GemOf(int characterid) {
  const auto companion = CompanionMangementUtility::Owned(characterid);
  if (!companion || companion->gem_sockets.empty()) return nullptr;
  return Item::Find((*companion->gem_sockets.begin())->equip_item_id);
}

void CompanionSocketElement::Set(const Item* tbl_item) {
  constexpr int kEmpty = 160074;
  if (tbl_item && _itemIcon) _itemIcon->SetIconByTable(tbl_item);
  // The icon isn't changed for an empty socket, so it must be hidden or the former gem would still
  // be seen.
  SetActive(_itemIcon, tbl_item != nullptr);
  // An empty socket still gets one option row, which carries the text for it.
  EquipmentOptionStateElement::ShowAll(
      _equipmentOptionStateElement,
      tbl_item ? Function::GetItemOptionEntitys(*tbl_item, 0, true)
               : std::vector<ItemOptionEntity>{{"", UIExtension::TextExtension::GetText(kEmpty), ""}},
      {});
  SetText(_itemNameText, tbl_item ? tbl_item->Name : "");
  UIExtension::SetColor(_itemNameText, UIGlobalReferValue::GetTextGradeColor(
                                           UIManager::GetGradeType(tbl_item ? tbl_item->Item_grade : 0)));
}
