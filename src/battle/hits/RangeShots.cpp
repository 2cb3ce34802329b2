/*
 * Fires a weapon's queued volleys. UpdateRangeShotInfos counts each one down, and when it is due
 * ShootRangeShot finds targets and picks one of four ways to shoot. The immediate way deals its
 * damage at once, by crosshair or ray. The others take a bullet for each shot and end in Launch,
 * which hands it the attack and sets it moving; shots at an ActionTarget are placed and aimed
 * before that. The helpers rely on ShootRangeShot having checked the owner and the attack.
 */
#include "base/Random.h"
#include "battle/actions/Attack.h"
#include "battle/character/Character.h"
#include "battle/character/NetworkSceneObject.h"
#include "battle/control/PlayerController.h"
#include "battle/hits/AttackCollider.h"
#include "battle/hits/BodyCollider.h"
#include "battle/hits/FirePoint.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "battle/level/LevelSetting.h"
#include "battle/movement/CharacterMovement.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "core/RecycleObject.h"
#include "core/ResourceManager.h"
#include "engine/Time.h"
#include "engine/World.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/Physics.h"

#include <map>
#include <numbers>

// How a weapon shoots: volleys over time, at whom, from where, and how a bullet is aimed.

bool AttackCollider::IsPlayers() const {
  // True only with both a battle and an owner, so code behind this test uses IngameManager() and
  // owner_ without checking them again.
  const IngameManager* battle = Level::IngameManager();
  return battle && owner_ && battle->PlayerCharacter == owner_;
}

// Raids have too many shooters to show them all.
bool AttackCollider::ShowsFireEffect() const {
  if (!owner_ || !CurrentIngameSetting().IsRaid() || !Global::IsInGame()) return true;
  const bool isOtherPlayer = owner_->IsPlayer() && !IsPlayers();
  // In a raid this drops companions, and other players who are not rangers. An owner who is
  // neither keeps the effect.
  return !owner_->IsCompanion() && (!isOtherPlayer || owner_->IsRanger());
}

// ---- When

void AttackCollider::UpdateRangeShotInfos() {
  // A shot may end in a hit that activates this weapon again, or has its owner begin a new life.
  for (std::size_t i = 0; i < rangeShotInfos_.size(); ++i) {
    // Works on a copy, since the shot may change the vector and leave a reference dangling. For
    // the same reason the index is tested again before the copy is written back.
    RangeShotInfo shot = rangeShotInfos_[i];
    shot.remainRangeAttackCoolTime -= Time().delta;
    if (shot.remainRangeAttackCoolTime <= 0) {
      ShootRangeShot(shot);
      // Counts down even if ShootRangeShot returned early, so an entry without an owner or attack
      // runs out instead of staying in the list.
      --shot.remainRangeAttackCount;
    }
    if (i < rangeShotInfos_.size()) rangeShotInfos_[i] = shot;
  }
  // Finished entries go only after the loop, so that its indices stay valid.
  std::erase_if(rangeShotInfos_, [](const RangeShotInfo& shot) { return shot.remainRangeAttackCount < 1; });
}

void AttackCollider::ShootRangeShot(RangeShotInfo& shot) {
  if (!owner_ || !shot.attack || !shot.attack->Info->isRangeAttack) return;
  Attack& attack = *shot.attack;
  const AttackInfo& info = *attack.Info;
  if (!attack.HasFindAttackTargets || info.updateAttackTargetsOnShot) attack.FindAttackTargets();
  // The first match wins: with a target count of 2 and a body count of 3, the shot goes to several
  // targets, not to several parts.
  if (owner_->characterClass == CharacterClass::Range && info.useRaycastRangeAttack) {
    ShootRange_Immediately(shot);
  } else if (info.rangeAttackMultiTargetCount >= 1) {
    ShootRange_MultiTarget(shot);
  } else if (info.rangeAttackMultiBodyCount < 1) {
    ShootRange_SingleTarget(shot);
  } else {
    ShootRangeToMultiBodyTarget(shot);
  }
  if (const auto& crosshair = CurrentIngameSetting().Crosshair; crosshair && IsPlayers()) crosshair->Recoil();
  // Set anew rather than added, so overshot time is lost: a cycle of 0.1 s with frames of 0.06 s
  // shoots every 0.12 s.
  shot.remainRangeAttackCoolTime = info.rangeAttackCycleTime;
}

