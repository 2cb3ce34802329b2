#pragma once
#include "protocol/Items.h"
#include "tables/ItemTable.h"

namespace GeneralClassForUI {

// An item in a list of a screen.
struct ItemForUI {
  TBL::ItemTable::Item::Handle TableRecord;
  std::shared_ptr<Database::game::t_inventory> InventoryInfo;  // none where only the tables tell of it
  int Count = 0;                                               // how many of them the screen works with

  bool IsInInventoryInfo() const { return TableRecord && InventoryInfo; }
};

}  // namespace GeneralClassForUI
