#pragma once
#include "battle/character/CharacterTypes.h"
#include "battle/hits/Bodies.h"
#include "battle/hits/HitInfo.h"
#include "battle/hits/IAttackCollider.h"

#include <string>
#include <vector>

namespace Engine {
class Animator;
}
class AttackCollider;
class AttackSweepPoint;
class AttackColliderChildPart;
class Boomerang;
class FirePoint;
class FractureObject;
class RecycleObject;
class TrailEffect;
struct ActionTarget;

// A hit effect for targets of one size.
struct HitEffectInfo {
  ::HitEffectScale hitEffectScale{};
  std::string hitEffectResourcePath;
  Ref<SceneObject> hitEffectResourceObject;
  static const Type type;
};

// Where a hand holds the weapon.
struct IKHandleInfo {
  std::string handleName;
  Ref<SceneObject> handleTransform;
  static const Type type;
};

// Shots that an attack still fires.
struct RangeShotInfo {
  std::shared_ptr<Attack> attack;
  int remainRangeAttackCount = 1;
  float remainRangeAttackCoolTime = 0;
};

// What strikes: a weapon, a bullet, a bare hand, a mine, the sparks of an explosion. Its owner's attack switches it on
// for a time; while its object is active it hits the bodies of the other team, each character once. Every client runs
// every hit that it sees; the body that is hit decides what comes of it.
class AttackCollider : public Component, public ContactHandler, public IAttackCollider {
 public:
  // By template.
  bool useDebugLog = false;
  std::vector<Ref<AttackSweepPoint>> attackSweepPoints;
  std::vector<Ref<AttackColliderChildPart>> attackColliderChildParts;
  std::string hitEffectResourcePath, IndicateEffectResourcePath, groggyHitEffectResourcePath,
      explosionEffectResourcePath, noticeEffectResourcePath, ActiveEffectResourcePath, rangeAttackWarningResourcePath;
  std::vector<HitEffectInfo> hitEffectInfos;
  bool isTerrainEffectOn = false;
  Ref<SceneObject> terrainEffectResourceObject;
  float terrainEffectInstanceTime = 0.1f;
  Ref<BodyCollider> relatedBodyCollider;  // without this part of the body it can't strike
  Ref<Animator> weaponAnimator;
  Ref<TrailEffect> trailEffect;
  Ref<SceneObject> effectAnchor;
  Ref<::Boomerang> boomerang;
  Ref<SceneObject> hitAttachTarget;  // what carries the victims of attacks that hold them
  std::vector<Ref<FirePoint>> rangeAttackMainFirePoints, rangeAttackSubFirePoints;
  bool useFirePointDir = false;          // its shots look where the fire point does, not where they fly
  bool isNeedToAiming = false;           // its weapon points at the target
  Ref<SceneObject> weaponRootTransform;  // by turning this
  std::vector<IKHandleInfo> iKHandleInfos;

  // As a bullet, by template.
  Vector3 rangeAttackInitialAngularVelocity, rangeAttackRandomRotation;  // degrees
  bool isRangeAttackSynchDirectionWithVelocity = true;
  bool isRangeAttackAutoDestroyOnCollision = false, isRangeAttackIgnoreAutoDestroyOnGroundCollision = false;
  bool isRangeAttackAttachable = false, isRangeAttackDamageOnAttach = true;
  bool isTracing = false;     // it closes in on the nearest enemy
  float tracingSpeed = 0.1f;  // metres a frame
  bool isTimeBomb = false, isHitTimeBomb = false;
  bool ableRotation = false;  // what spins on it does so from the beginning
  Ref<SceneObject> TimeBombEffecObject, PropulsionEffectObject;
  Ref<SceneObject> goExplosionAreaIndicatorEffect;  // with one, its particles are as large as its explosion
  Vector3 initPosition;                             // from which its range counts
  float LandMineOpenActionTime = 3;

  // As a bullet, by the attack that fires it.
  bool IsRangeAttackBullet = false, isRangeAttackLandMine = false, isGuidedRangeAttack = false;
  bool IsLandMineActive = false;
  Ref<SceneObject> guidedRangeAttackTarget;
  float guidedLaunchTime = 0.2f, guidedSlowDownTime = 0.1f, guidedAttackDelayTime = 0.2f;
  float guidedRangeAttackGuidePower = 1, guidedRangeAttackMovingSpeed = 30;
  float RangeAttackMaximumRange = 100;
  float ricochetRadius = 0;
  int ricochetCount = 0;
  bool isExplosionSpark = false;

