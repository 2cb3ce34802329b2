#pragma once
#include "engine/widgets/Box.h"

namespace Engine {

class ToggleGroup;

// Something that is on or off. Every real change is reported at once, also one made by code.
class Toggle : public Component, public PointerHandler {
 public:
  bool isOn = false;       // change it through Set
  Ref<ToggleGroup> group;  // the next one above it, where there is one
  Event<bool> onValueChanged;

  void Set(bool on);
  void SetSilently(bool on);
  void Click();  // as the player does: a group may keep its last one on

  PointerKinds Handles() const override { return static_cast<PointerKinds>(PointerKind::Click); }
  void OnPointer(const PointerEvent&) override { Click(); }
  void OnEnabled() override;
  void OnDisabled() override;
  static ComponentParts Parts();

 private:
  bool Change(bool on);
  void SwitchOffOthers(void (Toggle::*set)(bool));
};

// Of its toggles one at most is on. A layout makes its box one with the word `one-on`.
class ToggleGroup : public Component {
 public:
  bool allowSwitchOff = false;  // for the player; code always may

  static ComponentParts Parts();

 private:
  friend class Toggle;
  std::vector<Ref<Toggle>> toggles_;  // the active ones
};

void SetToggle(const Ref<Toggle>& toggle, bool on);

}  // namespace Engine