// ---- From where

std::vector<Ref<FirePoint>> AttackCollider::ChooseFirePoints(const AttackInfo& info, bool allIfNone) const {
  std::vector<Ref<FirePoint>> chosen;
  const auto choose = [&](const std::vector<Ref<FirePoint>>& points, int index) {
    // Main and sub points are chosen separately. Of three points, index 1 picks the second, while
    // index -1 picks all three if allIfNone is set and none otherwise.
    if (index >= 0 && index < std::ssize(points)) {
      chosen.push_back(points[static_cast<std::size_t>(index)]);
    } else if (allIfNone) {
      chosen.insert(chosen.end(), points.begin(), points.end());
    }
  };
  if (info.useMainFirePoint) choose(rangeAttackMainFirePoints, info.mainFirePointIndex);
  if (info.useSubFirePoint) choose(rangeAttackSubFirePoints, info.subFirePointIndex);
  // Callers dereference the points they get, so empty ones must go here.
  std::erase_if(chosen, [](const Ref<FirePoint>& point) { return !point; });
  return chosen;
}

Ref<SceneObject> AttackCollider::GetBullet(const RangeShotInfo& shot, const FirePoint& firePoint) const {
  const std::string& path = shot.attack->Info->bulletResourcePath;
  // An attack that names no bullet uses the one of the fire point. A named one appears at the fire
  // point's position and rotation.
  if (path.empty()) return firePoint.GetBulletInstance();
  const SceneObject& place = *firePoint.Host();
  return GetPooled(Global::ResourceManager()->LoadAsset<SceneObject>(path, false), place.Position(), place.Rotation());
}

// ---- At whom

// The player shoots where his crosshair is. Others point their weapon at the body that they aim at, since each model
// holds it in its own way, and hit what comes first.
void AttackCollider::ShootRange_Immediately(const RangeShotInfo& shot) {
  const IngameSetting& setting = CurrentIngameSetting();
  bool usesCrosshair = false;
  if (IsPlayers()) {
    const auto& controller = Level::IngameManager()->PlayerController;
    const bool isAuto = controller && controller->IsAutoBattleMode;
    // In auto battle the crosshair counts only while the aiming stick is pressed.
    usesCrosshair = !isAuto || (setting.IngameControl() && setting.IngameControl()->AimingStick().IsPressingTouchStick);
  }
  // Taking this layer out lets the ray pass through what lies on it.
  const std::uint32_t enemies = attackTargetLayerMask_ & ~LayerMask({"Fracture"});
  // Each chosen point deals damage on its own, so two points strike the target twice.
  for (const Ref<FirePoint>& point : ChooseFirePoints(*shot.attack->Info, false)) {
    if (ShowsFireEffect()) point->PlayFireEffect();
    HitInfo hit;
    Ref<BodyCollider> target;
    bool hitsWall = false;
    if (usesCrosshair && setting.Crosshair) {
      target = setting.Crosshair->LockonBodyCollider();
      hitsWall = static_cast<bool>(setting.Crosshair->hitWallCollider());
      hit = setting.Crosshair->crossHairHitInfo();
    } else {
      const Ref<BodyCollider>& aim = owner_->Battle->TargetBodyCollider;
      // The aim is the same for all points, so without one the whole loop ends.
      if (!aim) return;
      const Vector3 goal = aim->Collider() ? aim->Collider()->WorldBounds().Center() : aim->Host()->Position();
      point->Host()->SetRotation(LookRotation(goal - point->Host()->Position(), point->Host()->Rotation()));
      const Vector3 forward = point->Host()->Forward();
      const auto found = RayCast(point->Host()->Position(), forward, 1000, enemies);
      // The ray decides who is hit, which may be someone other than the aim. A collider without a
      // BodyCollider leaves the target empty, and then there is neither damage nor effect.
      if (found) target = found->collider->Host()->Get<BodyCollider>();
      hit = {found ? found->point : Vector3(), forward};
    }
    // After a ray, hitNormal holds the direction of the shot, so its negative turns the effect
    // back towards the shooter.
    const Quaternion rotation = LookRotation(-hit.hitNormal, {});
    if (target) {
      target->ProcessDamage(*this, &hit, currentSkill_, false, 0);
      CreateHitEffect(hit.hitPoint, rotation, target);
    }
    if (hitsWall) CreateHitEffect(hit.hitPoint, rotation, nullptr);
  }
}

