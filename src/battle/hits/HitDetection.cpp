/*
 * Finds whom an attack strikes in three ways: by contacts and triggers of the physics, by one
 * capsule cast in front of the owner, and by spheres swept along the path of points on a weapon.
 * They lead to ProcessHit for a body or a breakable thing, or to ProcessGroundHit. There the
 * victims are noted, the impact is shown, and it is decided whether a shot sticks, explodes, flies
 * on or goes. Child parts and sweep points report to one AttackCollider and so share its list of
 * victims. Hits on bodies need an owner and a current attack.
 */
#include "battle/actions/Attack.h"
#include "battle/actions/Skill.h"
#include "battle/appearance/Pulses.h"
#include "battle/appearance/TrailEffect.h"
#include "battle/character/Character.h"
#include "battle/hits/AttackCollider.h"
#include "battle/hits/BodyCollider.h"
#include "battle/hits/FractureObject.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "battle/movement/CharacterMovement.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "core/RecycleObject.h"
#include "engine/Time.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/Physics.h"

// How an attack collider finds whom it hits, and what its hit does to itself.

// ---- Contacts

bool AttackCollider::IsEnemy(const Ref<BodyCollider>& body) const {
  if (!body || !body->OwnerCharacter || !owner_) return false;
  return !body->OwnerCharacter->IsDead() && body->OwnerCharacter->characterTeam != owner_->characterTeam;
}

// The layers see to it that only the other team's bodies touch it.
void AttackCollider::OnCollisionEnter(const Contact& contact) {
  // Land mines ignore solid contacts; the trigger methods below set them off.
  if (!contact.other || !currentAttack_ || currentAttack_->Info->isRangeAttackLandMine) return;
  const Ref<SceneObject> other = contact.other->Host();
  const Ref<BodyCollider> body = other->Get<BodyCollider>();
  const Ref<FractureObject> fracture = other->Get<FractureObject>();
  const bool isGround = other->Layer() == LayerNumber("Ground");
  if (!body && !fracture && !isGround) {
    // What is neither body, breakable nor ground matters only if it is a wall and this is a shot,
    // which then goes without an impact or a call to Explosion.
    if (IsRangeAttackBullet && other->Layer() == LayerNumber("Wall")) {
      SetActive(false);
      Destroy();
    }
    return;
  }
  // Above a speed of 0.1 the hit takes the direction in which the collider moves. Below that the
  // movement says too little, and the contact's normal is used.
  const HitInfo hit{contact.point, SquaredLength(Velocity()) > 0.01f ? Normalize(velocity_) : contact.normal};
  if (body) ProcessHit(body, &hit);
  if (fracture) ProcessHit(fracture, &hit);
  if (isGround && IsRangeAttackBullet && !isRangeAttackIgnoreAutoDestroyOnGroundCollision) ProcessGroundHit(hit);
}

// A weapon that rests in a body hits again with each cycle, be its volume solid or not.
void AttackCollider::OnCollisionStay(const Contact& contact) { OnTriggerStay(contact.other); }

void AttackCollider::OnTriggerEnter(const Ref<Engine::Collider>& other) {
  if (!currentAttack_ || !other) return;
  const Ref<BodyCollider> body = other->Host()->Get<BodyCollider>();
  if (!IsEnemy(body)) return;
  if (currentAttack_->Info->hitType == HitType::CycleHit) cycleHitResetRemainTime_ = currentAttack_->Info->hitCycleTime;
  if (isRangeAttackLandMine && IsLandMineActive) ProcessLandmine(body);
}

void AttackCollider::OnTriggerStay(const Ref<Engine::Collider>& other) {
  if (!currentAttack_ || !other) return;
  const bool isCycleHit = currentAttack_->Info->hitType == HitType::CycleHit;
  const bool isArmedMine = isRangeAttackLandMine && IsLandMineActive;
  if (!isCycleHit && !isArmedMine) return;
  const IngameManager* battle = Level::IngameManager();
  const Ref<BodyCollider> body = other->Host()->Get<BodyCollider>();
  if (!battle || !battle->IsInBattle() || !IsEnemy(body)) return;
  // This comes again for as long as the two touch. The list in ProcessHit keeps a character from
  // being struck twice, so the next cycle's hit needs that list emptied first.
  if (isCycleHit) ProcessHit(body, nullptr);
  if (isArmedMine) ProcessLandmine(body);
}

