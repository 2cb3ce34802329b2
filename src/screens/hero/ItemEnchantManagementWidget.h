#pragma once
#include "ui/Widget.h"
#include "ui/items/EquipmentItemWindow.h"
#include "ui/items/MaterialElements.h"

// A tab of the reinforcement: what the next level of an item gives, what it takes, and the button that does it.
class ItemEnchantManagementWidget : public Widget {
 public:
  Ref<ItemIcon> _large_itemicon, _small_itemicon;
  Ref<Text> Itemname;
  Ref<Image> _itemTitleBar;
  Ref<SceneObject> _needed;  // the materials with their heading
  Ref<MaterialItemElement> _materialItemElement;
  Ref<MaterialDynamicList> _materialDynamicList;  // all that the player has
  Ref<Text> _noMaterials;                         // in its place
  Ref<ButtonUIModule> _buttonUIModule;
  Ref<SceneObject> _enchantCostObject, _maxLevelNoticeObject, _noEnchantInfoNoticeObject;  // one of them is shown
  Ref<Image> _enchantCostImage;
  Ref<Text> _enchantCostText;
  Ref<Text> _itemAbilityTitleText, _itemAbilityValueText;
  CompareAbilityState _itemAbilityCompareAbilityState;
  Ref<EquipmentOptionStateElement> _equipmentOptionStateElement;
  std::vector<Ref<SceneObject>> _enchantFxs;

  // With the item's uid.
  void InitializeWidget(const Value& inventoryUid) override;
  using Widget::InitializeWidget;
  void OnCSChangeGameDataTable(const ChangedNames&) override;
  static ComponentParts Parts();

 private:
  void Set();
  void SetLevel(const TBL::ItemTable::Item& item, int level, bool isNext);
  void SetNext(const Database::game::t_inventory& item, const TBL::ItemTable::ItemEnchant& next);
  void SetEnd(const Database::game::t_inventory& item);
  void ShowEffects(bool isOn);
  Task DelayEnchantItem();

  std::int64_t uid_ = 0;
  Task enchanting_;
  std::vector<Ref<MaterialItemElement>> materials_;
};