void AttackCollider::ShootRange_SingleTarget(const RangeShotInfo& shot) {
  for (const Ref<FirePoint>& point : ChooseFirePoints(*shot.attack->Info, true))
    ShootRangeShotFromFirePoint(shot, point, shot.attack->AttackTarget, false);
}

void AttackCollider::ShootRange_MultiTarget(const RangeShotInfo& shot) {
  const auto points = ChooseFirePoints(*shot.attack->Info, true);
  // The count drops only after the shot, so 1 means the last one. That one goes without the random
  // offset around the target character.
  const bool isLast = shot.remainRangeAttackCount == 1;
  for (const ActionTarget& target : std::vector(shot.attack->AttackTargets)) {
    for (const Ref<FirePoint>& point : points) ShootRangeShotFromFirePoint(shot, point, target, isLast);
  }
}

// One shot for each part of the target's body, the nearest first; those left over go to the nearest one.
void AttackCollider::ShootRangeToMultiBodyTarget(const RangeShotInfo& shot) {
  const AttackInfo& info = *shot.attack->Info;
  // Indices past the end fall back to the first entry: with 2 parts and 5 shots, shots 0 and 1 get
  // their own part, and 2, 3 and 4 go to the nearest. An empty list yields an empty entry, for
  // which nothing is fired.
  const auto orFirst = [](const auto& list, int index) {
    using Entry = typename std::remove_cvref_t<decltype(list)>::value_type;
    if (list.empty()) return Entry();
    return index >= 0 && index < std::ssize(list) ? list[static_cast<std::size_t>(index)] : list.front();
  };
  ActionTarget& target = shot.attack->AttackTarget;
  if (!target.target) {
    // Without a target the volley is still fired, shot i from sub point i.
    for (int i = 0; i < info.rangeAttackMultiBodyCount; ++i)
      ShootRangeShotFromFirePoint(shot, orFirst(rangeAttackSubFirePoints, i), target, false);
    return;
  }
  // The map sorts by its key, and squared distances sort like real ones without a root. Of parts
  // at exactly the same distance it keeps the first.
  std::map<float, Ref<BodyCollider>> byDistance;
  for (const Ref<BodyCollider>& body : target.target->Battle->bodyColliderInfos) {
    if (body && body->isEnableRangeTargeting)
      byDistance.emplace(SquaredLength(body->Host()->Position() - Host()->Position()), body);
  }
  target.targetBodyList.clear();
  for (const auto& [distance, body] : byDistance) target.targetBodyList.push_back(body);
  if (target.targetBodyList.empty() || (!info.useMainFirePoint && !info.useSubFirePoint)) return;
  // A copy, because target refers into the live attack, whose list could change while the shots go
  // out.
  const auto bodies = target.targetBodyList;
  for (int i = 0; i < info.rangeAttackMultiBodyCount; ++i) {
    // With the main point in use, all shots leave from that one place; otherwise they are spread
    // over the sub points.
    const auto point = info.useMainFirePoint ? orFirst(rangeAttackMainFirePoints, info.mainFirePointIndex)
                                             : orFirst(rangeAttackSubFirePoints, i);
    if (const Ref<BodyCollider> body = orFirst(bodies, i)) ShootRangeShotFromFirePoint(shot, point, body->Host());
  }
}

// ---- One bullet

