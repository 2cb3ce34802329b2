#pragma once
#include "engine/ComponentType.h"
#include "engine/physics/Collider.h"

// On a trigger volume of the tutorial's level: whoever walks in has found the place, which then vanishes.
class TutorialEvent : public Component, public ContactHandler {
 public:
  void OnTriggerEnter(const Ref<Collider>& other) override;
  static ComponentParts Parts() { return {}; }
};
