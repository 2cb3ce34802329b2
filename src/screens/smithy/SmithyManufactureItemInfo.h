#pragma once
#include "screens/smithy/SmithyManufactureItem.h"
#include "ui/controls/PriceTag.h"
#include "ui/items/EquipmentItemWindow.h"
#include "ui/items/MaterialElements.h"

// What the smith tells of the thing that was touched: what it gives, and the design or the materials that he needs.
class SmithyManufactureItemInfo : public Component {
 public:
  Ref<SceneObject> _sectionWhenShowObject, _messageWhenHiddenObject;
  Ref<Text> _itemNameText;
  Ref<Image> _itemTitleBarImage;
  Ref<ItemIcon> _itemSmallIcon, _itemLargeIcon;

  Ref<SceneObject> _equipmentAbilitySectionObject;
  Ref<Text> _equipmentBaseAbilityNameText, _equipmentBaseAbilityValueText;
  Ref<EquipmentOptionStateElement> _equipmentOptionStateElement;
  Ref<Text> _equipmentSocketCountText;
  Ref<SceneObject> _noEquipmentItemAbilitySectionObject;
  Ref<Text> _noEquipmentItemBaseAbilityText;

  Ref<SceneObject> _designScrollSectionObject;
  Ref<MaterialItemElement> _designScrollItemIcon;
  Ref<SceneObject> _designScrollNoHaveObject;
  Ref<ButtonUIModule> _designScrollBtn;

  Ref<SceneObject> _materialSectionObject;
  // The piece of equipment that is used up: with its picture, and what is wrong with it.
  Ref<SceneObject> _equipmentMaterialObject;
  Ref<ItemIcon> _smallItemIconOfMaterial, _largeItemIconOfMaterial;
  Ref<SceneObject> _smallDisableImageOfMaterial, _largeDisableImageOfMaterial;
  Ref<Text> _smallDisableTextOfMaterial, _largeDisableTextOfMaterial;
  std::vector<Ref<MaterialItemElement>> _materialItemElements;  // the first one is for what isn't equipment
  Ref<PriceTag> _manufactureMoneyTextOfMaterial;
  Ref<ButtonUIModule> _manufactureBtn;

  void Set(const Ref<SmithyManufactureItem>& manufactureItem);  // none asks the player to touch something
  static ComponentParts Parts();

 private:
  void PrintAbility(const TBL::ItemTable::Item& product);
  void PrintDesignScroll();
  void PrintMaterial();
  void PrintEquipmentMaterial(const SmithyManufactureItemMaterialInfo* material);
  void OnManufacture();
  void OnDesignScrollOpen();

  Ref<SmithyManufactureItem> manufactureItem_;
  bool isEquipmentManufacture_ = true;
};
