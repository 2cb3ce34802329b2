#pragma once
#include "ui/controls/ButtonUIModule.h"

// Buttons of which one is chosen. Choosing one presses it, so a locked one says why instead.
class TabButtons {
 public:
  TabButtons() = default;
  TabButtons(const TabButtons&) = delete;

  void Bind(std::vector<Ref<ButtonUIModule>> buttons, Callback<int> onSelect);
  // Of a page's or widget's list.
  void Bind(std::span<const CustomButton> buttons, Callback<int> onSelect);
  void Select(int index);
  int Selected() const { return selected_; }  // -1 before the first choice
  void AwaitAnother() { selected_ = -1; }     // what the chosen one leads to didn't come: a touch on it counts again

 private:
  std::vector<Ref<ButtonUIModule>> buttons_;
  int selected_ = -1;
};
