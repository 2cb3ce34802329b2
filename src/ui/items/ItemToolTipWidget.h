#pragma once
#include "ui/Widget.h"

// Tells what a thing is, in a small box beside it. A touch anywhere closes it.
class ItemToolTipWidget : public Widget {
 public:
  Ref<Text> _descText;
  Ref<Box> _tooltipObject;

  // With the slot that shows an item: a reward or a material.
  void InitializeWidget(const Value& slot) override;
  using Widget::InitializeWidget;
  // Any text, beside any part of a screen; without one it stays where it is.
  void SetData(const Ref<Component>& of, std::string desc);
  static ComponentParts Parts();
};
