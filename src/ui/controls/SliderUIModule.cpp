/*
 * Keeps a whole number in step between a slider, two step buttons, a label and a callback, and
 * ties a slider to an input field. In SliderUIModule a change goes through the slider: a button
 * sets it, its event reaches OnSliderValue, and that stores the number, reports it and binds the
 * buttons anew. Set has to come first, as it brings the callback and the range.
 */
#include "ui/controls/SliderUIModule.h"

#include "base/Numbers.h"
#include "core/Global.h"
#include "ui/PageManager.h"
#include "ui/controls/AndroidKeyboard.h"

#include <algorithm>
#include <cmath>

ComponentParts SliderUIModule::Parts() {
  static constexpr Member fields[] =
      MEMBERS(SliderUIModule, _slider, _plusButtonUIModule, _minusButtonUIModule, _valueText);
  return {fields, {}};
}

void SliderUIModule::Set(int max, Callback<float> valueChangedAction, float initvalue) {
  valueChangedAction_ = std::move(valueChangedAction);
  interactable_ = max > 0;
  // At least 1, because std::clamp needs a lower bound that isn't above the upper one. With a max
  // of 0 the callback hears 1 and the label reads "1/1", while slider and buttons are locked.
  maxCount_ = std::max(max, 1);
  if (!_slider) return;
  // A module can be set again for another item, and a listener left from the last time would
  // report each change twice. This drops listeners that others have added to the slider as well.
  _slider->onValueChanged.RemoveAll();
  _slider->interactable = interactable_;
  _slider->SetBounds(1, static_cast<float>(maxCount_));
  _slider->SetSilently(initvalue);
  _slider->onValueChanged.Add({this, &SliderUIModule::OnSliderValue});
  // The value was set silently, so the first report, the label and the buttons are done by hand.
  OnSliderValue(_slider->value);
}

void SliderUIModule::OnSliderValue(float value) {
  // The cast cuts the fraction off: 3.9 counts as 3.
  value_ = std::clamp(static_cast<int>(value), 1, maxCount_);
  valueChangedAction_(static_cast<float>(value_));
  SetButtonUIModules();
  SetText(_valueText, fmt::format("{}/{}", Numbers::Format(std::int64_t{value_}, "n0"),
                                  Numbers::Format(std::int64_t{maxCount_}, "n0")));
}

// Each action carries its target as a fixed number, so both buttons are bound again after every
// change. At 1 of 5, plus leads to 2, while minus would lead to 0 and is locked with an empty
// action.
void SliderUIModule::SetButtonUIModules() {
  const auto bind = [this](const Ref<ButtonUIModule>& button, int step) {
    if (!button) return;
    const int next = value_ + step;
    const bool isPossible = interactable_ && next >= 1 && next <= maxCount_;
    const auto go = [this, next] { _slider->Set(static_cast<float>(next)); };
    button->SetButtonAction(isPossible, isPossible ? Callback<>(this, go) : Callback<>());
  };
  bind(_plusButtonUIModule, 1);
  bind(_minusButtonUIModule, -1);
}

void InputFieldSlider::OnStarted() {
  slider_ = Host()->GetBelow<Slider>();
  inputField_ = Host()->GetBelow<InputField>();
  if (!slider_ || !inputField_) return;
  slider_->onValueChanged.Add({this, [this](float value) { inputField_->Set(Numbers::Write(value)); }});
  inputField_->onValueChanged.Add({this, [this](const std::string& text) {
                                     // Text that isn't a finite number, such as a field just
                                     // emptied, leaves the slider where it is.
                                     const auto value = Numbers::Read<float>(text);
                                     if (value && std::isfinite(*value)) slider_->Set(*value);
                                   }});
  // At the start the slider's value wins over what the field held.
  inputField_->Set(Numbers::Write(slider_->value));
}

ComponentParts ExtendInputField::Parts() {
  static constexpr NamedOperation operations[] = {OPERATION(ExtendInputField, OnClick)};
  return {{}, operations};
}

void ExtendInputField::OnClick() {
  AndroidKeyboard::Instance()->Open({this, &ExtendInputField::SetJavaValue}, text, isPassword);
}

void UIEdit::OnStarted() { Global::PageManager()->LoadLoginScene(); }
