#pragma once
#include "battle/Forward.h"
#include "engine/SceneObject.h"

#include <optional>
#include <string>

struct HitInfo;

// A part of a character's body that can be hit; some break.
class BodyCollider : public Component {
 public:
  Ref<Character> OwnerCharacter;
  std::string bodyTypeName;
  bool IsPartBodyCollider = false, isDestructableBody = false, isOneTimeDestructableBody = false;
  int MaxHealthPoint = 0;
  float healthPointRestoreRatioSpeed = 0;
  std::string destructedEventParameters;

  // What a hit does to its owner: buffs, damage, threat, a push.
  void ProcessDamage(const AttackCollider& attackCollider, const std::optional<HitInfo>& hitInfo);

  static ComponentParts Parts();

 private:
  void ProcessKnockBack(const AttackCollider& attackCollider);
};
