#pragma once
#include "protocol/Items.h"
#include "ui/controls/ButtonUIModule.h"
#include "ui/icons/ItemIcon.h"

// A gem of the player's in a list.
class GemItemIvenElement : public Component {
 public:
  Ref<::ItemIcon> ItemIcon;
  Ref<Text> ItemNameText;
  Ref<ButtonUIModule> _buttonUIModule;

  using Inventory = std::shared_ptr<Database::game::t_inventory>;
  // Without a gem it destroys itself.
  void Set(const Inventory& inventory, Callback<const Inventory&> action);
  void SetChosen(const Inventory& chosen);  // marks the element of that one
  static ComponentParts Parts();

 private:
  Inventory inventory_;
};
