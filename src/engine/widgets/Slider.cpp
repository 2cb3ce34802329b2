#include "engine/widgets/Slider.h"

#include "base/Utf8.h"

#include <algorithm>
#include <cmath>

namespace Engine {

ComponentParts Slider::Parts() {
  static constexpr Member fields[] = {MEMBER(Slider, minValue),     MEMBER(Slider, maxValue),     MEMBER(Slider, value),
                                      MEMBER(Slider, wholeNumbers), MEMBER(Slider, interactable), MEMBER(Slider, fill)};
  return {fields, {}};
}

bool Slider::Change(float newValue) {
  newValue = std::clamp(wholeNumbers ? std::round(newValue) : newValue, minValue, std::max(minValue, maxValue));
  if (fill) fill->fillAmount = maxValue > minValue ? (newValue - minValue) / (maxValue - minValue) : 1;
  return std::exchange(value, newValue) != newValue;
}

void Slider::SetSilently(float newValue) { Change(newValue); }

void Slider::Set(float newValue) {
  if (Change(newValue)) onValueChanged(value);
}

void Slider::SetRange(float low, float high) {
  minValue = low;
  maxValue = high;
  Set(value);
}

ComponentParts InputField::Parts() {
  static constexpr Member fields[] = {MEMBER(InputField, text), MEMBER(InputField, characterLimit),
                                      MEMBER(InputField, isPassword), MEMBER(InputField, interactable),
                                      MEMBER(InputField, label)};
  return {fields, {}};
}

bool InputField::Change(std::string newText) {
  if (characterLimit > 0) {
    const std::u32string characters = Utf8::ToCharacters(newText);
    const auto limit = static_cast<std::size_t>(characterLimit);
    if (characters.size() > limit) newText = Utf8::FromCharacters(std::u32string_view(characters).substr(0, limit));
  }
  if (newText == text) return false;
  text = std::move(newText);
  if (label) {
    label->markup = false;
    label->Set(isPassword ? std::string(Utf8::ToCharacters(text).size(), '*') : text);
  }
  return true;
}

void InputField::SetSilently(std::string newText) { Change(std::move(newText)); }

void InputField::Set(std::string newText) {
  if (Change(std::move(newText))) onValueChanged(text);
}

}  // namespace Engine
