/*
 * Lets the player change the item worn in one place. `itemType_` names the place, `worn_` is the
 * item in it, and `selected_` is the candidate whose details are open, or null while the list is
 * shown. RefreshData derives the view from these and runs after a place is touched and after each
 * change of the game data table. OnEquip only sends a request; the new state comes back through
 * the table.
 */
#include "screens/hero/CharacterEquipmentManagementWidget.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "network/NetworkManager.h"
#include "network/requests/ItemRequests.h"
#include "protocol/PlayerState.h"
#include "screens/hero/CharacterManagementPage.h"
#include "screens/inventory/ItemLists.h"
#include "ui/UIManager.h"
#include "ui/icons/ItemIcon.h"

using Tolvane::Item::eEquipmentType;

ComponentParts CharacterEquipmentManagementWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(
      CharacterEquipmentManagementWidget, _characterEquipmentToggleElements, _small_equipmentInvenList,
      _large_equipmentInvenList, _equippedEquipmentItemInfo, _SelectedEquipmentItemInfo, _listPanel, _emptyMessage);
  return {fields, {}};
}

void CharacterEquipmentManagementWidget::InitializeWidget(const Value& itemType) {
  const int* const type = itemType.Get<int>();
  if (!type) return OnRemoveSelf();
  // Comes before OnEquipmentInfo, which already switches both lists on or off.
  for (EquipmentInvenList* const list : {&_small_equipmentInvenList, &_large_equipmentInvenList}) {
    if (list->_equipmentItemElement) list->_obj = list->_equipmentItemElement->Host()->Parent();
  }
  ShowPlaces();
  OnEquipmentInfo(eEquipmentType::None, *type);
  Widget::InitializeWidget(itemType);
}

void CharacterEquipmentManagementWidget::FinalizeWidget() {
  // Lets go of the records, so a closed widget does not keep them alive.
  worn_ = selected_ = nullptr;
  Widget::FinalizeWidget();
}

void CharacterEquipmentManagementWidget::OnCSChangeGameDataTable(const ChangedNames&) {
  ShowPlaces();
  RefreshData();
}

void CharacterEquipmentManagementWidget::ShowPlaces() {
  CharacterEquipmentToggleElement::ShowAll(_characterEquipmentToggleElements, -1,
                                           {this, &CharacterEquipmentManagementWidget::OnEquipmentInfo});
}

void CharacterEquipmentManagementWidget::OnEquipmentInfo(eEquipmentType, int itemtype) {
  itemType_ = itemtype;
  // A candidate belongs to the place before, so it is dropped first; else RefreshData would open
  // it again beside another type's worn item.
  CloseSelected();
  RefreshData();
}

void CharacterEquipmentManagementWidget::RefreshData() {
  CharacterEquipmentToggleElement::Choose(_characterEquipmentToggleElements, itemType_);
  // Found before the list is built, which leaves this item out, and before the selection is
  // checked against it.
  worn_ = FindWorn(itemType_);
  if (_equippedEquipmentItemInfo) _equippedEquipmentItemInfo->Set(worn_, {}, {});
  SetEquipmentItemList();
  if (!selected_) return;
  const auto& player = *Global::DataManager()->GameDataTable();
  // The selection is looked up again by its uid, since the table may hold a new record for it or
  // none. With 7 worn and 9 selected, a finished exchange makes 9 the worn one, so the details
  // close and the list returns. If 9 is merely changed, its details are shown anew.
  const Inventory now = DataExtension::Function::GetInventoryData(player, selected_->item_uid);
  const bool isWornNow = worn_ && worn_->item_uid == selected_->item_uid;
  now && !isWornNow ? OnEquipmentSelect(now) : CloseSelected();
}

void CharacterEquipmentManagementWidget::SetEquipmentItemList() {
  const bool isLarge = ItemIcon::IsUsableLargeIconByItemType(itemType_);
  const EquipmentInvenList& list = isLarge ? _large_equipmentInvenList : _small_equipmentInvenList;
  _small_equipmentInvenList.SetActive(!isLarge);
  _large_equipmentInvenList.SetActive(isLarge);
  auto items = OwnedItems([this](const TBL::ItemTable::Item& row) { return row.ItemType == itemType_; });
  // Compares pointers, not uids: the worn item is left out only if FindWorn and OwnedItems give
  // the same record.
  std::erase(items, worn_);
  const auto elements =
      Global::UIManager()->GetListElementArray(list._equipmentItemElement, static_cast<int>(items.size()));
  for (std::size_t i = 0; i < elements.size(); ++i) {
    elements[i]->Set(items[i], {this, &CharacterEquipmentManagementWidget::OnEquipmentSelect});
  }
  // Judged after the worn item is taken out, so owning nothing but that one shows the message too.
  SetActive(_emptyMessage, items.empty());
}

// Details and list take turns: this hides the list, and CloseSelected brings it back. Without a
// details window nothing is selected and the list stays.
void CharacterEquipmentManagementWidget::OnEquipmentSelect(const Inventory& inventory) {
  if (!_SelectedEquipmentItemInfo) return;
  selected_ = inventory;
  _SelectedEquipmentItemInfo->RegEquippedItemTypeUid(worn_);
  _SelectedEquipmentItemInfo->Set(inventory, {this, &CharacterEquipmentManagementWidget::OnEquip},
                                  {this, &CharacterEquipmentManagementWidget::CloseSelected});
  SetActive(_listPanel, false);
}

void CharacterEquipmentManagementWidget::CloseSelected() {
  selected_ = nullptr;
  SetActive(_SelectedEquipmentItemInfo, false);
  SetActive(_listPanel, true);
}

void CharacterEquipmentManagementWidget::OnEquip() {
  if (!selected_) return;
  const auto received = [](std::int64_t, std::int64_t, bool result) { RefreshWornModel(result); };
  // A worn uid of 0 tells that the place is empty. `selected_` is kept until RefreshData sees the
  // exchange in the table, so after a failure the same candidate is still open.
  Requests<ItemRequests>().RequestChangeItem(worn_ ? worn_->item_uid : 0, selected_->item_uid, {this, received},
                                             ShowFailure());
}
