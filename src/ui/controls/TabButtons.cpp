/*
 * Turns a list of buttons into a choice of one: Bind gives each button an action that marks it,
 * unmarks the others and tells the listener its index, and Select goes the same way by clicking
 * the button.
 */
#include "ui/controls/TabButtons.h"

#include "base/Entries.h"

void TabButtons::Bind(std::vector<Ref<ButtonUIModule>> buttons, Callback<int> onSelect) {
  buttons_ = std::move(buttons);
  selected_ = -1;
  for (int i = 0; i < std::ssize(buttons_); ++i) {
    const Ref<ButtonUIModule>& button = buttons_[static_cast<std::size_t>(i)];
    if (!button) continue;
    const auto choose = [this, i, onSelect] {
      // The new index is stored before onSelect runs, so the listener already sees it in
      // Selected(), and an AwaitAnother() called from there isn't overwritten.
      if (std::exchange(selected_, i) == i) return;
      for (int k = 0; k < std::ssize(buttons_); ++k) {
        const Ref<ButtonUIModule>& each = buttons_[static_cast<std::size_t>(k)];
        if (!each) continue;
        if (k != i) SetToggle(each->_toggle, false);
        if (each->_button) each->_button->on = k == i;
      }
      onSelect(i);
    };
    button->SetButtonAction(true, {button, choose});
  }
}

void TabButtons::Bind(std::span<const CustomButton> buttons, Callback<int> onSelect) {
  std::vector<Ref<ButtonUIModule>> modules;
  // Empty entries are kept, so that the indexes stay those of the caller's list.
  for (const CustomButton& button : buttons) modules.push_back(button._buttonUIModule);
  Bind(std::move(modules), std::move(onSelect));
}

void TabButtons::Select(int index) {
  const Ref<ButtonUIModule>* const button = EntryOf(buttons_, index);
  if (button && *button && (*button)->_button) (*button)->_button->Click();
}
