#pragma once
#include "battle/Forward.h"
#include "engine/SceneObject.h"

// What strikes: a weapon, a bullet, a bare hand.
class AttackCollider : public Component {
 public:
  Ref<Character> Owner;
  Ref<SceneObject> effectAnchor;

  static ComponentParts Parts();
};
