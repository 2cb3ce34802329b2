#pragma once
#include "engine/widgets/InputField.h"
#include "engine/widgets/Slider.h"
#include "ui/controls/ButtonUIModule.h"

// Chooses a number from 1 to a maximum, by a slider and by steps.
class SliderUIModule : public Component {
 public:
  Ref<Slider> _slider;
  Ref<ButtonUIModule> _plusButtonUIModule, _minusButtonUIModule;
  Ref<Text> _valueText;

  // The callback hears the first value at once, and then every change. With a maximum of 0 nothing can be chosen.
  void Set(int max, Callback<float> valueChangedAction, float initvalue = 1);
  int GetValue() const { return value_; }
  static ComponentParts Parts();

 private:
  void OnSliderValue(float value);
  void SetButtonUIModules();

  Callback<float> valueChangedAction_;
  int maxCount_ = 1, value_ = 0;
  bool interactable_ = false;
};

// A slider and a field that show the same value.
class InputFieldSlider : public Component {
 public:
  void OnStarted() override;

 private:
  Ref<Slider> slider_;
  Ref<InputField> inputField_;
};

// A field that the phone's own keyboard edits.
class ExtendInputField : public InputField {
 public:
  void OnClick();
  void SetJavaValue(const std::string& value) { Set(value); }
  static ComponentParts Parts();
};

// Sends the client to the login scene.
class UIEdit : public Component {
 public:
  void OnStarted() override;
};
