/*
 * Carries the attack's numbers from a weapon's collider to the bullet that leaves it, then steers
 * the bullet frame by frame and lets it burst. A pooled object starts over in
 * InitializeRecycleObject and may burst once more in DestroyRecycleObject. Explosion hands the
 * bodies it finds to BodyCollider::ProcessDamage, and its effect can be an AttackCollider itself,
 * filled through the same TransitionAttackInfo. The mark on the ground that warns of a shot is
 * loaded by a coroutine, which has to be stopped before the mark is given back.
 */
#include "base/Random.h"
#include "battle/actions/Attack.h"
#include "battle/appearance/Pulses.h"
#include "battle/appearance/TrailEffect.h"
#include "battle/character/Character.h"
#include "battle/hits/AttackCollider.h"
#include "battle/hits/BodyCollider.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "core/Global.h"
#include "core/RecycleObject.h"
#include "engine/Time.h"
#include "engine/animation/Animator.h"
#include "engine/physics/Physics.h"

// Bullets from the shot until they are back in their pool; explosions; mines.

void AttackCollider::TransitionAttackInfo(const std::shared_ptr<Attack>& attack, AttackCollider& bullet,
                                          const Ref<SceneObject>& guidTarget) {
  const AttackInfo& info = *attack->Info;
  bullet.IsRangeAttackBullet = true;
  bullet.isRangeAttackLandMine = info.isRangeAttackLandMine;
  bullet.isGuidedRangeAttack = info.isGuidedRangeAttack;
  const Ref<Character> target = owner_ ? owner_->TargetCharacter() : nullptr;
  if (info.isGuidedRangeAttack) {
    // An explicit target wins over the one the owner is fighting. With neither, the bullet keeps
    // the target it had, and UpdateGuidedRangeAttackMoving leaves it in free flight if that is
    // null.
    if (guidTarget) {
      bullet.guidedRangeAttackTarget = guidTarget;
    } else if (target) {
      bullet.guidedRangeAttackTarget = target->Battle->GetGuidedRangeAttackTarget();
    }
    Random& random = SharedRandom();
    // The random tenth of a second keeps bullets fired together from braking and turning in the
    // same frame.
    bullet.guidedLaunchTime = random.Between(info.guidedRangeAttackLaunchTime, info.guidedRangeAttackLaunchTime + 0.1f);
    bullet.guidedSlowDownTime = 0.1f;
    bullet.guidedAttackDelayTime =
        random.Between(info.guidedRangeAttackDelayTime_Min, info.guidedRangeAttackDelayTime_Max);
    bullet.guidedRangeAttackMovingSpeed = info.guidedRangeAttackMovingSpeed;
    bullet.guidedRangeAttackGuidePower = info.guidedRangeAttackGuidePower;
  }
  bullet.RangeAttackMaximumRange = info.validMaxDistance() * 1.05f;
  bullet.ricochetRadius = info.ricochetRadius;
  bullet.ricochetCount = info.ricochetCount;
  bullet.SetCurrentAttack(attack);
  bullet.currentSkill_ = attack->Skill.lock();
  bullet.SetOwnerCharacter(owner_);
  if (info.useTrailEffect && bullet.trailEffect) bullet.trailEffect->SetIsActive(true);
  // Without an owner there is no team, so the layer stays as it is and no warning is shown.
  if (!owner_) return;
  bullet.Host()->SetLayer(
      LayerNumber(owner_->characterTeam == CharacterTeam::BlueTeam ? "FriendAttack" : "EnemyAttack"));
  bullet.CreateRangeAttackWarningObject(target);
}

// Taken from its pool: what the last use has changed goes back to how the template has it.
void AttackCollider::InitializeRecycleObject() {
  SetActive(true);
  // Explosion returns early while hasExploded_ is set, so a reused bullet that kept the flag would
  // burst only when forced.
  hasExploded_ = isTracingBullet_ = false;
  SetEnabled(collider_, true);
  SetEnabled(Host()->Get<RotationEffect>(), true);
  if (rigidBody_) {
    rigidBody_->velocity = rigidBody_->angularVelocity = {};
    originalMotion_.ApplyTo(*rigidBody_);
  }
  // Characters left over from the last flight would be passed over by FindNearTarget when it skips
  // those already hit.
  alreadyHitCharacters_.clear();
  if (trailEffect) trailEffect->ClearTrail();
  alreadyHitFracture_.clear();
  followingTarget_ = nullptr;
}

