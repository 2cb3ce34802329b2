/*
 * Sets up body parts that push enemies away, and walls that load their hit effect. Contacts from
 * physics pass through Touch to RepulseCharacter, which makes the final decision and can also be
 * called directly, so it tests the power again. InitializeForIngame must run before anything is
 * pushed, unless OwnerCharacter is already set.
 */
#include "battle/movement/RepulsiveBodyCollider.h"

#include "battle/character/Character.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "battle/movement/CharacterMovement.h"
#include "battle/movement/Flat.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "core/ResourceManager.h"
#include "engine/physics/Layers.h"

ComponentParts RepulsiveBodyCollider::Parts() {
  static constexpr Member fields[] = MEMBERS(RepulsiveBodyCollider, useDebugLog, repulsePower);
  return {.fields = fields};
}

void RepulsiveBodyCollider::InitializeForIngame() {
  // An owner that was set beforehand is kept.
  if (!OwnerCharacter) OwnerCharacter = Host()->GetAbove<Character>();
  if (OwnerCharacter) Host()->SetLayer(LayerNumber("RepulsiveBody"));
  const Ref<Collider> collider = Host()->Get<Collider>();
  if (!collider) return;
  // A trigger would let bodies pass through.
  collider->isTrigger = false;
  collider->Changed();
  const Ref<Rigidbody> body = Host()->GetOrAdd<Rigidbody>();
  body->useGravity = body->isKinematic = false;
  // Frozen on every axis, it can't be shifted or turned by what runs into it.
  body->freezePositionX = body->freezePositionY = body->freezePositionZ = body->freezeRotation = true;
  SetEnabled(collider, true);
}

void RepulsiveBodyCollider::FinalizeForIngame() {
  // Only the collider goes off; body and layer stay, and InitializeForIngame switches it on again.
  if (OwnerCharacter) SetEnabled(Host()->Get<Collider>(), false);
}

void RepulsiveBodyCollider::Touch(const Contact& contact, std::string_view entry) {
  if (repulsePower <= 0 || !contact.other) return;
  if (useDebugLog) {
    Global::LogManager()->AddLog(
        LOG_TYPE::CHARACTER,
        fmt::format("RepulsiveBodyCollider[ {} ].{}( {} )", Host()->Name(), entry, contact.other->Host()->Name()));
  }
  // Runs on entering and on staying, so the push is renewed while they touch. Something that is no
  // character is turned down there.
  RepulseCharacter(contact.other->Host()->Get<Character>());
}

bool RepulsiveBodyCollider::RepulseCharacter(const Ref<Character>& other) const {
  const IngameManager* battle = Level::IngameManager();
  if (repulsePower <= 0 || !battle || !battle->IsInBattle() || !OwnerCharacter || !other || !other->Movement)
    return false;
  if (other->characterTeam == OwnerCharacter->characterTeam) return false;
  const Vector3 away = FlatDirection(other->Host()->Position() - OwnerCharacter->Host()->Position());
  // At scale 2 and a power of 10 the push is 20, level, since the direction is flat.
  other->Movement->CollisionHitBack(away * (OwnerCharacter->ScaleFactor() * repulsePower));
  return true;
}

ComponentParts WallCollider::Parts() {
  static constexpr Member fields[] = MEMBERS(WallCollider, wallCollisionEffectResourcePath);
  return {.fields = fields};
}

void WallCollider::OnStarted() {
  Host()->SetLayer(LayerNumber("Wall"));
  // A task, so that starting doesn't wait for the load.
  if (Global::ResourceManager()) StartTask(this, GetwallCollisionEffectResource());
}

Task WallCollider::GetwallCollisionEffectResource() {
  const auto store = [this](const Ref<Object>& resource) { wallCollisionEffectResource = resource; };
  co_await Global::ResourceManager()->LoadAssetAsync<Object>(wallCollisionEffectResourcePath, {this, store}, false);
}
