/*
 * Readies a weapon or bullet for battle, switches it on and off, moves its state on each frame and
 * drives the weapon's own animator. Initialize gives it a layer and target mask from its owner's
 * team, then gathers its body, pool and templates. The current attack has to be set before
 * Initialize and Activate, since both read it for gravity, notice, shots and trail. Activate
 * queues the shots of a range attack in rangeShotInfos_, and LateUpdate works through that queue
 * for whatever is not itself a bullet. Template loading, the notice and the animator set-up are
 * coroutines started through Global.
 */
#include "battle/hits/AttackCollider.h"

#include "base/Random.h"
#include "battle/actions/Attack.h"
#include "battle/actions/Skill.h"
#include "battle/appearance/Pulses.h"
#include "battle/appearance/TrailEffect.h"
#include "battle/character/Character.h"
#include "battle/character/NetworkSceneObject.h"
#include "battle/hits/BodyCollider.h"
#include "battle/hits/Boomerang.h"
#include "battle/hits/FirePoint.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "core/RecycleObject.h"
#include "engine/Time.h"
#include "engine/World.h"
#include "engine/animation/Animator.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/physics/Layers.h"

// hitEffectResourceObject is left out of the members: the template names only the path, and
// InitializeResourceObject fills in the object.
static constexpr Member effectMembers[] = MEMBERS(HitEffectInfo, hitEffectScale, hitEffectResourcePath);
constinit const Type HitEffectInfo::type = StructType<HitEffectInfo>(effectMembers);

static constexpr Member handleMembers[] = MEMBERS(IKHandleInfo, handleName, handleTransform);
constinit const Type IKHandleInfo::type = StructType<IKHandleInfo>(handleMembers);

ComponentParts AttackCollider::Parts() {
  // Only what a template sets is listed. What the firing attack decides, such as
  // IsRangeAttackBullet or isGuidedRangeAttack, has to be set by code on each bullet.
  static constexpr Member fields[] = MEMBERS(
      AttackCollider, useDebugLog, attackSweepPoints, attackColliderChildParts, hitEffectResourcePath, hitEffectInfos,
      isTerrainEffectOn, terrainEffectResourceObject, terrainEffectInstanceTime, IndicateEffectResourcePath,
      groggyHitEffectResourcePath, explosionEffectResourcePath, noticeEffectResourcePath, ActiveEffectResourcePath,
      rangeAttackWarningResourcePath, relatedBodyCollider, weaponAnimator, trailEffect, effectAnchor, boomerang,
      hitAttachTarget, rangeAttackMainFirePoints, rangeAttackSubFirePoints, useFirePointDir, isNeedToAiming,
      weaponRootTransform, iKHandleInfos, rangeAttackInitialAngularVelocity, rangeAttackRandomRotation,
      isRangeAttackSynchDirectionWithVelocity, isRangeAttackAutoDestroyOnCollision,
      isRangeAttackIgnoreAutoDestroyOnGroundCollision, isRangeAttackAttachable, isRangeAttackDamageOnAttach, isTracing,
      tracingSpeed, isTimeBomb, isHitTimeBomb, ableRotation, TimeBombEffecObject, PropulsionEffectObject,
      goExplosionAreaIndicatorEffect, initPosition, LandMineOpenActionTime);
  static constexpr NamedOperation operations[] = {OPERATION(AttackCollider, WallCollisionEnter)};
  return {fields, operations};
}

void AttackCollider::Log(std::string_view operation) const {
  if (useDebugLog) {
    Global::LogManager()->AddLog(LOG_TYPE::CHARACTER,
                                 fmt::format("AttackCollider[ {} ].{}()", Host()->Name(), operation));
  }
}

void AttackCollider::SetOwnerCharacter(const Ref<Character>& owner) {
  owner_ = owner;
  // The boomerang keeps its own copy of the owner, so a change has to go through this method to
  // reach both.
  if (boomerang) boomerang->owner = owner;
}

// Without a network object nobody else could decide about the weapon, so the answer is yes.
bool AttackCollider::HasAuthority() const { return !NetworkSceneObject || NetworkSceneObject->HasAuthority(); }

// A sweep point measures its own motion, which takes precedence over the motion of the object's
// origin that LateUpdate measures.
Vector3 AttackCollider::Velocity() const { return velocitySweepPoint_ ? velocitySweepPoint_->Velocity() : velocity_; }

