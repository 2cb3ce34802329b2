/*
 * Declares the widget that sells part of one stack, whose stack and count are set on opening and
 * read again by the sell request.
 */
#pragma once
#include "screens/inventory/ItemLists.h"
#include "ui/Widget.h"
#include "ui/controls/SliderUIModule.h"
#include "ui/icons/ItemIcon.h"

// Sells some of a stack.
class InvenIndividualSalesWidget : public Widget {
 public:
  Ref<ItemIcon> _ItemIcon;
  Ref<SliderUIModule> _sliderUIModule;
  Ref<Text> _itemNametext, _selectCounttext, _holdtext, _salesCosttext;
  Ref<ButtonUIModule> _sellButtonUIModule, _cancelButtonUIModule;

  void InitializeWidget(const Value& inventory) override;
  using Widget::InitializeWidget;
  static ComponentParts Parts();

 private:
  void OnSetValueChange(float value);
  void RequestSellItem();

  // Must be filled before the slider or the buttons are bound, as both private methods dereference
  // it.
  OwnedItem inventory_;
  int count_ = 1;
};