void AttackColliderChildPart::Initialize(const Ref<AttackCollider>& baseAttackCollider) {
  BaseAttackCollider = baseAttackCollider;
  const Ref<Rigidbody> body = Host()->GetOrAdd<Rigidbody>();
  Freeze(*body);
  if (!baseAttackCollider) return;
  Host()->SetLayer(baseAttackCollider->Host()->Layer());
  const Ref<Collider> volume = Host()->Get<Collider>(), &baseVolume = baseAttackCollider->Collider();
  // A solid part and a trigger part report through different callbacks, so a part has to be of the
  // same kind as its base for its touches to be treated alike.
  if (volume && baseVolume && volume->isTrigger != baseVolume->isTrigger) {
    volume->isTrigger = baseVolume->isTrigger;
    volume->Changed();
  }
  if (const Ref<Rigidbody>& baseBody = baseAttackCollider->RigidBody()) body->isKinematic = baseBody->isKinematic;
}
void AttackColliderChildPart::OnCollisionEnter(const Contact& contact) {
  if (BaseAttackCollider) BaseAttackCollider->OnCollisionEnter(contact);
}
void AttackColliderChildPart::OnCollisionStay(const Contact& contact) {
  if (BaseAttackCollider) BaseAttackCollider->OnCollisionStay(contact);
}
void AttackColliderChildPart::OnTriggerEnter(const Ref<Collider>& other) {
  if (BaseAttackCollider) BaseAttackCollider->OnTriggerEnter(other);
}
void AttackColliderChildPart::OnTriggerStay(const Ref<Collider>& other) {
  if (BaseAttackCollider) BaseAttackCollider->OnTriggerStay(other);
}

// ---- Casts

void AttackCollider::SimpleHitCheck(const std::shared_ptr<Skill>&) {
  const Ref<CharacterController> controller = owner_ ? owner_->Movement->CharacterController() : nullptr;
  if (!controller || !currentAttack_) return;
  const AttackInfo& info = *currentAttack_->Info;
  const SceneObject& body = *owner_->Host();
  // For a height of 2 and ratios of 0.5 in height and 1 in width and depth, the radius is 0.5, and
  // distance and width are 1 each. Lying sideways and swept forward with its round ends, the
  // capsule covers a space 2 wide, 1 high and 2 deep.
  const float height = controller->height * owner_->ScaleFactor();
  const float radius = height * info.simpleHitCheckHeightRatio * 0.5f;
  // The radius is taken off at both ends, which can leave nothing or less for small ratios; the
  // lower limit keeps the cast moving forward.
  const float distance = std::max(0.01f, height * info.simpleHitCheckDepthRatio - 2 * radius);
  const float width = std::max(0.f, height * info.simpleHitCheckWidthRatio - 2 * radius);
  const Vector3 center = owner_->Battle->CenterTransform()->Position();
  const Vector3 base{center.x, body.Position().y + radius * 0.5f, center.z};
  const Vector3 forward = body.Forward(), side = body.Right() * (width / 2), start = base + forward * radius;

  // The space that counts, as the owner sees it.
  const Vector3 size =
      Vector3{info.simpleHitCheckWidthRatio, info.simpleHitCheckHeightRatio, info.simpleHitCheckDepthRatio} *
      controller->height;
  const Vector3 middle = controller->center + Vector3{0, 0, size.z / 2 + controller->radius};
  for (const CastHit& found :
       CapsuleCastAll(start - side, start + side, radius, forward, distance, attackTargetLayerMask_)) {
    const Ref<BodyCollider> target = found.collider ? found.collider->Host()->Get<BodyCollider>() : nullptr;
    if (!target) continue;
    HitInfo hit{found.point, found.normal};
    // A point outside this space doesn't spare the target. Only the reported place and direction
    // are replaced, by a point at the owner's front: with a size.x of 2, an off.x of 1.2 is enough
    // for that.
    const Vector3 off = body.ToLocal(found.point) - middle;
    if (std::abs(off.x) > size.x / 2 || std::abs(off.y) > size.y / 2 || std::abs(off.z) > size.z / 2)
      hit = {base + forward * (controller->radius * owner_->ScaleFactor()), -forward};
    // If several colliders of one character are found, only the first counts, as ProcessHit then
    // knows the victim.
    ProcessHit(target, &hit);
  }
}

ComponentParts AttackSweepPoint::Parts() {
  static constexpr Member fields[] = MEMBERS(AttackSweepPoint, sweepRadius);
  return {.fields = fields};
}

void AttackSweepPoint::SetOwnerAttackCollider(const Ref<AttackCollider>& owner) {
  owner_ = owner;
  if (owner) Host()->SetLayer(owner->Host()->Layer());
}

void AttackSweepPoint::OnEnabled() {
  // Otherwise the first sweep after being switched on would start where the point was last and
  // strike everything in between.
  prevPosition_ = Host()->Position();
  velocity_ = {};
}

