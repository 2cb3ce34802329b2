/*
 * Lists the things of the bag that can be taken apart, filtered by essence, and hands the picks to
 * SmithyExtractMaterialItems. A tab leads to ChangeIvenItemListUI, which builds fresh entries and
 * empties the picks. A touched row goes through the list's select to OnEntry, which flips the
 * entry's Selected and then removes the pick or adds it, asking for a count where there is more
 * than one piece. The list and the popup's callback share the entry, so the mark can be taken back
 * when the player declines.
 */
#include "screens/smithy/SmithyExtractWidget.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "protocol/ItemTypes.h"
#include "protocol/PlayerState.h"
#include "ui/messages/CountSliderPopup.h"

#include <limits>

using GeneralClassForUI::ItemForUI;

ComponentParts SmithyExtractIvenItemListElement::Parts() {
  static constexpr Member fields[] = MEMBERS(SmithyExtractIvenItemListElement, _itemIcon, _toggleBtn);
  static constexpr NamedOperation operations[] = {OPERATION(SmithyExtractIvenItemListElement, OnClick)};
  return {fields, operations};
}

void SmithyExtractIvenItemListElement::Set(const ExtractEntry& ivenItem) {
  Host()->SetName(ivenItem->TableRecord->Name);
  if (_itemIcon) _itemIcon->SetIcon(*ivenItem->InventoryInfo);
  SetActive(_toggleBtn, ivenItem->Selected);
}

void SmithyExtractIvenItemListElement::OnClick() { ParentDynamicListGrid()->select(SeqNumber); }

void SmithyExtractIvenItemListUI::Set(std::vector<ExtractEntry> ivenItemList) {
  ivenItemList_ = std::move(ivenItemList);
  ResetPosition();
  Refresh();
}

void SmithyExtractIvenItemListUI::OnAddItem(const Ref<DynamicListElement>& element, int index) {
  if (const auto row = CastTo<SmithyExtractIvenItemListElement>(element)) row->Set(EntryAt(index));
}

ComponentParts SmithyExtractWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(SmithyExtractWidget, _ivenItemListUI, _materialItems, _essenceTypeBtnList,
                                             _countSliderPopup, _noItemNotify);
  return {fields, {}};
}

void SmithyExtractWidget::InitializeWidget(const Value& smithyExtractData) {
  tabs_.Bind(_essenceTypeBtnList, {this, &SmithyExtractWidget::ChangeIvenItemListUI});
  Widget::InitializeWidget(smithyExtractData);
  if (_ivenItemListUI) {
    _ivenItemListUI->select = {this, [this](int index) { OnEntry(_ivenItemListUI->EntryAt(index)); }};
  }
  const auto* const data = smithyExtractData.Get<SmithyExtractData>();
  tabs_.Select(static_cast<int>(data ? data->GetEssenceType() : eEssenceType::All));
}

// What of the bag gives the essence, or any.
static std::vector<ExtractEntry> EntriesOf(int essenceType) {
  constexpr int kAllowed = static_cast<int>(GameSlice::eItemExtractType::ITEM_EXTRACT_ALLOW);
  constexpr int kEssences[] = {
      0, ItemForUI::Fire, ItemForUI::Water, ItemForUI::Tree, ItemForUI::Metal, ItemForUI::Soil};
  // The index is that of the tab, from 0 to 5: 0 stands for any essence, and 2 gives Water.
  const int essence = kEssences[essenceType];
  std::vector<ExtractEntry> entries;
  for (const auto& item : Global::DataManager()->GameDataTable()->m_t_inventory_List) {
    const auto entry = std::make_shared<ItemForUI>();
    if (!entry->SetFromIventoryInfo(item) || entry->TableRecord->ExtractType != kAllowed) continue;
    if (essence == 0 || entry->TableRecord->Extract_Obtain_ItemID == essence) entries.push_back(entry);
  }
  return entries;
}

// A refusal changes nothing, so the picks stay.
void SmithyExtractWidget::OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) {
  if (modifiedDataTypes.empty()) return;
  // A negative selection counts as tab 0, because the number is used as an index.
  const int chosen = std::max(0, tabs_.Selected());
  // A tab with nothing left gives way to tab 0: when the last thing that yields Tree is gone, tab
  // 3 changes to 0.
  chosen > 0 && EntriesOf(chosen).empty() ? tabs_.Select(0) : ChangeIvenItemListUI(chosen);
}

void SmithyExtractWidget::ChangeIvenItemListUI(int essenceType) {
  std::vector<ExtractEntry> entries = EntriesOf(essenceType);
  // An open popup belongs to an entry of the old list, so it is closed before the picks and the
  // list are replaced.
  SetActive(_countSliderPopup, false);
  SetActive(_noItemNotify, entries.empty());
  if (_materialItems) _materialItems->Init();
  if (_ivenItemListUI) _ivenItemListUI->Set(std::move(entries));
}

void SmithyExtractWidget::OnEntry(const ExtractEntry& entry) {
  entry->Selected = !entry->Selected;
  _ivenItemListUI->Refresh();
  if (!_materialItems || !_countSliderPopup) return;
  if (!entry->Selected) return _materialItems->RemoveItem(*entry);
  if (entry->Count == 1) return CallMaterialItemsAdd(entry, true, 1);
  constexpr int kNameable = std::numeric_limits<std::int16_t>::max();  // by a request
  // Of 40000 pieces 32767 can be picked, the most that the 16-bit count of ItemExtractInfo holds.
  const int most = std::min(entry->Count, kNameable);
  _countSliderPopup->Set(entry->InventoryInfo, most, {this, [this, entry](bool isConfirm, int itemCount) {
                                                        CallMaterialItemsAdd(entry, isConfirm, itemCount);
                                                      }});
}

void SmithyExtractWidget::CallMaterialItemsAdd(const ExtractEntry& entry, bool isConfirm, int itemCount) {
  ItemForUI pick;
  // A copy takes the picked count, so that the entry keeps the full one for the next touch.
  pick.CopyFrom(*entry);
  pick.Count = itemCount;
  if (isConfirm && itemCount > 0 && _materialItems->AddItem(pick)) return;
  // Reached when the player cancels, chooses a count of 0 or already has 10 picks: the mark that
  // OnEntry set is taken back.
  entry->Selected = false;
  _ivenItemListUI->Refresh();
}
