#pragma once
#include "screens/inventory/InventoryInfo.h"
#include "screens/inventory/InventoryList.h"
#include "ui/Page.h"

// The stacks that the player is about to sell together, and what he gets for them.
class InventoryMultiSelectPanel : public Component {
 public:
  Ref<InventoryList> _inventoryList;
  Ref<SceneObject> _emptyNotify;
  Ref<Text> _costtext;
  Ref<ButtonUIModule> _sellButtonUIModule;

  // The actions are for a stack that is touched, and for the sale.
  void Set(const ChosenItems& chosen, Callback<const OwnedItem&> action, Callback<> sellaction);
  static ComponentParts Parts();
};

// All that the player has but equipment: to look at, use and sell.
class InventoryPage : public Page {
 public:
  Ref<InventoryList> _inventoryList;
  std::vector<Ref<InvenTypeButton>> _invenTypeButtons;
  Ref<InventoryInfo> _inventoryInfo;
  Ref<InventoryMultiSelectPanel> _inventoryMultiSelectPanel;
  Ref<ButtonUIModule> _extractButtonUIModule, _multiSelectButtonUIModule;
  Ref<SceneObject> _emptyMessage;

  Task OnEnterPage(Value data) override;
  void OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) override;
  void SetInventoryList(eInventoryType type);
  void SetMultiSelectState(bool isMulti);
  static ComponentParts Parts();

 private:
  void OnInventoryItem(const OwnedItem& item);
  void ShowChosen();
  void RequestSellAllItem();

  eInventoryType type_ = eInventoryType::All;  // kept from visit to visit
  bool isMulti_ = false;
  ChosenItems chosen_;  // one at most, unless several are chosen to be sold
};
