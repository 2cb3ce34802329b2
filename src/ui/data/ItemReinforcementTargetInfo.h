#pragma once
#include "protocol/Items.h"

enum class ItemReinforcementToggleType { none = 0, enchant = 1, socket = 2, skill = 3 };

// What "Widgets/ItemReinforcementWidget" is opened with: one of the player's items, and the tab to show.
class ItemReinforcementTargetInfo {
 public:
  ItemReinforcementTargetInfo(ItemReinforcementToggleType itemReinforcementToggleType,
                              const Database::game::t_inventory& inventory)
      : itemReinforcementToggleType_(itemReinforcementToggleType), inventoryUid_(inventory.item_uid) {}

  ItemReinforcementToggleType GetItemReinforcementToggleType() const { return itemReinforcementToggleType_; }
  std::int64_t GetinventoryUID() const { return inventoryUid_; }

 private:
  ItemReinforcementToggleType itemReinforcementToggleType_;
  std::int64_t inventoryUid_;
};
