/*
 * Fills two panels with texts and an icon and then enters them. For items, both kinds of inventory
 * entry lead to one Show, which takes name, icon and description from the item table and the count
 * from the entry.
 */
#include "ui/controls/ItemModules.h"

#include "base/Entries.h"
#include "tables/ItemTable.h"

ComponentParts StackItemInfoUIModule::Parts() {
  static constexpr Member fields[] =
      MEMBERS(StackItemInfoUIModule, _itemICon, _itemDescription, _itemNameText, _itemStackText);
  return {fields, {}};
}

void StackItemInfoUIModule::SetInfo(const Database::game::t_inventory* inventory) {
  if (inventory) return Show(inventory->item_id, inventory->count);
  // Null stands for no item: the panel is left instead of being filled.
  OnExitModule();
}

void StackItemInfoUIModule::SetInfo(const Database::game::t_sharing_inventory* sharing_inventory) {
  if (sharing_inventory) return Show(sharing_inventory->item_id, sharing_inventory->count);
  OnExitModule();
}

void StackItemInfoUIModule::Show(int itemId, int count) {
  if (const auto item = TBL::ItemTable::Item::Find(itemId)) {
    SetIcon(_itemICon, item->Icon_path);
    SetText(_itemNameText, item->Name);
    // A count of 5 reads "X5", and a single item still reads "X1".
    SetText(_itemStackText, fmt::format("X{}", count));
    SetText(_itemDescription, item->Description);
  }
  OnEnterModule();
}

static constexpr Member openMembers[] = MEMBERS(ContentsOpenUIModule, panel, _contentsResource, _contentIconImage,
                                                _contentsOpenTitle, _contentsOpenDescription);
constinit const Type ContentsOpenUIModule::type = StructType<ContentsOpenUIModule>(openMembers);

void ContentsOpenUIModule::SetInfo(int iconType, std::string title, std::string description) {
  // An icon type without an entry in _contentsResource leaves the picture as it is, while the
  // texts change all the same.
  if (const std::string* icon = EntryOf(_contentsResource, iconType)) SetIcon(_contentIconImage, *icon);
  SetText(_contentsOpenTitle, std::move(title));
  SetText(_contentsOpenDescription, std::move(description));
  OnEnterModule();
}