// The first entry with the name wins. Null means either that no entry matches or that the matching
// one has no transform.
Ref<SceneObject> AttackCollider::GetIKHandleTransform(std::string_view iKHandleName) const {
  for (const IKHandleInfo& info : iKHandleInfos) {
    if (info.handleName == iKHandleName) return info.handleTransform;
  }
  return nullptr;
}

// ---- Set-up

void AttackCollider::Initialize() {
  if (!Global::IsInGame()) return;
  // An owner that was set beforehand stays; the search upwards is only for an object that hangs
  // below its character.
  if (!owner_) SetOwnerCharacter(Host()->GetAbove<Character>());
  if (owner_) {
    const bool isBlue = owner_->characterTeam == CharacterTeam::BlueTeam;
    Host()->SetLayer(LayerNumber(isBlue ? "FriendAttack" : "EnemyAttack"));
    // Both teams can hit the Fracture layer. Without an owner this block is skipped and the mask
    // keeps its former value, which is 0 at first, so that nothing is targeted.
    attackTargetLayerMask_ = LayerMask({isBlue ? "EnemyBody" : "FriendBody", "Fracture"});
  }
  InitializeWeaponAnimator(true);
  BindPool();
  // This has to come before the changes to gravity and freezing below, because FindBody records
  // the body's motion as the template has it.
  FindBody();
  if (IsRangeAttackBullet) {
    if (rigidBody_ && currentAttack_ && currentAttack_->Info->rangeAttackParabola) rigidBody_->useGravity = true;
  } else {
    MakeSolid(collider_);
    if (rigidBody_) {
      // Freeze carries over isKinematic as it finds it and also turns gravity off, so the weapon
      // ends up non-kinematic but held in place.
      rigidBody_->isKinematic = false;
      Freeze(*rigidBody_);
    }
    Deactivate();
    rangeShotInfos_.clear();  // of its owner's last life
  }
  // The bullets' templates are requested now rather than at the first shot.
  for (const auto* points : {&rangeAttackMainFirePoints, &rangeAttackSubFirePoints}) {
    for (const Ref<FirePoint>& point : *points) {
      if (point) point->LoadBulletResource();
    }
  }
  LoadResources();
  // The first point that exists supplies Velocity(). Clearing the field first lets a changed list
  // take effect when this runs again; with no points, Velocity() falls back to velocity_.
  velocitySweepPoint_ = nullptr;
  for (const Ref<AttackSweepPoint>& point : attackSweepPoints) {
    if (!point) continue;
    point->SetOwnerAttackCollider(this);
    if (!velocitySweepPoint_) velocitySweepPoint_ = point;
  }
  for (const Ref<AttackColliderChildPart>& part : attackColliderChildParts) {
    if (part) part->Initialize(this);
  }
  // Both effects are put back to their starting state, since a pooled bullet comes through here
  // again at each shot.
  Engine::SetActive(TimeBombEffecObject, false);
  Spin(ableRotation);
  Engine::SetActive(PropulsionEffectObject, true);
  if (goExplosionAreaIndicatorEffect && currentAttack_) {
    for (const auto& particles : Host()->GetAllBelow<ParticleSystem>(Visit::All))
      particles->startSize = currentAttack_->Info->explosionRadius;
  }
  // A weapon still knows its last attack, but it is its shots that are announced.
  if (IsRangeAttackBullet && currentAttack_ && currentAttack_->Info->noticeTime > 0)
    StartNoticeProcess(currentAttack_->Info->noticeTime);
}

void AttackCollider::Spin(bool isOn) const {
  if (const Ref<Rotator> rotator = Host()->GetBelow<Rotator>(Visit::All)) rotator->SetAble(isOn);
}

void AttackCollider::FindBody() {
  if (!collider_) collider_ = Host()->Get<Engine::Collider>();
  // The motion is recorded once, when the body is first found. Recording it on a later call would
  // store a state that an earlier use had already changed.
  if (rigidBody_) return;
  rigidBody_ = Host()->Get<Rigidbody>();
  if (rigidBody_) originalMotion_ = BodyMotion::Of(*rigidBody_);
}

void AttackCollider::BindPool() {
  // The guard keeps a repeated Initialize from adding the two callbacks a second time, which would
  // run them twice for each event.
  if (recycleObject_) return;
  recycleObject_ = Host()->Get<RecycleObject>();
  if (!recycleObject_) return;
  recycleObject_->OnInitializeCallback.Add({this, &AttackCollider::InitializeRecycleObject});
  recycleObject_->OnDestroyCallback.Add({this, &AttackCollider::DestroyRecycleObject});
}

