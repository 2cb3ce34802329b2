#include "engine/widgets/Slider.h"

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

void Slider::SetBounds(float least, float most) {
  minValue = least;
  maxValue = most;
  Set(value);
}

}  // namespace Engine
