#pragma once
#include "ui/Widget.h"
#include "ui/controls/PriceTag.h"
#include "ui/data/ComposeCompanionItemData.h"
#include "ui/items/MaterialElements.h"

// Makes one of the items for a companion's promotion, who puts it on at once. Arrows lead to the others.
class ComposeCompanionItemWidget : public Widget {
 public:
  Ref<ItemIcon> _targetItemIcon;
  Ref<MaterialItemElement> _materialItemElement;
  Ref<SceneObject> _materialItemObject, _manufactureCompleteObject;  // the second once it is worn
  Ref<Text> _itemNameText, _itemOptionText, _itemGradeText;
  Ref<PriceTag> _goldText, _cashText;
  Ref<ButtonUIModule> _ComposeButtonUIModule;
  std::vector<Ref<ButtonUIModule>> _changeButtonUIModules;  // previous, next

  using Widget::InitializeWidget;
  void InitializeWidget(const Value& composeCompanionItemData) override;
  void FinalizeWidget() override;
  void OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) override;
  static ComponentParts Parts();

 private:
  void Set(int slot);
  void SetMaterial();
  void SetChangeButtons();
  void Set_ComposeButtonUIModule();
  int TargetItem() const { return data_->GetitemList()[static_cast<std::size_t>(slot_)]; }
  bool IsWorn(int slot) const;
  void ManufactureItem();
  Task DelayEnchantItem(int slot);
  void Ask(int slot);
  void Received(int slot, bool result);
  void Forget();

  std::optional<ComposeCompanionItemData> data_;
  int slot_ = 0;
  std::vector<Ref<MaterialItemElement>> materials_;
  bool isMaking_ = false, isAsked_ = false;  // for a second, then until the answer
};
