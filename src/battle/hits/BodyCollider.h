#pragma once
#include "battle/Forward.h"
#include "engine/SceneObject.h"

#include <string>

// A part of a character's body that can be hit; some break.
class BodyCollider : public Component {
 public:
  Ref<Character> OwnerCharacter;
  std::string bodyTypeName;
  bool IsPartBodyCollider = false, isDestructableBody = false, isOneTimeDestructableBody = false;
  int MaxHealthPoint = 0;
  float healthPointRestoreRatioSpeed = 0;
  std::string destructedEventParameters;

  static ComponentParts Parts();
};
