#pragma once
#include "engine/widgets/Box.h"

namespace Engine {

// A value between two bounds. Every real change is reported at once, also one made by code or by new bounds.
class Slider : public Component {
 public:
  float minValue = 0, maxValue = 1;  // change them through SetRange
  float value = 0;                   // change it through Set
  bool wholeNumbers = false;
  bool interactable = true;
  Ref<Image> fill;  // the part of it that lies below the value
  Event<float> onValueChanged;

  void SetRange(float low, float high);
  void Set(float newValue);
  void SetSilently(float newValue);

  void OnEnabled() override { SetSilently(value); }
  static ComponentParts Parts();

 private:
  bool Change(float newValue);
};

// A line of text that the player writes.
class InputField : public Component {
 public:
  std::string text;  // change it through Set
  int characterLimit = 0;
  bool isPassword = false;
  bool interactable = true;
  Ref<Text> label;
  Event<const std::string&> onValueChanged;
  Event<const std::string&> onEndEdit;

  void Set(std::string newText);
  void SetSilently(std::string newText);

  static ComponentParts Parts();

 private:
  bool Change(std::string newText);
};

}  // namespace Engine