// Templates that it loads when it is first made ready, in this order.
struct AttackCollider::Resource {
  std::string AttackCollider::* path;
  Ref<SceneObject> AttackCollider::* object;
};
// Each entry pairs a path with the field that receives its template. The notice effect is not
// among them, because GiveNotice loads it itself.
const AttackCollider::Resource AttackCollider::resources[] = {
    {&AttackCollider::hitEffectResourcePath, &AttackCollider::hitEffectResourceObject_},
    {&AttackCollider::groggyHitEffectResourcePath, &AttackCollider::groggyHitResourceObject_},
    {&AttackCollider::explosionEffectResourcePath, &AttackCollider::explosionEffectResourceObject_},
    {&AttackCollider::ActiveEffectResourcePath, &AttackCollider::ActiveEffectResourceObject_},
    {&AttackCollider::IndicateEffectResourcePath, &AttackCollider::IndicateEffectResourceObject_}};

void AttackCollider::LoadResources() {
  if (loading_.IsRunning()) return;
  // An empty path doesn't count as missing, so a collider that has all its templates starts no
  // coroutine at the next shot. A load that yielded null leaves its field empty and is tried again
  // by the next Initialize.
  const auto isMissing = [this](const Resource& one) { return !(this->*one.path).empty() && !(this->*one.object); };
  const auto isEffectMissing = [](const HitEffectInfo& info) {
    return !info.hitEffectResourcePath.empty() && !info.hitEffectResourceObject;
  };
  // On the root object: it goes on while this one is switched off.
  if (std::ranges::any_of(resources, isMissing) || std::ranges::any_of(hitEffectInfos, isEffectMissing))
    loading_ = Global::StartCoroutine(InitializeResourceObject());
}

Task AttackCollider::InitializeResourceObject() {
  for (const Resource& one : resources) co_await LoadPooled(*this, this->*one.object, this->*one.path);
  // The reference into hitEffectInfos is kept while the load is awaited, so the list must not grow
  // or shrink until this has finished.
  for (HitEffectInfo& info : hitEffectInfos)
    co_await LoadPooled(*this, info.hitEffectResourceObject, info.hitEffectResourcePath);
}

void AttackCollider::EnableSweepPoints(bool enable) {
  for (const Ref<AttackSweepPoint>& point : attackSweepPoints) SetEnabled(point, enable);
}

// ---- On and off

void AttackCollider::Activate(const std::shared_ptr<Skill>& skill) {
  Log("Activate");
  // With its body part destroyed nothing changes at all: the object stays as it was and the lists
  // of victims are kept.
  if (relatedBodyCollider && relatedBodyCollider->IsDestructionState()) return;
  isActivated_ = true;
  prevPosition_ = Host()->Position();
  SetActive(true);
  // Forgetting the victims lets a new activation hit the same characters and fractures again.
  alreadyHitCharacters_.clear();
  alreadyHitFracture_.clear();
  isTracingBullet_ = false;
  tracingBulletTarget_ = nullptr;
  currentSkill_ = skill;
  remainLandMineOpenActionTime_ = LandMineOpenActionTime;
  // Without an attack the object is switched on all the same, but there are no shots, trail,
  // explosion or active effect.
  if (!currentAttack_) return;
  const AttackInfo& info = *currentAttack_->Info;
  if (info.isRangeAttack) {
    // This only queues; the firing is left to LateUpdate. A cycle count of 3 gives an entry with 3
    // shots remaining and a cool time of 0. Entries from earlier activations stay in the queue
    // beside it.
    rangeShotInfos_.push_back({currentAttack_, info.rangeAttackCycleCount});
  } else if (boomerang) {
    boomerang->StartBoomerangAction();
  }
  // The longer time wins, so a short attack can't cut a trail that is still running: with 0.8 s
  // remaining and a collider time of 0.5 s it stays at 0.8 s.
  if (info.useTrailEffect && trailEffect)
    trailEffect->SetRemainActiveTime(std::max(info.colliderActiveTime, trailEffect->RemainActiveTime()));
  if (info.explosionOnActivate) Explosion(skill, false);
  // The effect takes the rotation from before the random turn below.
  GetPooled(ActiveEffectResourceObject_, Host()->Position(), Host()->Rotation());
  if (rangeAttackRandomRotation != Vector3()) {
    // The sign of the range doesn't matter: 30 and -30 both draw between -30 and 30 degrees.
    const auto draw = [](float range) { return SharedRandom().Between(-std::abs(range), std::abs(range)); };
    const Vector3& range = rangeAttackRandomRotation;
    // Separate variables fix the order of the draws as x, y, z, so the same state of the shared
    // generator gives the same rotation. The result replaces the present rotation and isn't added
    // to it.
    const float x = draw(range.x), y = draw(range.y), z = draw(range.z);
    Host()->SetRotation(FromEuler({x, y, z}));
  }
}