void AttackCollider::ShootRangeShotFromFirePoint(const RangeShotInfo& shot, const Ref<FirePoint>& firePoint,
                                                 const Ref<SceneObject>& target) {
  const Ref<SceneObject> bullet = firePoint ? GetBullet(shot, *firePoint) : nullptr;
  if (!bullet) return;
  // No aiming here: the bullet starts along its own forward, and the target is passed on through
  // Launch.
  Launch(shot, bullet, bullet->Forward() * shot.attack->Info->projectileSpeed, target);
  if (ShowsFireEffect()) firePoint->PlayFireEffect();
}

void AttackCollider::ShootRangeShotFromFirePoint(const RangeShotInfo& shot, const Ref<FirePoint>& firePoint,
                                                 const ActionTarget& target, bool ignoreTargetCharacterRandomPosition) {
  const Ref<SceneObject> bullet = firePoint ? GetBullet(shot, *firePoint) : nullptr;
  if (!bullet) return;
  const AttackInfo& info = *shot.attack->Info;
  PlaceBullet(info, *bullet, target, ignoreTargetCharacterRandomPosition);
  // Read after PlaceBullet, since the aim must start from where the bullet really is.
  const Vector3 position = bullet->Position();
  Vector3 velocity = bullet->Forward() * info.projectileSpeed;

  const auto carrier = firePoint->Host()->GetAbove<NetworkSceneLocalTransform>();
  // Under a carrier that is told by others, the bullet keeps its own forward. A parabola is still
  // worked out, as it needs its upward speed.
  const bool isAimedByOthers = carrier && carrier->IsToldByOthers() && !info.rangeAttackParabola;
  if (info.isRangeAttackAutoAiming && owner_ && !isAimedByOthers) {
    const Vector3 way = AimPoint(info, *bullet, *firePoint, target) - position;
    velocity = Normalize(way) * info.projectileSpeed;
    if (info.rangeAttackParabola && info.projectileSpeed > 0) {
      const Vector3 flat{way.x, 0, way.z};
      // In a parabola projectileSpeed is the speed over the ground. The added 0.1 keeps the time
      // above zero for a target straight above, since the height is divided by it below.
      const float time = Length(flat) / info.projectileSpeed + 0.1f;
      velocity = Normalize(flat) * info.projectileSpeed;
      // Solves height = v * t + g * t * t / 2 for v. For a target 20 away at the same height, with
      // speed 10 and gravity -10, t is 2.1 and v is 10.5.
      velocity.y = way.y / time - 0.5f * World::Current().Physics().gravity.y * time;
    }
  }
  if (info.rangeAttackAngleRange > 0) {
    // The sine of half the angle is the radius of the random offset added to a unit direction. A
    // range of 60 degrees gives 0.5, which tilts the shot by at most 30 degrees. Multiplying by
    // the old length keeps the speed.
    const float spread = Clamp01(std::sin(info.rangeAttackAngleRange * (std::numbers::pi_v<float> / 180) * 0.5f));
    velocity = Normalize(Normalize(velocity) + PointInSphere(SharedRandom(), 1) * spread) * Length(velocity);
  }
  // With useFirePointDir the bullet keeps its look, though it may fly another way.
  if (!useFirePointDir) bullet->SetRotation(LookRotation(velocity, bullet->Rotation()));
  CreateIndicateEffect(position);
  Launch(shot, bullet, velocity, nullptr);
  if (ShowsFireEffect()) firePoint->PlayFireEffect();
}

void AttackCollider::PlaceBullet(const AttackInfo& info, SceneObject& bullet, const ActionTarget& target,
                                 bool isExact) const {
  const Vector3 off = PointInSphere(SharedRandom(), 1) * info.rangeAttackRandomPositionRadius;
  switch (info.rangeAttackBaseType) {
    case RangeAttackBaseType::TargetCharacter:
      // Without a target the bullet stays where the fire point put it.
      if (!target.target) return;
      // Only x and z of the offset are used, so the bullet starts exactly rangeAttackHeight above
      // the target's position.
      return bullet.SetPosition(target.target->Host()->Position() + Vector3{0, info.rangeAttackHeight, 0} +
                                (isExact ? Vector3() : Vector3{off.x, 0, off.z}));
    case RangeAttackBaseType::LevelCenter: {
      const auto level = Global::GameManager()->GetData<LevelSetting>();
      if (!level) return;
      const Vector3 center = level->Host()->Position();
      return bullet.SetPosition(Vector3{center.x, level->groundEffectHeight, center.z} + off);
    }
    default:
      bullet.SetPosition(bullet.Position() + off);
  }
}

