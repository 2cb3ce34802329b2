#pragma once
#include "engine/Event.h"
#include "engine/widgets/Box.h"
#include "engine/widgets/Pointers.h"

namespace Engine {

// A value between two bounds that a finger can set. Every real change is reported at once, also one that code or a new
// bound makes.
class Slider : public Component, public PointerHandler {
 public:
  float minValue = 0, maxValue = 1, value = 0;  // change them through the functions below
  bool wholeNumbers = false;
  bool interactable = true;
  Ref<Image> fill;        // shows the part of the way
  Ref<SceneObject> knob;  // stands at its end
  Event<float> onValueChanged;

  void Set(float to);
  void SetSilently(float to);
  void SetBounds(float least, float most);

  PointerKinds Handles() const override;
  void OnPointer(const PointerEvent& event) override;
  void OnCreated() override;
  void OnEnabled() override { Show(); }
  void Update() override;  // the screen may have been turned
  static ComponentParts Parts();

 private:
  float Within(float to) const;
  void Show();

  float width_ = 0;  // for which it shows its value
};

}  // namespace Engine