void AttackSweepPoint::Update() {
  const Vector3 position = Host()->Position();
  // While time stands still the last velocity is kept, and nothing is divided by zero.
  if (Time().delta > 0) velocity_ = (position - prevPosition_) / Time().delta;
  // The sweep needs the old position, so it has to run before prevPosition_ moves on.
  Sweep();
  prevPosition_ = position;
}

void AttackSweepPoint::Sweep() {
  const Vector3 way = Host()->Position() - prevPosition_;
  // Without movement there is no direction to normalize, so a point at rest strikes nobody.
  if (way == Vector3() || !owner_ || !owner_->OwnerCharacter() || !owner_->CurrentAttack()) return;
  const Vector3 along = Normalize(way);
  const float radius = sweepRadius * owner_->OwnerCharacter()->ScaleFactor();
  const float length = Length(way) + 2 * radius;
  const int ground = LayerNumber("Ground");
  for (const CastHit& found :
       SphereCastAll(prevPosition_, radius, along, Length(way), owner_->AttackTargetLayerMask())) {
    if (!found.collider) continue;
    const Ref<SceneObject> other = found.collider->Host();
    const Ref<BodyCollider> body = other->Get<BodyCollider>();
    const Ref<FractureObject> fracture = other->Get<FractureObject>();
    HitInfo hit{found.point, found.normal};
    // It is measured from one radius behind the start. With a way of 1 and a radius of 0.25 the
    // length is 1.5, and a point 0.5 ahead of the start lies at 0.75, within it.
    const Vector3 from = found.point - (prevPosition_ - along * radius);
    const float at = Dot(from, along);
    // A body that it touches from the start on has no point of its own.
    if (at <= 0 || at >= length || Length(from - along * at) > radius) hit = {prevPosition_, -along};
    if (body) owner_->ProcessHit(body, &hit);
    if (fracture) owner_->ProcessHit(fracture, &hit);
    if (other->Layer() == ground && !owner_->isRangeAttackIgnoreAutoDestroyOnGroundCollision)
      owner_->ProcessGroundHit(hit);
  }
}

// ---- What a hit does

void AttackCollider::ProcessHit(const Ref<BodyCollider>& targetBody, const HitInfo* hitInfo) {
  if (!targetBody || !targetBody->OwnerCharacter || !owner_ || !owner_->Battle || !currentAttack_) return;
  // The dead strike no more; only their shots still fly.
  if (owner_->Battle->IsDeathState && !IsRangeAttackBullet && !isExplosionSpark) return;
  const Ref<Character> victim = targetBody->OwnerCharacter;
  if (std::ranges::find(alreadyHitCharacters_, victim) != alreadyHitCharacters_.end()) return;
  // The victim is noted before the branches that return early, so it counts as struck even if the
  // shot only sticks to it or explodes. The count of ricochets below includes it too.
  alreadyHitCharacters_.push_back(victim);
  owner_->Battle->LastAttackHitElapsedTime = 0;
  owner_->Battle->SetHasAttackHitSucceeded(true);
  Spin(false);
  Engine::SetActive(PropulsionEffectObject, false);

  bool isOver = false;
  if (IsRangeAttackBullet && hitInfo) {
    ShowImpact(*hitInfo);
    SummonByHit();
    if (isRangeAttackAttachable) {
      StickTo(targetBody->Host());
      // Without this flag a shot that sticks ends here, before ProcessDamage.
      if (!isRangeAttackDamageOnAttach) return;
    } else if (currentAttack_->Info->isExplosionAttack && !hasExploded_) {
      return ExplodeAndGo();
    }
    if (isHitTimeBomb && rigidBody_) {
      rigidBody_->velocity = {};
      Freeze(*rigidBody_);
    }
    // The list already holds the present victim. With a ricochetCount of 2 the shot may fly on
    // after the first and the second, and the third, making 3, is its last.
    const bool canRicochet = ricochetRadius > 0 && std::ssize(alreadyHitCharacters_) <= ricochetCount;
    // A shot that may ricochet goes only when it finds nobody else;
    // isRangeAttackAutoDestroyOnCollision counts just for those that may not.
    isOver = canRicochet ? !Ricochet() : isRangeAttackAutoDestroyOnCollision;
  }
  targetBody->ProcessDamage(*this, hitInfo, currentSkill_, false, 0);
  // Destroying waits until now because ProcessDamage still works with this collider.
  if (isOver) Destroy();
}

