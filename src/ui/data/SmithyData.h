#pragma once
#include "player/DataExtension.h"
#include "ui/ItemForUI.h"

// What the smithy's screens are opened with, for whoever leads there.

// For "Widgets/SmithyManufactureWidget": a kind of equipment or of other items, and the product to point at.
struct SmithyManufactureData {
  using eEquipmentType = Tolvane::Item::eEquipmentType;
  using eItemTypeGroup = GeneralClassForUI::ItemForUI::eItemTypeGroup;

  SmithyManufactureData(eEquipmentType equipmentType, int target_Item_id, bool isEquipmentManufacture)
      : _equipmentType(equipmentType),
        _target_Item_id(target_Item_id),
        _isEquipmentManufacture(isEquipmentManufacture) {}
  SmithyManufactureData(eItemTypeGroup itemTypeGroup, int target_Item_id, bool isEquipmentManufacture)
      : _target_Item_id(target_Item_id),
        _isEquipmentManufacture(isEquipmentManufacture),
        _itemTypeGroup(itemTypeGroup) {}

  eEquipmentType _equipmentType = eEquipmentType::None;
  int _target_Item_id;  // 0 for none
  bool _isEquipmentManufacture;
  eItemTypeGroup _itemTypeGroup = eItemTypeGroup::none;
};

enum class eEssenceType { All = 0, Fire = 1, Water = 2, Tree = 3, Metal = 4, Soil = 5 };

// For "Widgets/SmithyExtractWidget": the essences to list. Without it all are.
class SmithyExtractData {
 public:
  explicit SmithyExtractData(eEssenceType essenceType) : essenceType_(essenceType) {}
  eEssenceType GetEssenceType() const { return essenceType_; }

 private:
  eEssenceType essenceType_;
};