  const Ref<Character>& OwnerCharacter() const { return owner_; }
  void SetOwnerCharacter(const Ref<Character>& owner);
  const std::shared_ptr<Attack>& CurrentAttack() const override { return currentAttack_; }
  void SetCurrentAttack(const std::shared_ptr<Attack>& attack) override { currentAttack_ = attack; }
  Ref<SceneObject> Transform() const override { return Host(); }
  Ref<::NetworkSceneObject> NetworkSceneObject;  // of a weapon in a battle of several players
  bool HasAuthority() const;
  Vector3 Velocity() const;
  bool HasExploded() const { return hasExploded_; }
  const Ref<Engine::Collider>& Collider() const { return collider_; }
  const Ref<Rigidbody>& RigidBody() const { return rigidBody_; }
  std::uint32_t AttackTargetLayerMask() const { return attackTargetLayerMask_; }
  const std::vector<Ref<Character>>& AlreadyHitCharacters() const { return alreadyHitCharacters_; }
  Ref<SceneObject> GetIKHandleTransform(std::string_view iKHandleName) const;

  // For a battle: for a weapon when its owner's attacks are made ready, for a bullet at each shot.
  void Initialize();
  void Activate(const std::shared_ptr<Skill>& skill = {}) override;
  void Deactivate() override;
  void SetActive(bool show) override { Engine::SetActive(Host(), show); }
  void StartNoticeProcess(float noticeTime);  // a sign first, then it strikes
  void DisableFireEffects() override;
  void DisableAttackSweepPoint() { EnableSweepPoints(false); }
  void AbleAttackSweepPoint() { EnableSweepPoints(true); }
  void Destroy();

  // Hits.
  void SimpleHitCheck(const std::shared_ptr<Skill>& skill = {}) override;  // of the space in front of the owner
  void ProcessHit(const Ref<BodyCollider>& targetBody, const HitInfo* hitInfo);
  void ProcessHit(const Ref<FractureObject>& fracture, const HitInfo* hitInfo);
  void ProcessGroundHit(const HitInfo& hitInfo);
  bool IsEnemy(const Ref<BodyCollider>& body) const;
  void CreateHitEffect(const Vector3& position, const Quaternion& rotation, const Ref<BodyCollider>& targetBody);
  void CreateIndicateEffect(const Vector3& position);
  void Explosion(bool isForceExplosion) override { Explosion(currentSkill_, isForceExplosion); }
  void Explosion(const std::shared_ptr<Skill>& skill, bool isForceExplosion);
  void ProcessLandmine(const Ref<BodyCollider>& body);
  void WallCollisionEnter();

  // Makes `bullet` strike for this one's owner, steered to `guidTarget` if the attack's shots are guided.
  void TransitionAttackInfo(const std::shared_ptr<Attack>& attack, AttackCollider& bullet,
                            const Ref<SceneObject>& guidTarget);

  // The weapon's own animator. It knows its parameters some frames after `InitializeWeaponAnimator`; others are
  // ignored, and so is whoever doesn't decide about the weapon.
  void InitializeWeaponAnimator(bool isIngame);
  using IAttackCollider::SetAnimatorBool;
  using IAttackCollider::SetAnimatorTrigger;
  void SetAnimatorTrigger(std::int32_t paramNameHash) override;
  void SetAnimatorBool(std::int32_t paramNameHash, bool value, bool sendToNetworkImmediately) override;
  void SetAnimatorInt(std::int32_t paramNameHash, int value, bool sendToNetworkImmediately);
  void SetAnimatorFloat(std::int32_t paramNameHash, float value, bool sendToNetworkImmediately);
  bool GetAnimatorBool(std::int32_t paramNameHash) const;
  float GetAnimatorInt(std::int32_t paramNameHash) const;
  float GetAnimatorFloat(std::int32_t paramNameHash) const;

  static ComponentParts Parts();
  void OnEnabled() override;
  void OnDestroyed() override { DestroyRangeAttackWarningObject(); }
  void Update() override;
  void LateUpdate() override;
  void OnCollisionEnter(const Contact& contact) override;
  void OnCollisionStay(const Contact& contact) override;
  void OnTriggerEnter(const Ref<Engine::Collider>& other) override;
  void OnTriggerStay(const Ref<Engine::Collider>& other) override;

 private:
  void Log(std::string_view operation) const;
  void EnableSweepPoints(bool enable);
  void LoadResources();
  Task InitializeResourceObject();
  Task GiveNotice(float noticeTime);
  void FindBody();
  void BindPool();
  void InitializeRecycleObject();
  void DestroyRecycleObject();

  void ShowImpact(const HitInfo& hitInfo);
  void Spin(bool isOn) const;
  void SummonByHit();
  void StickTo(const Ref<SceneObject>& target);
  bool Ricochet();
  void ExplodeAndGo();

