/*
 * Fills the popup, follows the slider and reports the answer once a button is pressed. The
 * slider's callback keeps the current count, and both buttons lead to SetReturnAction(), which
 * differs only in the flag it passes on.
 */
#include "ui/messages/CountSliderPopup.h"

#include "base/Numbers.h"
#include "ui/UIExtension.h"

ComponentParts CountSliderPopup::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CountSliderPopup, _ItemIcon, _sliderUIModule, _itemNametext, _selectCounttext, _holdtext,
              _confirmButtonUIModule, _cancelButtonUIModule, _titleText);
  return {fields, {}};
}

void CountSliderPopup::Set(const std::shared_ptr<Database::game::t_inventory>& inventory, int maxCount,
                           Callback<bool, int> action) {
  constexpr int kTitle = 160081;
  if (!inventory) return;
  if (_ItemIcon) _ItemIcon->SetIcon(*inventory);
  const auto item = TBL::ItemTable::Item::Find(inventory->item_id);
  SetText(_itemNametext, item ? item->Name : "");
  SetText(_holdtext, "/" + Numbers::Format(std::int64_t{maxCount}, "n0"));
  if (!action) return;
  returnAction_ = std::move(action);
  UIExtension::TextExtension::SetText(_titleText, kTitle);
  // Makes a separate callback for each button, with its answer captured by value.
  const auto answer = [this](bool ison) { return Callback<>(this, [this, ison] { SetReturnAction(ison); }); };
  if (_confirmButtonUIModule) _confirmButtonUIModule->SetButtonAction(true, answer(true));
  if (_cancelButtonUIModule) _cancelButtonUIModule->SetButtonAction(true, answer(false));
  if (_sliderUIModule) _sliderUIModule->Set(maxCount, {this, &CountSliderPopup::PrintCount});
  SetActive(Host(), true);
}

void CountSliderPopup::PrintCount(float currentCount) {
  // The slider reports a float; the fraction is cut off, so 3.7 counts as 3.
  currentCount_ = static_cast<int>(currentCount);
  SetText(_selectCounttext, Numbers::Format(std::int64_t{currentCount_}, "n0"));
}

void CountSliderPopup::SetReturnAction(bool ison) {
  SetActive(Host(), false);
  // The popup is hidden and the action copied before the call, since the action may call Set()
  // again, which shows the popup and replaces returnAction_. Cancelling passes the count too, so
  // the receiver must look at the flag first.
  const Callback<bool, int> action = returnAction_;
  action(ison, currentCount_);
}
