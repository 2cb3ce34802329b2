#pragma once
#include "player/DataExtension.h"
#include "protocol/Items.h"
#include "tables/ItemTable.h"

namespace GeneralClassForUI {

// An item in a list of a screen, and what the smithy and the bag ask about items.
struct ItemForUI {
  enum class eItemTypeGroup { Gem = 0, AttribGem = 1, Consumable = 2, none = 3 };
  enum eEssenceItemID { Fire = 290010, Water = 290020, Tree = 290030, Metal = 290040, Soil = 290050 };

  TBL::ItemTable::Item::Handle TableRecord;
  std::shared_ptr<Database::game::t_inventory> InventoryInfo;  // none where only the tables tell of it
  int Count = 0;                                               // how many of them the screen works with
  bool Selected = false;

  // False for what the tables don't know, and for none. Without a row the item's own is taken.
  bool SetFromIventoryInfo(const std::shared_ptr<Database::game::t_inventory>& invenInfo,
                           TBL::ItemTable::Item::Handle tableRecord = {});
  void CopyFrom(const ItemForUI& item);  // but for `Selected`
  bool IsInInventoryInfo() const { return TableRecord && InventoryInfo; }

  // What the player's character wears there; 0 for none.
  static int GetItemTypeOfEquipment(Tolvane::Item::eEquipmentType equipmentType);
  static eItemTypeGroup GetItemTypeGroupByItemType(int itemType);
  // What a gem with an attribute gives in a weapon, and elsewhere: a line for each.
  static std::vector<std::string> AttribGemLines(const TBL::ItemTable::Item& tbl_gem);
  static std::string GetAttribGemAbilityString(const TBL::ItemTable::Item& tbl_gem);
  static bool CheckHaveAllowExtractItem();
};

}  // namespace GeneralClassForUI
