#pragma once
#include "battle/Forward.h"
#include "engine/Task.h"
#include "engine/physics/Collider.h"

#include <string>

// A part of a body that stands in everybody's way and pushes enemies off. Physics tells whom it has run into, and
// whoever walks against it tells it himself: he keeps a hair's breadth away, which is no contact to physics.
class RepulsiveBodyCollider : public Component, public ContactHandler {
 public:
  bool useDebugLog = false;
  float repulsePower = 10;  // metres a second, for a character of the usual size; 0 pushes nobody
  Ref<Character> OwnerCharacter;

  void InitializeForIngame();
  void FinalizeForIngame();
  bool RepulseCharacter(const Ref<Character>& other) const;  // false for one that it doesn't push
  void OnCollisionEnter(const Contact& contact) override { Touch(contact, "OnCollisionEnter"); }
  void OnCollisionStay(const Contact& contact) override { Touch(contact, "OnCollisionStay"); }
  static ComponentParts Parts();

 private:
  void Touch(const Contact& contact, std::string_view entry);
};

// Marks a wall, and holds what is shown where shots hit it.
class WallCollider : public Component {
 public:
  std::string wallCollisionEffectResourcePath;
  Ref<Object> wallCollisionEffectResource;  // none until it is loaded

  void OnStarted() override;
  static ComponentParts Parts();

 private:
  Task GetwallCollisionEffectResource();
};
