#pragma once
#include "battle/Forward.h"
#include "engine/SceneObject.h"

// What strikes: a weapon, a bullet, a bare hand.
class AttackCollider : public Component {
 public:
  Ref<Character> Owner;
  Ref<SceneObject> effectAnchor;
  bool isNeedToAiming = false;           // its weapon points at the target
  Ref<SceneObject> weaponRootTransform;  // by turning this

  static ComponentParts Parts();
};
