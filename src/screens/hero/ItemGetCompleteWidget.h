#pragma once
#include "player/ItemTracking.h"
#include "ui/Widget.h"
#include "ui/icons/ItemIcon.h"

// Tells the player that he has as many of an item as he was looking for, and leads back to where he needs them.
class ItemGetCompleteWidget : public Widget {
 public:
  Ref<ItemIcon> _itemIcon;
  Ref<Text> _countText, _nameText;
  Ref<ButtonUIModule> _buttonUIModule;

  void InitializeWidget(const Value& trackingItemData) override;
  using Widget::InitializeWidget;
  void FinalizeWidget() override;
  void OnRemoveSelf() override;
  static ComponentParts Parts();

 private:
  void Set(const TrackingItemData& tracked);
};