// The last bone of the spine in a model without a place to aim at.
static Ref<SceneObject> FindSpine(const Ref<SceneObject>& object) {
  Ref<SceneObject> found;
  const std::string& name = object->Name();
  if (name.find("Bip") != name.npos && name.find("Spine") != name.npos) found = object;
  for (const Ref<SceneObject>& child : object->Children()) {
    if (!child->IsActiveSelf()) continue;
    // A match further down replaces the one above it, and a later sibling replaces an earlier one.
    // Inactive branches do not count.
    if (const auto below = FindSpine(child)) found = below;
  }
  return found;
}

Vector3 AttackCollider::AimPoint(const AttackInfo& info, const SceneObject& bullet, const FirePoint& firePoint,
                                 const ActionTarget& target) const {
  // Each source found below replaces the one before: 30 units ahead of the fire point, the place
  // to aim at on the owner's target, the attack's own target, and last the player's crosshair.
  Vector3 aim = bullet.Position() + firePoint.Host()->Forward() * 30;
  if (const Ref<Character>& enemy = owner_->TargetCharacter()) {
    const Ref<SceneObject>& place = enemy->Battle->transformForAim;
    if (const Ref<SceneObject> at = place ? place : FindSpine(enemy->Host())) aim = at->Position();
  }
  if (target.target) aim = target.targetPosition;
  // Lifts the aim to the fire point's height at least: from a point at 1.5, an aim at 0.8 becomes
  // 1.5. The crosshair comes later and is not lifted.
  if (info.rangeAttackAvoidBelowShot) aim.y = std::max(aim.y, firePoint.Host()->Position().y);
  const auto& crosshair = CurrentIngameSetting().Crosshair;
  // The crosshair does not count during a skill motion, and for a parabola it must be locked on.
  if (IsPlayers() && Level::IngameManager()->PlayerCamera && !owner_->Is(MotionCount::Skill) && crosshair &&
      crosshair->IsValidLockonPosition() && (!info.rangeAttackParabola || crosshair->IsLockonState()))
    aim = crosshair->LockonPosition();
  return aim;
}

void AttackCollider::Launch(const RangeShotInfo& shot, const Ref<SceneObject>& bullet, const Vector3& velocity,
                            const Ref<SceneObject>& guidTarget) {
  const Ref<AttackCollider> striker = bullet->Get<AttackCollider>();
  if (!striker) return;
  const AttackInfo& info = *shot.attack->Info;
  TransitionAttackInfo(shot.attack, *striker, guidTarget);
  if (const auto body = bullet->Get<Rigidbody>()) {
    const Vector3& spin = striker->rangeAttackRandomRotation;
    const auto draw = [](float most) { return SharedRandom().Between(0, most); };
    body->velocity = velocity;
    body->angularVelocity = striker->rangeAttackInitialAngularVelocity;
    // A random spin replaces the initial one entirely, each axis drawn between 0 and its own
    // limit.
    if (spin != Vector3()) {
      const float x = draw(spin.x), y = draw(spin.y), z = draw(spin.z);
      body->angularVelocity = {x, y, z};
    }
  }
  if (info.isRangeAttackLandMine) striker->IsLandMineActive = false;
  // The projectile's own life time wins if it is above 0. If neither value is, the pooled object
  // keeps the one it has.
  const float lifeTime = info.projectileLifeTime > 0 ? info.projectileLifeTime : info.lifeTime;
  if (const auto pooled = bullet->Get<RecycleObject>(); pooled && lifeTime > 0) pooled->lifeTime = lifeTime;
  // Last: it may hide the bullet for a moment.
  striker->Initialize();
}
