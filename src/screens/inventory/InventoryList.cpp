/*
 * Sorts the player's stacks into kinds by their item type, and shows them as tiles. InventoryList
 * keeps the stacks, the chosen uids and the action; SetContents is told only their number, and
 * OnAddItem fills the tile of an index from what is kept. So these must be in place before
 * SetContents is called. The helpers for count and price are used by the selling screens too, so
 * that these agree on what a sale brings.
 */
#include "screens/inventory/InventoryList.h"

#include "base/Numbers.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "player/DataExtension.h"
#include "ui/UIExtension.h"

#include <array>
#include <limits>

using enum GameSlice::eItemType;
using enum GameSlice::eItemGemType;

namespace {

// The item types of each kind: a range of them.
struct Kind {
  int first, last;
};
// A template, because item types and gem types are separate enums, though both are numbers of the
// same ItemType column.
template <class First, class Last>
constexpr Kind From(First first, Last last) {
  return {static_cast<int>(first), static_cast<int>(last)};
}
// The place in this array is the value of eInventoryType: the third range, at 2, is JEWELRY. A new
// kind must go to the same place in both, and All must stay beyond the end.
constexpr std::array kinds = {From(ITEM_TYPE_CLEAR_TICKET, ITEM_TYPE_NICK_NAME_RESET),
                              From(ITEM_TYPE_DESIGN_SCROLL, ITEM_TYPE_ITEM_SKILL_INTENSION_ITEM),
                              From(ITEM_GEM_GENERAL, ITEM_GEM_GENERAL), From(ITEM_GEM_RUBY, ITEM_GEM_AMBER),
                              From(ITEM_TYPE_SUMMON_STONE, ITEM_TYPE_SUMMON_STONE)};

}  // namespace

std::vector<OwnedItem> ItemsOfKind(eInventoryType type) {
  std::vector<OwnedItem> items;
  for (std::size_t i = 0; i < kinds.size(); ++i) {
    // All lets every range through, one after another, which gives the order of the list.
    if (type != eInventoryType::All && type != static_cast<eInventoryType>(i)) continue;
    const auto more = OwnedItems([&kind = kinds[i]](const TBL::ItemTable::Item& row) {
      return row.ItemType >= kind.first && row.ItemType <= kind.last;
    });
    items.insert(items.end(), more.begin(), more.end());
  }
  return items;
}

int CountToSell(const Database::game::t_inventory& item) {
  // InventoryPage casts the result to 16 bits unchecked and relies on this limit.
  return std::min<int>(item.count, std::numeric_limits<std::int16_t>::max());
}

std::int64_t PriceOf(const Database::game::t_inventory& item, int count) {
  const auto row = TBL::ItemTable::Item::Find(item.item_id);
  // Multiplied in 64 bits: 32,767 pieces at 100,000 make 3,276,700,000, too much for 32. An
  // unknown item gives 0, which callers take as having no price.
  return row ? std::int64_t{row->Sell_reward} * count : 0;
}

std::string NobodyBuysIt() { return UIExtension::TextExtension::GetText(350102); }

ComponentParts InvenTypeButton::Parts() {
  static constexpr Member fields[] = MEMBERS(InvenTypeButton, _eInventoryType, _countText, _buttonUIModule);
  return {fields, {}};
}

void InvenTypeButton::SetCount() {
  SetText(_countText, Numbers::Format(std::int64_t{std::ssize(ItemsOfKind(_eInventoryType))}, "n0"));
}

ComponentParts InventoryListElement::Parts() {
  static constexpr Member fields[] = MEMBERS(InventoryListElement, _itemicon, _buttonUIModule, _toggleimage);
  return {fields, {}};
}

void InventoryListElement::Set(const OwnedItem& item, Callback<const OwnedItem&> action, bool ison) {
  if (_itemicon) _itemicon->SetIcon(*item);
  // Holds its own copy of the item, so the press still works after the list has replaced its
  // items.
  const auto press = [item, action = std::move(action)] { action(item); };
  if (_buttonUIModule) _buttonUIModule->SetButtonAction(true, {this, press});
  SetActive(_toggleimage, ison);
}

void InventoryList::Set(std::vector<OwnedItem> items, const ChosenItems& chosen, Callback<const OwnedItem&> action) {
  items_ = std::move(items);
  action_ = std::move(action);
  chosen_ = chosen;
  SetContents(static_cast<int>(items_.size()));
  // Only here: OnRefresh leaves the position alone, so that choosing a tile doesn't make the list
  // jump.
  ResetPosition();
}

void InventoryList::OnRefresh(const ChosenItems& chosen) {
  const auto& player = *Global::DataManager()->GameDataTable();
  // The lookup gives null for a stack that is gone. Those must be erased before SetContents, since
  // OnAddItem dereferences what it finds at an index.
  for (OwnedItem& item : items_) item = DataExtension::Function::GetInventoryData(player, item->item_uid);
  std::erase(items_, nullptr);
  chosen_ = chosen;
  SetContents(static_cast<int>(items_.size()));
}

void InventoryList::OnAddItem(const Ref<DynamicListElement>& element, int index) {
  const OwnedItem& item = items_[static_cast<std::size_t>(index)];
  const auto tile = CastTo<InventoryListElement>(element);
  if (tile) tile->Set(item, action_, std::ranges::count(chosen_, item->item_uid) != 0);
}