// Shots still queued in rangeShotInfos_ are not dropped here; for a weapon, Initialize clears
// them.
void AttackCollider::Deactivate() {
  Log("Deactivate");
  isActivated_ = false;
  SetActive(false);
  hasExploded_ = false;
}

void AttackCollider::OnEnabled() {
  // Measuring starts afresh from here. Otherwise the first frame would count the way from where
  // the object was last switched off as speed.
  prevPosition_ = Host()->Position();
  velocity_ = {};
  isActivated_ = false;
}

void AttackCollider::StartNoticeProcess(float noticeTime) {
  // The object is off during the notice, so the coroutine can't depend on its being active.
  // Stopping the former notice keeps two calls in a row from activating it twice.
  Deactivate();
  notice_.Stop();
  notice_ = Global::StartCoroutine(GiveNotice(noticeTime));
}

Task AttackCollider::GiveNotice(float noticeTime) {
  // The countdown starts only after loading: with 0.3 s to load and a notice of 1 s, it strikes
  // after about 1.3 s. Later calls find the template in place and wait only for the notice.
  co_await LoadPooled(*this, noticeEffectResourceObject_, noticeEffectResourcePath);
  GetPooled(noticeEffectResourceObject_, Host()->Position(), Host()->Rotation());
  co_await Seconds(noticeTime);
  // The skill is read after the wait, so one that was set in the meantime is the one that counts.
  Activate(currentSkill_);
}

void AttackCollider::DisableFireEffects() {
  for (const auto* points : {&rangeAttackMainFirePoints, &rangeAttackSubFirePoints}) {
    for (const Ref<FirePoint>& point : *points) {
      if (point) Engine::SetActive(point->fireEffect, false);
    }
  }
}

void AttackCollider::Destroy() { ReturnPooled(Host()); }

// ---- Frames

void AttackCollider::Update() {
  if (isTracing) {
    // The nearest target is sought anew each frame. When none is found, the previous one is still
    // followed.
    if (const Ref<Character> near = FindNearTarget(kNoLimit, false)) followingTarget_ = near->Host();
    if (followingTarget_)
      Host()->SetPosition(Host()->Position() +
                          Normalize(followingTarget_->Position() - Host()->Position()) * tracingSpeed);
  }
  if (isTracingBullet_) UpdateTracingBullet();
}

void AttackCollider::LateUpdate() {
  const float delta = Time().delta;
  const Vector3 position = Host()->Position();
  // Moving 0.5 m in a frame of 0.02 s gives 25 m/s. While time stands still the last velocity is
  // kept, which also avoids dividing by zero.
  if (delta > 0) velocity_ = (position - prevPosition_) / delta;
  if (currentAttack_ && currentAttack_->Info->hitType == HitType::CycleHit) {
    cycleHitResetRemainTime_ -= delta;
    if (cycleHitResetRemainTime_ < 0) {
      // The timer restarts at the full cycle and drops the overshoot: from 0.05 s left, a frame of
      // 0.2 s leads to -0.15 and then to 0.5 for a cycle of 0.5 s, not 0.35. Only characters can
      // be hit again; fractures stay in their list.
      cycleHitResetRemainTime_ = currentAttack_->Info->hitCycleTime;
      alreadyHitCharacters_.clear();
    }
  }
  prevPosition_ = position;
  if (IsRangeAttackBullet) {
    // A guided bullet is exempt from the range limit. For the others the range is the straight
    // distance from initPosition, not the length of the path flown.
    if (isGuidedRangeAttack) {
      UpdateGuidedRangeAttackMoving();
    } else if (isActivated_ && Distance(position, initPosition) > RangeAttackMaximumRange) {
      ExplodeAndGo();
    }
    if (isRangeAttackSynchDirectionWithVelocity && rigidBody_)
      Host()->SetRotation(LookRotation(rigidBody_->velocity, Host()->Rotation()));
  } else if (!rangeShotInfos_.empty()) {
    UpdateRangeShotInfos();
  }
  if (isTerrainEffectOn) UpdateTerrainEffect();
  if (isRangeAttackLandMine) UpdateLandMine();
}

