/*
 * Prepares a part of a character's body to be hit in battle, works out where on the character it
 * lies and how thick it is, and pushes back opponents that touch a repulsive part.
 * InitializeForIngame finds the owner and collider that the other methods rely on, and resets
 * health and destruction for a new battle. FinalizeForIngame undoes the link to the parent part
 * and leaves the disabling of the collider to the next LateUpdate.
 */
#include "battle/hits/BodyCollider.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/character/Character.h"
#include "battle/hits/DestructableBody.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "battle/movement/CharacterMovement.h"
#include "battle/movement/Flat.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/Layers.h"

ComponentParts BodyCollider::Parts() {
  static constexpr Member fields[] = MEMBERS(
      BodyCollider, useDebugLog, keyName, bodyTypeName, isEnableMeleeTargeting, isEnableRangeTargeting,
      showWeakPointMark, weakPointMarkAnchor, hpGaugeAnchor, partBodyColliderParent, isRepulsiveBody, repulsePower,
      disableColliderForDestructedState, ignoreSelfDamageForGroggyState, ignoreSelfDamageForNotWeakState);
  return {fields};
}

void BodyCollider::Log(const std::string& text) const {
  if (useDebugLog)
    Global::LogManager()->AddLog(LOG_TYPE::CHARACTER, fmt::format("BodyCollider[ {} ] - {}", Host()->Name(), text));
}

void BodyCollider::InitializeForIngame() {
  if (!OwnerCharacter) OwnerCharacter = Host()->GetAbove<Character>();
  if (OwnerCharacter) {
    Host()->SetLayer(
        LayerNumber(OwnerCharacter->characterTeam == CharacterTeam::BlueTeam ? "FriendBody" : "EnemyBody"));
  }
  locationType_ = BodyColliderLocationType::CENTER;
  // A disabling still pending from the last FinalizeForIngame is dropped, or LateUpdate would
  // switch off the collider that is enabled below.
  isNeedToDisableCollider_ = false;
  collider_ = Host()->Get<Engine::Collider>();
  if (collider_) {
    MakeSolid(collider_);
    const Ref<Rigidbody> body = Host()->GetOrAdd<Rigidbody>();
    // A repulsive part is a dynamic body, yet Freeze then locks its position and rotation, so it
    // takes part in collisions without being moved by them.
    body->isKinematic = !isRepulsiveBody;
    Freeze(*body);
    EnableCollider();
    if (OwnerCharacter) locationType_ = FindLocation();
  }
  maxHealthPointRatio_ = 1;
  baseMaxHealthPoint_ = healthPoint_ = maxHealthPoint_;
  hasBeenDestructed_ = isDestructionState_ = false;
  targetOverlapCount_ = 0;
  if (partBodyColliderParent) {
    auto& siblings = partBodyColliderParent->partBodyColliderChilds;
    // The search keeps a repeated set-up from listing this part twice in its parent.
    if (std::ranges::find(siblings, Ref(this)) == siblings.end()) siblings.push_back(this);
  }
  DestructableBodies.clear();
}

void BodyCollider::FinalizeForIngame() {
  if (partBodyColliderParent) std::erase(partBodyColliderParent->partBodyColliderChilds, Ref(this));
  ShowMarks(false);
  isNeedToDisableCollider_ = collider_ && OwnerCharacter;
}

void BodyCollider::LateUpdate() {
  // The exchange clears the request as it reads it, so one FinalizeForIngame leads to one
  // disabling.
  if (std::exchange(isNeedToDisableCollider_, false)) DisableCollider();
}

// Needs both the collider and the owner, which is why InitializeForIngame calls it only with both
// at hand.
BodyColliderLocationType BodyCollider::FindLocation() const {
  const SceneObject& owner = *OwnerCharacter->Host();
  const Vector3 off = Flat(collider_->WorldBounds().Center() - OwnerCharacter->Battle->CenterTransform()->Position());
  const Ref<CharacterController> controller = OwnerCharacter->Movement->CharacterController();
  // Near the middle the direction says little, so such parts count as central: with a controller
  // radius of 0.5 and a scale of 2 the limit is 0.2.
  if (controller && Length(off) < 0.2f * controller->radius * OwnerCharacter->ScaleFactor())
    return BodyColliderLocationType::CENTER;
  const float ahead = Angle(off, owner.Forward());
  if (ahead < 30) return BodyColliderLocationType::FRONT;
  if (ahead > 150) return BodyColliderLocationType::BACK;
  // What is left lies between 30 and 150 degrees from straight ahead. A part 40 degrees off to the
  // right is 50 degrees from the right axis and so RIGHT; the same to the left is 130 degrees from
  // it and so LEFT.
  return Angle(off, owner.Right()) < 60 ? BodyColliderLocationType::RIGHT : BodyColliderLocationType::LEFT;
}

float BodyCollider::BoundRadius() {
  // Without a collider or an owner the last computed radius is returned.
  if (!collider_ || !OwnerCharacter) return boundRadius_;
  const Vector3 direction = Normalize(OwnerCharacter->Battle->TargetDirection);
  // The absolute value treats both directions of an axis alike, because the shapes are
  // symmetrical.
  const auto along = [&direction](const Vector3& axis) { return std::abs(Dot(direction, axis)); };
  if (const auto* box = dynamic_cast<const BoxCollider*>(collider_.Get())) {
    const float right = along(Host()->Right()), up = along(Host()->Up()), forward = along(Host()->Forward());
    // The box axis closest to the target direction decides: with 0.8 along right and 0.6 along
    // forward, a size.x of 2 gives a radius of 1.
    const float size = right > up && right > forward ? box->size.x
                       : up > right && up > forward  ? box->size.y
                                                     : box->size.z;
    boundRadius_ = size / 2;
  } else if (const auto* sphere = dynamic_cast<const SphereCollider*>(collider_.Get())) {
    boundRadius_ = sphere->radius;
  } else if (const auto* capsule = dynamic_cast<const CapsuleCollider*>(collider_.Get())) {
    // Blends from the radius at the side to half the height at the tip: radius 0.5 and height 2
    // give 0.5 across, 1 along the axis and 0.75 halfway between.
    boundRadius_ = capsule->radius + (capsule->height * 0.5f - capsule->radius) * along(Host()->Up());
  }
  return boundRadius_;
}

void BodyCollider::Repulse(const Ref<Engine::Collider>& other) const {
  const IngameManager* battle = Level::IngameManager();
  if (!isRepulsiveBody || !OwnerCharacter || !other || !battle || !battle->IsInBattle()) return;
  const Ref<Character> pushed = other->Host()->Get<Character>();
  // Characters on the owner's own layer are not pushed, which also covers the owner itself.
  if (!pushed || pushed->Host()->Layer() == OwnerCharacter->Host()->Layer()) return;
  const Vector3 away = FlatDirection(pushed->Host()->Position() - OwnerCharacter->Host()->Position());
  // The push grows with the owner's size, not with that of the pushed character: scale 2 and
  // repulsePower 3 multiply the direction by 6.
  pushed->Movement->CollisionHitBack(away * (OwnerCharacter->ScaleFactor() * repulsePower));
}
