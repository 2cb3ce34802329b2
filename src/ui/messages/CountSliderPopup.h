#pragma once
#include "protocol/Items.h"
#include "ui/controls/SliderUIModule.h"
#include "ui/icons/ItemIcon.h"

// Asks how many of a stack. It lies in its screen's own layout, hidden until it is needed.
class CountSliderPopup : public Component {
 public:
  Ref<ItemIcon> _ItemIcon;
  Ref<SliderUIModule> _sliderUIModule;
  Ref<Text> _itemNametext, _selectCounttext, _holdtext;
  Ref<ButtonUIModule> _confirmButtonUIModule, _cancelButtonUIModule;
  Ref<Text> _titleText;

  // The answer: whether it was confirmed, and the count. Without anybody to answer to it stays closed.
  void Set(const std::shared_ptr<Database::game::t_inventory>& inventory, int maxCount, Callback<bool, int> action);
  static ComponentParts Parts();

 private:
  void PrintCount(float currentCount);
  void SetReturnAction(bool ison);

  Callback<bool, int> returnAction_;
  int currentCount_ = 0;
};
