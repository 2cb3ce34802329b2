#pragma once
#include "ui/icons/ItemIcon.h"
#include "ui/items/EquipmentItemWindow.h"

// The gem in a companion's socket and what it gives, or an empty socket.
class CompanionSocketElement : public Component {
 public:
  Ref<ItemIcon> _itemIcon;
  Ref<Text> _itemNameText;
  Ref<EquipmentOptionStateElement> _equipmentOptionStateElement;

  void Set(const TBL::ItemTable::Item* tbl_item);
  // The gem that a companion has; none for an empty socket, and where the player doesn't have him.
  static std::shared_ptr<const TBL::ItemTable::Item> GemOf(int characterid);
  static ComponentParts Parts();
};