void AttackCollider::ProcessHit(const Ref<FractureObject>& fracture, const HitInfo* hitInfo) {
  if (!fracture) return;
  // Whether it breaks depends only on the owner, and this runs at each touch. The list below
  // limits the impact, the sticking and the explosion to the first one.
  if (owner_ && owner_->Battle && owner_->Battle->isEnableFractureAction) fracture->Fracture(hitInfo, owner_);
  if (std::ranges::find(alreadyHitFracture_, fracture) != alreadyHitFracture_.end()) return;
  alreadyHitFracture_.push_back(fracture);
  if (!IsRangeAttackBullet || !hitInfo) return;
  ShowImpact(*hitInfo);
  if (isRangeAttackAttachable) StickTo(fracture->Host());
  if (isRangeAttackAutoDestroyOnCollision && (!isRangeAttackLandMine || IsLandMineActive)) ExplodeAndGo();
}

void AttackCollider::ProcessGroundHit(const HitInfo& hitInfo) {
  if (!IsRangeAttackBullet) return;
  ShowImpact(hitInfo);
  // A land mine that isn't active yet has to outlast its touch with the ground; it explodes here
  // only once IsLandMineActive is set.
  if (isRangeAttackAutoDestroyOnCollision && (!isRangeAttackLandMine || IsLandMineActive) &&
      !isRangeAttackIgnoreAutoDestroyOnGroundCollision)
    ExplodeAndGo();
}

void AttackCollider::ExplodeAndGo() {
  // The explosion comes first, as it starts from this collider, whose use ends with Destroy.
  Explosion(false);
  Destroy();
}

void AttackCollider::ShowImpact(const HitInfo& hitInfo) {
  // A hit without a direction, its normal being zero, shows its effect against the way the shot
  // faces.
  const Vector3 direction = SquaredLength(hitInfo.hitNormal) > 0 ? hitInfo.hitNormal : -Host()->Forward();
  CreateHitEffect(hitInfo.hitPoint, LookRotation(direction, {}), nullptr);
  const Ref<RotationEffect> spin = Host()->Get<RotationEffect>();
  if (spin && spin->StopRotationIfHit) SetEnabled(spin, false);
}

void AttackCollider::SummonByHit() {
  const std::string& trigger = currentAttack_->Info->hitSummonTriggerName;
  if (trigger.empty()) return;
  // The anchor is set before the skill is used, so the skill already finds this shot there.
  owner_->Battle->TransformForHitSummonAnchor = Host();
  if (const auto skill = owner_->Battle->FindSkill(trigger)) owner_->Battle->UseSkill(skill, Host()->Forward(), true);
}

void AttackCollider::StickTo(const Ref<SceneObject>& target) {
  if (rigidBody_) {
    // Kinematic, frozen and without its collider, the shot is no longer moved by forces and
    // touches nothing more.
    rigidBody_->isKinematic = true;
    Freeze(*rigidBody_);
    SetEnabled(collider_, false);
  }
  if (trailEffect) trailEffect->SetIsActive(false);
  if (isTimeBomb) {
    Engine::SetActive(TimeBombEffecObject, true);
    if (recycleObject_) recycleObject_->Reset(2);
  }
  // As a child of what it struck, it is carried along when that moves.
  Host()->SetParent(target);
}

// Whether there is somebody else to fly to.
bool AttackCollider::Ricochet() {
  const Ref<Character> next = FindNearTarget(ricochetRadius, true);
  // ProcessHit takes false as the end of the shot and destroys it after the damage.
  if (!next) return false;
  tracingBulletTarget_ = next->Battle->GetGuidedRangeAttackTarget();
  // The flight to the next target is no longer left to the physics, whose velocity would pull the
  // shot along its old way.
  if (rigidBody_) rigidBody_->isKinematic = true;
  tracingBulletSpeed_ = isGuidedRangeAttack ? 0 : currentAttack_->Info->projectileSpeed;
  return isTracingBullet_ = true;
}

void AttackCollider::CreateHitEffect(const Vector3& position, const Quaternion& rotation,
                                     const Ref<BodyCollider>& targetBody) {
  // The common effect stays unless an entry fits the victim's scale and has a resource; the first
  // such entry wins. ShowImpact passes no body and so gets the common one.
  Ref<SceneObject> effect = hitEffectResourceObject_;
  if (targetBody && targetBody->OwnerCharacter) {
    for (const HitEffectInfo& info : hitEffectInfos) {
      if (info.hitEffectScale != targetBody->OwnerCharacter->hitEffectScale || !info.hitEffectResourceObject) continue;
      effect = info.hitEffectResourceObject;
      break;
    }
  }
  GetPooled(effect, position, rotation);
}

// Just above the sea's level, however high the shot is.
void AttackCollider::CreateIndicateEffect(const Vector3& position) {
  GetPooled(IndicateEffectResourceObject_, {position.x, 0.001f, position.z});
}