  // Shots.
  void UpdateRangeShotInfos();
  void ShootRangeShot(RangeShotInfo& shot);
  void ShootRange_Immediately(const RangeShotInfo& shot);
  void ShootRange_MultiTarget(const RangeShotInfo& shot);
  void ShootRange_SingleTarget(const RangeShotInfo& shot);
  void ShootRangeToMultiBodyTarget(const RangeShotInfo& shot);
  void ShootRangeShotFromFirePoint(const RangeShotInfo& shot, const Ref<FirePoint>& firePoint,
                                   const ActionTarget& target, bool ignoreTargetCharacterRandomPosition);
  void ShootRangeShotFromFirePoint(const RangeShotInfo& shot, const Ref<FirePoint>& firePoint,
                                   const Ref<SceneObject>& target);
  std::vector<Ref<FirePoint>> ChooseFirePoints(const AttackInfo& info, bool allIfNone) const;
  Ref<SceneObject> GetBullet(const RangeShotInfo& shot, const FirePoint& firePoint) const;
  void PlaceBullet(const AttackInfo& info, SceneObject& bullet, const ActionTarget& target, bool isExact) const;
  Vector3 AimPoint(const AttackInfo& info, const SceneObject& bullet, const FirePoint& firePoint,
                   const ActionTarget& target) const;
  void Launch(const RangeShotInfo& shot, const Ref<SceneObject>& bullet, const Vector3& velocity,
              const Ref<SceneObject>& guidTarget);
  bool ShowsFireEffect() const;
  bool IsPlayers() const;  // the local player's own

  // Flight.
  void UpdateGuidedRangeAttackMoving();
  void UpdateTracingBullet();
  void UpdateTerrainEffect();
  void UpdateLandMine();
  Ref<Character> FindNearTarget(float limitDistance, bool skipHit) const;
  void CreateRangeAttackWarningObject(const Ref<Character>& target);
  Task ShowWarning(Ref<Character> target);
  void DestroyRangeAttackWarningObject();
  void CreateExplosionObject();

  Task InitializeAnimationParams(bool isIngame);
  bool KnowsParameter(std::int32_t hash) const;
  template <class Set>
  void SetParameter(std::int32_t hash, bool sendToNetwork, const Set& set);

  Ref<Character> owner_;
  std::shared_ptr<Attack> currentAttack_;
  std::shared_ptr<Skill> currentSkill_;
  Ref<SceneObject> hitEffectResourceObject_, IndicateEffectResourceObject_, groggyHitResourceObject_,
      explosionEffectResourceObject_, noticeEffectResourceObject_, ActiveEffectResourceObject_, warningResourceObject_;
  struct Resource;
  static const Resource resources[];
  Task loading_, notice_, warning_;

  Ref<Engine::Collider> collider_;
  Ref<Rigidbody> rigidBody_;
  BodyMotion originalMotion_;
  Ref<RecycleObject> recycleObject_;
  Ref<AttackSweepPoint> velocitySweepPoint_;
  Vector3 velocity_, prevPosition_;
  std::uint32_t attackTargetLayerMask_ = 0;

  bool isActivated_ = false, hasExploded_ = false;
  std::vector<Ref<Character>> alreadyHitCharacters_;
  std::vector<Ref<FractureObject>> alreadyHitFracture_;
  float cycleHitResetRemainTime_ = 0;
  std::vector<RangeShotInfo> rangeShotInfos_;

  float remainLandMineOpenActionTime_ = 1;
  float effectRemainTime_ = 0;
  Ref<SceneObject> followingTarget_, rangeAttackWarningObject_;
  Ref<SceneObject> tracingBulletTarget_;
  float tracingBulletSpeed_ = 0;
  bool isTracingBullet_ = false;

  std::vector<std::int32_t> weaponAnimatorParamNameHashes_;
  Task initializeAnimationParams_;
};

// A further volume of a weapon.
class AttackColliderChildPart : public Component, public ContactHandler {
 public:
  Ref<AttackCollider> BaseAttackCollider;

  void Initialize(const Ref<AttackCollider>& baseAttackCollider);
  void OnCollisionEnter(const Contact& contact) override;
  void OnCollisionStay(const Contact& contact) override;
  void OnTriggerEnter(const Ref<Collider>& other) override;
  void OnTriggerStay(const Ref<Collider>& other) override;
};

// A point of a weapon that hits all along its way, however fast it swings.
class AttackSweepPoint : public Component {
 public:
  float sweepRadius = 0.25f;

  const Ref<AttackCollider>& OwnerAttackCollider() const { return owner_; }
  void SetOwnerAttackCollider(const Ref<AttackCollider>& owner);
  const Vector3& Velocity() const { return velocity_; }

  static ComponentParts Parts();
  void OnEnabled() override;
  void Update() override;

 private:
  void Sweep();

  Ref<AttackCollider> owner_;
  Vector3 velocity_, prevPosition_;
};
