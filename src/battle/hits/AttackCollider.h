#pragma once
#include "battle/Forward.h"
#include "engine/SceneObject.h"

#include <memory>
#include <optional>
#include <vector>

struct AttackInfo;

// Where something was hit; the normal points out of it.
struct HitInfo {
  Vector3 hitPoint, hitNormal;
};

// What strikes: a weapon, a bullet, a bare hand. Each character is hit once while an attack keeps it active.
class AttackCollider : public Component {
 public:
  Ref<Character> Owner;
  Ref<SceneObject> effectAnchor;
  bool isNeedToAiming = false;           // its weapon points at the target
  Ref<SceneObject> weaponRootTransform;  // by turning this
  bool isActivated = false;

  void Activate(const Attack& attack);
  void Deactivate() { isActivated = false; }
  // Hits at once whatever stands in front of its owner, by the sizes that the attack's row gives.
  void SimpleHitCheck();
  void ProcessHit(const Ref<BodyCollider>& targetBody, const std::optional<HitInfo>& hitInfo);
  const std::shared_ptr<const AttackInfo>& CurrentAttackInfo() const { return currentAttack_; }

  static ComponentParts Parts();

 private:
  std::shared_ptr<const AttackInfo> currentAttack_;
  std::vector<Ref<Character>> alreadyHitCharacters_;
};
