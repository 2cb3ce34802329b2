/*
 * Ties one gem to the button of a list element, which hands that same gem to the action when
 * pressed.
 */
#include "ui/items/GemItemIvenElement.h"

ComponentParts GemItemIvenElement::Parts() {
  static constexpr Member fields[] = MEMBERS(GemItemIvenElement, ItemIcon, ItemNameText, _buttonUIModule);
  return {fields, {}};
}

void GemItemIvenElement::Set(const Inventory& inventory, Callback<const Inventory&> action) {
  if (!inventory) return Destroy(Host());
  inventory_ = inventory;
  if (ItemIcon) ItemIcon->SetIcon(*inventory);
  const auto row = TBL::ItemTable::Item::Find(inventory->item_id);
  SetText(ItemNameText, row ? row->Name : "");
  const auto press = [inventory, action = std::move(action)] { action(inventory); };
  if (_buttonUIModule) _buttonUIModule->SetButtonAction(true, {this, press});
  SetActive(Host(), true);
}

void GemItemIvenElement::SetChosen(const Inventory& chosen) {
  // Compares the pointers and not the uids, so another record of the same gem isn't marked. A null
  // one clears the mark of an element that has a gem.
  if (_buttonUIModule) _buttonUIModule->SetChosen(inventory_ == chosen);
}
