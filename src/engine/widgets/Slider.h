#pragma once
#include "engine/widgets/Box.h"

namespace Engine {

// A value between two bounds. Every real change is reported at once, also one made by code or by new bounds.
class Slider : public Component {
 public:
  float minValue = 0, maxValue = 1;  // change them through SetBounds
  float value = 0;                   // change it through Set
  bool wholeNumbers = false;
  bool interactable = true;
  Ref<Image> fill;  // the part of it that lies below the value
  Event<float> onValueChanged;

  void SetBounds(float least, float most);
  void Set(float newValue);
  void SetSilently(float newValue);

  void OnEnabled() override { SetSilently(value); }
  static ComponentParts Parts();

 private:
  bool Change(float newValue);
};

}  // namespace Engine