// ---- The weapon's own animator

void AttackCollider::InitializeWeaponAnimator(bool isIngame) {
  if (!weaponAnimator) return;
  weaponAnimator->culling = Animator::Culling::NoBonesWhileInvisible;
  // Only the latest call may finish; an earlier one still waiting would otherwise write its own
  // isIngame afterwards.
  initializeAnimationParams_.Stop();
  initializeAnimationParams_ = Global::StartCoroutine(InitializeAnimationParams(isIngame));
}

Task AttackCollider::InitializeAnimationParams(bool isIngame) {
  while (weaponAnimator && !weaponAnimator->IsInitialized()) co_await EndOfFrame();
  // The wait can also end because the animator has gone, so it is checked again before use.
  if (!weaponAnimator) co_return;
  // The list is rebuilt from the animator, so a repeated set-up adds no hash twice.
  weaponAnimatorParamNameHashes_.clear();
  for (const Parameter& parameter : weaponAnimator->Parameters()) {
    weaponAnimatorParamNameHashes_.push_back(parameter.hash);
    if (parameter.kind == ParameterKind::Trigger) weaponAnimator->SetBool(parameter.hash, false);
    // Packing mode is the opposite of being in a game: isIngame true sets it to false.
    if (parameter.hash == AnimatorHash::IsPackingMode) weaponAnimator->SetBool(parameter.hash, !isIngame);
  }
}

bool AttackCollider::KnowsParameter(std::int32_t hash) const {
  return weaponAnimator && weaponAnimator->IsInitialized() &&
         std::ranges::find(weaponAnimatorParamNameHashes_, hash) != weaponAnimatorParamNameHashes_.end();
}

// The animator here and that of the other players have the same setters.
template <class Set>
void AttackCollider::SetParameter(std::int32_t hash, bool sendToNetwork, const Set& set) {
  // This guards the network as well: a parameter that the local animator lacks isn't sent to the
  // others either.
  if (!HasAuthority() || !KnowsParameter(hash)) return;
  set(*weaponAnimator);
  // The local animator has been set by now, and the same call is repeated on the network's one if
  // there is any.
  if (!sendToNetwork || !NetworkSceneObject) return;
  if (const auto others = NetworkSceneObject->NetworkSceneAnimator()) set(*others);
}
void AttackCollider::SetAnimatorTrigger(std::int32_t hash) {
  // A trigger has no choice about sending: it goes to the other players whenever there is a
  // network object.
  SetParameter(hash, true, [hash](auto& animator) { animator.SetTrigger(hash); });
}
void AttackCollider::SetAnimatorBool(std::int32_t hash, bool value, bool sendToNetworkImmediately) {
  SetParameter(hash, sendToNetworkImmediately, [=](auto& animator) { animator.SetBool(hash, value); });
}
void AttackCollider::SetAnimatorInt(std::int32_t hash, int value, bool sendToNetworkImmediately) {
  SetParameter(hash, sendToNetworkImmediately, [=](auto& animator) { animator.SetInteger(hash, value); });
}
void AttackCollider::SetAnimatorFloat(std::int32_t hash, float value, bool sendToNetworkImmediately) {
  SetParameter(hash, sendToNetworkImmediately, [=](auto& animator) { animator.SetFloat(hash, value); });
}
// Reading needs no authority, unlike setting. An unknown parameter reads as false, or as 0 in the
// getters below, which can't be told from a real false or 0.
bool AttackCollider::GetAnimatorBool(std::int32_t hash) const {
  return KnowsParameter(hash) && weaponAnimator->GetBool(hash);
}
float AttackCollider::GetAnimatorInt(std::int32_t hash) const {
  // The integer is returned as a float, which is exact only up to 16777216 in size.
  return KnowsParameter(hash) ? static_cast<float>(weaponAnimator->GetInteger(hash)) : 0;
}
float AttackCollider::GetAnimatorFloat(std::int32_t hash) const {
  return KnowsParameter(hash) ? weaponAnimator->GetFloat(hash) : 0;
}
