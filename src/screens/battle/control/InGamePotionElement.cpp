/*
 * Shows one potion with its icon, texts and the number held, and passes its id to the given action
 * when clicked. The caller's action decides what a click does, so the same element serves in lists
 * and slots.
 */
#include "screens/battle/control/InGamePotionElement.h"

#include "base/Numbers.h"
#include "player/HeldItems.h"

#include <algorithm>

ComponentParts InGamePotionElement::Parts() {
  using Self = InGamePotionElement;
  static constexpr Member fields[] =
      MEMBERS(Self, _itemIcon, _buttonUIModule, _itemObject, _equipMark, _countText, _nameText, _descText);
  return {fields, {}};
}

void InGamePotionElement::Set(int itemid, Callback<int> action) {
  itemId_ = itemid;
  action_ = std::move(action);
  // An element can be filled again, so the mark is cleared until OnBroadCastItemSetting sets it;
  // that call has to come after this one.
  SetActive(_equipMark, false);
  const auto row = TBL::ItemTable::Item::Find(itemid);
  // An id without a table row counts as none held, so past the return below row is never null.
  const std::int64_t count = row ? HeldItems()[itemid] : 0;
  SetActive(_itemObject, count > 0);
  if (_buttonUIModule) _buttonUIModule->SetButtonAction(true, {this, &InGamePotionElement::OnClick});
  if (count <= 0) return;
  if (_itemIcon) _itemIcon->SetIconByTable(row.get());
  SetText(_countText, Numbers::Format(count, "n0"));
  SetText(_nameText, row->Name);
  SetText(_descText, row->Description);
}

void InGamePotionElement::OnBroadCastItemSetting(const std::vector<int>& items) {
  SetActive(_equipMark, std::ranges::count(items, itemId_) > 0);
}

void InGamePotionElement::OnClick() { action_(itemId_); }
