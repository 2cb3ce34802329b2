#pragma once
#include "ui/Widget.h"
#include "ui/data/ItemReinforcementTargetInfo.h"

// The button of a tab.
class ItemReinforcementToggleElement : public Component {
 public:
  ItemReinforcementToggleType _itemReinforcementToggleType = ItemReinforcementToggleType::none;
  Ref<ButtonUIModule> _itemInforceButton;
  Ref<SceneObject> _toggleOnImage;  // shown for the tab that is open

  // Locked where the item can't be reinforced in that way.
  void Set(const Database::game::t_inventory& inventory, Callback<ItemReinforcementToggleType> action);
  void OnClick() { action_(_itemReinforcementToggleType); }
  void SetChosen(bool isChosen) const;
  static ComponentParts Parts();

 private:
  Callback<ItemReinforcementToggleType> action_;
};

// Improves one of the player's items, with a tab for each way: enchanting, gems, and its skill. The top bar stays above
// it.
class ItemReinforcementWidget : public Widget {
 public:
  std::vector<Ref<ItemReinforcementToggleElement>> _itemReinforcementToggleElements;
  Ref<Widget> _itemEnchantManagementWidget, _equippedItemGemWindowWidget, _itemSkillManagementWidget;
  std::vector<Ref<SceneObject>> _notifieObjects;  // of the tabs, in that order

  void InitializeWidget(const Value& itemReinforcementTargetInfo) override;
  using Widget::InitializeWidget;
  void FinalizeWidget() override;
  void OnCSChangeGameDataTable(const ChangedNames&) override;
  static ComponentParts Parts();

 private:
  std::shared_ptr<Database::game::t_inventory> FindItem() const;
  void OnSet(ItemReinforcementToggleType type);
  void SetButtons(const Database::game::t_inventory& item);

  std::int64_t uid_ = 0;
  std::optional<int> barLayer_;  // of the top bar before it came above this; 0 where it wasn't open
  ItemReinforcementToggleType type_ = ItemReinforcementToggleType::none;
};
