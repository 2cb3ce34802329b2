#pragma once
#include "ui/Widget.h"
#include "ui/items/CharacterEquipmentToggleElement.h"
#include "ui/items/EquipmentItemWindow.h"

// Changes what is worn in a place: what it is now, and beside it all that could be, or the one of them that was
// touched.
class CharacterEquipmentManagementWidget : public Widget {
 public:
  std::vector<Ref<CharacterEquipmentToggleElement>> _characterEquipmentToggleElements;  // by `eEquipmentType`
  EquipmentInvenList _small_equipmentInvenList, _large_equipmentInvenList;  // the large one: weapons and armour
  Ref<EquipmentItemWindow> _equippedEquipmentItemInfo, _SelectedEquipmentItemInfo;
  Ref<SceneObject> _listPanel, _emptyMessage;

  // With the type of item that belongs to the place.
  void InitializeWidget(const Value& itemType) override;
  using Widget::InitializeWidget;
  void FinalizeWidget() override;
  void OnCSChangeGameDataTable(const ChangedNames&) override;
  static ComponentParts Parts();

 private:
  using Inventory = std::shared_ptr<Database::game::t_inventory>;
  void ShowPlaces();
  void OnEquipmentInfo(Tolvane::Item::eEquipmentType equipmentType, int itemtype);
  void RefreshData();
  void SetEquipmentItemList();
  void OnEquipmentSelect(const Inventory& inventory);
  void CloseSelected();
  void OnEquip();

  int itemType_ = 0;
  Inventory worn_, selected_;
};