// What sticks explodes when its time is over; at the end of a level there is nobody left to hurt.
void AttackCollider::DestroyRecycleObject() {
  notice_.Stop();
  const bool sticks = isRangeAttackAttachable || isTimeBomb || isHitTimeBomb;
  if (sticks && currentAttack_ && currentAttack_->Info->isExplosionAttack && Level::IngameManager() &&
      !Global::DestroyRecycleObjectImmediately)
    Explosion(false);
}

// Free flight, a halt, a moment of hovering; then it turns towards its target, more and more.
void AttackCollider::UpdateGuidedRangeAttackMoving() {
  // The life time divides the steering time further down, so a bullet without one is not guided at
  // all.
  if (!guidedRangeAttackTarget || !rigidBody_ || !recycleObject_ || recycleObject_->lifeTime <= 0) return;
  // The phases follow each other on one clock. With launch 0.3, slow-down 0.1 and delay 0.2, it
  // flies freely until age 0.3, brakes until 0.4, hovers until 0.6 and steers from then on.
  const float age = recycleObject_->Age - guidedLaunchTime;
  if (age < 0) return;
  Vector3& velocity = rigidBody_->velocity;
  const float speed = Length(velocity);
  if (age < guidedSlowDownTime) {
    // Each frame brakes from the speed the last one left, so the slowing adds up: at half time 10
    // becomes 5.05, and the next frame starts from there. The target speed is 0.1 and not 0, which
    // keeps a direction to normalize.
    velocity = Normalize(velocity) * Lerp(speed, 0.1f, age / guidedSlowDownTime);
    return;
  }
  const float steering = age - guidedSlowDownTime - guidedAttackDelayTime;
  if (steering < 0) {
    const Ref<Rotator> rotator = Host()->GetBelow<Rotator>(Visit::All);
    if (rotator && rotator->Able()) rotator->SetBooster(true);
    return;
  }
  // The share of the turn taken in this frame. With guide power 2, a frame of 0.02 s, life time 5
  // and 1 s of steering, it is 0.04 + 0.96 * 0.2 = 0.232. Direction and speed use the same share,
  // so late in its life the bullet heads almost straight for the target.
  const float part = Clamp01(Lerp(guidedRangeAttackGuidePower * Time().delta, 1, steering / recycleObject_->lifeTime));
  const Vector3 towards = Normalize(guidedRangeAttackTarget->Position() - Host()->Position());
  velocity = Slerp(Normalize(velocity), towards, part) * Lerp(speed, guidedRangeAttackMovingSpeed, part);
}

void AttackCollider::UpdateTracingBullet() {
  if (!tracingBulletTarget_) return;
  const Vector3 towards = Normalize(tracingBulletTarget_->Position() - Host()->Position());
  Host()->SetRotation(LookRotation(towards, Host()->Rotation()));
  // The blend is per call, not per second: from 10 towards 20 it gives 11, then 11.9.
  if (isGuidedRangeAttack) tracingBulletSpeed_ = Lerp(tracingBulletSpeed_, guidedRangeAttackMovingSpeed, 0.1f);
  Host()->SetPosition(Host()->Position() + towards * (tracingBulletSpeed_ * Time().delta));
}

// The limit shrinks to each closer candidate, so the last one kept is the nearest. One exactly at
// the limit does not count, and the result is null without a battle, an owner or a living enemy in
// reach.
Ref<Character> AttackCollider::FindNearTarget(float limitDistance, bool skipHit) const {
  const IngameManager* battle = Level::IngameManager();
  Ref<Character> nearest;
  if (!battle || !owner_) return nearest;
  for (const Ref<Character>& character : battle->AllCharacters()) {
    if (!character || character->characterTeam == owner_->characterTeam || character->Battle->IsDeathState) continue;
    if (skipHit && std::ranges::find(alreadyHitCharacters_, character) != alreadyHitCharacters_.end()) continue;
    const float distance = Distance(character->Host()->Position(), Host()->Position());
    if (distance >= limitDistance) continue;
    limitDistance = distance;
    nearest = character;
  }
  return nearest;
}

void AttackCollider::WallCollisionEnter() {
  if (IsRangeAttackBullet) Destroy();
}

// ---- Explosions

