#pragma once
#include "battle/Forward.h"
#include "battle/hits/Bodies.h"
#include "battle/hits/HitInfo.h"

#include <memory>
#include <string>
#include <vector>

class AttackCollider;
class DestructableBody;

// Where a body's volume lies, as its owner looks.
enum class BodyColliderLocationType : std::int32_t {
  CENTER = 0,
  FRONT = 1,
  BACK = 2,
  LEFT = 3,
  RIGHT = 4,
  MAX_COUNT = 5
};

// A volume of a character's body that can be hit. Every hit enters the game here. Some volumes are parts with hit
// points of their own, which break while they are weak, and grow back; others belong to such a part.
class BodyCollider : public Component, public ContactHandler {
 public:
  // By template.
  bool useDebugLog = false;
  std::string keyName;                 // by which the pieces that break off find their part
  std::string bodyTypeName = "Extra";  // by which weak points are chosen
  bool isEnableMeleeTargeting = false, isEnableRangeTargeting = false;
  bool showWeakPointMark = true;
  Ref<SceneObject> weakPointMarkAnchor, hpGaugeAnchor;
  Ref<BodyCollider> partBodyColliderParent;
  bool isRepulsiveBody = false;  // pushes others away
  float repulsePower = 10;
  bool disableColliderForDestructedState = false;
  bool ignoreSelfDamageForGroggyState = true, ignoreSelfDamageForNotWeakState = true;

  // Also by table, for the parts of monsters.
  bool IsPartBodyCollider = false, isDestructableBody = false, isOneTimeDestructableBody = false;
  float healthPointRestoreRatioSpeed = 0.1f;  // of its hit points in a second, while it is broken
  std::string destructedEventParameters;      // what its owner does when it breaks

  Ref<Character> OwnerCharacter;
  std::vector<Ref<BodyCollider>> partBodyColliderChilds;
  std::vector<Ref<DestructableBody>> DestructableBodies;

  bool IsEnableTargeting() const { return isEnableMeleeTargeting || isEnableRangeTargeting; }
  BodyColliderLocationType LocationType() const { return locationType_; }
  int TargetOverlapCount() const { return targetOverlapCount_; }  // how many aim at it
  void SetTargetOverlapCount(int count) { targetOverlapCount_ = std::max(0, count); }
  Ref<SceneObject> WeakPointMarkAnchor() const { return weakPointMarkAnchor ? weakPointMarkAnchor : Host(); }
  Ref<SceneObject> HpGaugeAnchor() const { return hpGaugeAnchor ? hpGaugeAnchor : Host(); }
  const Ref<Engine::Collider>& Collider() const { return collider_; }
  float BoundRadius();  // across the direction from which its owner looks at its target

  void InitializeForIngame();
  void FinalizeForIngame();
  void EnableCollider() { SetEnabled(collider_, true); }
  void DisableCollider() { SetEnabled(collider_, false); }

  // One hit, with or without a point. True when it can't hit anybody: no battle runs, or one of the two is gone or
  // dead. The last two arguments change nothing.
  bool ProcessDamage(AttackCollider& attackCollider, const HitInfo* hitInfo, const std::shared_ptr<Skill>& skill,
                     bool explosionDamage, float damageDeltaRatio);

  // Its part: of a volume that belongs to another one's, that one's.
  float MaxHealthPoint() const { return Root().maxHealthPoint_; }
  void SetMaxHealthPoint(float points) { maxHealthPoint_ = points; }
  float HealthPoint() const { return IsDestructionState() ? 0 : Root().healthPoint_; }
  bool IsDestructionState() const { return Root().isDestructionState_; }
  bool IsWeakState() const { return isWeakState_; }
  void SetIsWeakState(bool isWeak);
  bool IsGroggyWeakState() const { return isGroggyWeakState_; }
  void SetIsGroggyWeakState(bool isWeak);
  // The same damage for the part, where this client decides about it; and what another one has decided.
  void SelfDamage(const Ref<Character>& attacker, float damage);
  void LocalSelfDamage(float damage);
  void Destruct();
  void Restore();

  static ComponentParts Parts();
  void OnDestroyed() override { ShowMarks(false); }
  void Update() override;
  void LateUpdate() override;
  void OnCollisionEnter(const Contact& contact) override { Repulse(contact.other); }
  void OnCollisionStay(const Contact& contact) override { Repulse(contact.other); }

 private:
  struct Damage {
    float total = 0, elemental = 0;
    bool isCritical = false;
  };
  void Log(const std::string& text) const;
  const BodyCollider& Root() const;
  BodyColliderLocationType FindLocation() const;
  Damage CalcDamage(const AttackCollider& attackCollider, const std::shared_ptr<Skill>& skill) const;
  void ShakeCamera(const AttackCollider& attackCollider) const;
  void ApplyStiffen(const AttackCollider& attackCollider) const;
  void ProcessKnockBack(const AttackCollider& attackCollider, bool isPlayerAttack) const;
  void Repulse(const Ref<Engine::Collider>& other) const;
  bool CanBreak() const;
  void ShowHpGauge(bool show);
  void ShowWeakPoint(bool show);
  void ShowMarks(bool show) { ShowHpGauge(show), ShowWeakPoint(show); }

  Ref<Engine::Collider> collider_;
  bool isNeedToDisableCollider_ = false;
  BodyColliderLocationType locationType_ = BodyColliderLocationType::CENTER;
  int targetOverlapCount_ = 0;
  float boundRadius_ = 0;

  int maxHealthPointRatio_ = 1;  // grows each time it breaks
  float baseMaxHealthPoint_ = 100, maxHealthPoint_ = 100, healthPoint_ = 100;
  bool hasBeenDestructed_ = false, isDestructionState_ = false;
  bool isWeakState_ = false, isGroggyWeakState_ = false;
};