void AttackCollider::Explosion(const std::shared_ptr<Skill>& skill, bool isForceExplosion) {
  if (hasExploded_ && !isForceExplosion) return;
  Log("Explosion");
  // Set before the attack is checked, so a collider without an attack also counts as exploded.
  hasExploded_ = true;
  if (!currentAttack_) return;
  // The effect appears for any attack; only an explosion attack, or a forced call, goes on to hurt
  // those around.
  CreateExplosionObject();
  const AttackInfo& info = *currentAttack_->Info;
  if (!info.isExplosionAttack && !isForceExplosion) return;
  // Whoever the bullet struck directly can be hurt again by the blast. After this the list keeps a
  // character with several volumes in the radius from being hit once for each.
  alreadyHitCharacters_.clear();
  // Only a blast that comes from the body itself grows with its owner: radius 3 at scale 2 reaches
  // 6, while a bullet's stays 3.
  const float radius = info.explosionRadius * (!IsRangeAttackBullet && owner_ ? owner_->ScaleFactor() : 1);
  const Vector3 center = Host()->Position();
  for (const Ref<Engine::Collider>& found : OverlapSphere(center, radius, attackTargetLayerMask_)) {
    const Ref<BodyCollider> body = found ? found->Host()->Get<BodyCollider>() : nullptr;
    if (!body || std::ranges::find(alreadyHitCharacters_, body->OwnerCharacter) != alreadyHitCharacters_.end())
      continue;
    alreadyHitCharacters_.push_back(body->OwnerCharacter);
    const Vector3 point = found->WorldBounds().Center();
    const HitInfo hit{point, Normalize(center - point)};
    body->ProcessDamage(*this, &hit, skill, true, 0);
  }
}

// Its sparks, if it has any, go on hitting.
void AttackCollider::CreateExplosionObject() {
  const Ref<SceneObject> explosion = GetPooled(explosionEffectResourceObject_, Host()->Position());
  const Ref<AttackCollider> spark = explosion ? explosion->Get<AttackCollider>() : nullptr;
  if (!spark) return;
  AttackInfo& info = *currentAttack_->Info;
  TransitionAttackInfo(currentAttack_, *spark, nullptr);
  spark->isExplosionSpark = true;
  info.hitType = HitType::CycleHit;
  spark->cycleHitResetRemainTime_ = info.hitCycleTime;
  spark->Initialize();
  // The attack's own life time comes first, then that of its projectile. If neither is above 0,
  // the pooled object keeps the one it has.
  const float lifeTime = info.lifeTime > 0 ? info.lifeTime : info.projectileLifeTime;
  if (const auto pooled = explosion->Get<RecycleObject>(); pooled && lifeTime > 0) pooled->lifeTime = lifeTime;
}

// ---- Along the way

void AttackCollider::UpdateTerrainEffect() {
  effectRemainTime_ -= Time().delta;
  if (effectRemainTime_ > 0) return;
  effectRemainTime_ = terrainEffectInstanceTime;
  if (!terrainEffectResourceObject) return;
  // The effect lies where the collider points at the ground, not below it; with no ground within
  // 100 nothing appears.
  if (const auto hit = RayCast(Host()->Position(), Host()->Forward(), 100, LayerMask({"Ground"})))
    GetPooled(terrainEffectResourceObject, hit->point);
}

// Until its animation has armed it, it tries to open again and again.
void AttackCollider::UpdateLandMine() {
  if (IsLandMineActive) return;
  remainLandMineOpenActionTime_ -= Time().delta;
  if (remainLandMineOpenActionTime_ >= 0) return;
  remainLandMineOpenActionTime_ = LandMineOpenActionTime;
  SetAnimatorTrigger(AnimatorHash::IsActive);
}

void AttackCollider::ProcessLandmine(const Ref<BodyCollider>& body) {
  // There is no contact to take a point from, so the hit is placed one unit above the mine.
  const HitInfo hit{Host()->Position() + Vector3{0, 1, 0}};
  ProcessHit(body, &hit);
}

void AttackCollider::CreateRangeAttackWarningObject(const Ref<Character>& target) {
  if (!target) return;
  DestroyRangeAttackWarningObject();
  if (!rangeAttackWarningResourcePath.empty()) warning_ = Global::StartCoroutine(ShowWarning(target));
}

Task AttackCollider::ShowWarning(Ref<Character> target) {
  co_await LoadPooled(*this, warningResourceObject_, rangeAttackWarningResourcePath);
  // The target can disappear while the effect loads. The mark goes where the target stands once
  // loading is done, not where it stood at the shot.
  if (target) rangeAttackWarningObject_ = GetPooled(warningResourceObject_, target->Host()->Position());
}

void AttackCollider::DestroyRangeAttackWarningObject() {
  // Stopped first: a load still running would otherwise put up a new mark after the old one had
  // been given back.
  warning_.Stop();
  ReturnPooled(rangeAttackWarningObject_);
  rangeAttackWarningObject_ = nullptr;
}
