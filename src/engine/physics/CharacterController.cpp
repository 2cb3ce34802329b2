/*
 * Walks an object by handing its capsule to a `CharacterMover` and carrying the result back. The
 * mover works with the capsule's middle in the world, so places are passed on as differences from
 * `Middle`. It is kept between moves, and `sides_` goes in and out of each one, since the next
 * move depends on whether the last ended on the ground. Contact handlers run in the midst of a
 * move and may change or switch off what it uses.
 */
#include "engine/physics/CharacterController.h"

#include "engine/World.h"
#include "engine/physics/CharacterMover.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Space.h"

#include <cmath>

namespace Engine {

CharacterController::CharacterController() = default;
CharacterController::~CharacterController() = default;

ComponentParts CharacterController::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CharacterController, radius, height, slopeLimit, stepOffset, detectCollisions);
  return {fields, {}};
}

std::unique_ptr<btCollisionShape> CharacterController::MakeShape(const Vector3& scale) const {
  const float wide = radius * std::max(std::abs(scale.x), std::abs(scale.z));
  // Bullet wants the length between the two round ends: radius 0.5 and height 2 give 1. A height
  // below the diameter gives a ball.
  return std::make_unique<btCapsuleShape>(wide, std::max(0.f, height * std::abs(scale.y) - 2 * wide));
}

float CharacterController::WorldRadius() const {
  const Vector3 scale = Host()->Scale();
  return radius * std::max(std::abs(scale.x), std::abs(scale.z));
}

Vector3 CharacterController::Middle() const { return Host()->ToWorld(center); }

void CharacterController::OnEnabled() {
  if (detectCollisions) Collider::OnEnabled();
}

void CharacterController::OnDisabled() {
  if (detectCollisions) Collider::OnDisabled();
  mover_.reset();
  // Without a mover there is no ground either: the first move after this may not climb steps.
  sides_ = 0;
}

bool CharacterController::IsGrounded() const { return sides_ & kBelow; }
bool CharacterController::TouchedSides() const { return sides_ & kSides; }
bool CharacterController::TouchedAbove() const { return sides_ & kAbove; }

void CharacterController::SetDetectCollisions(bool on) {
  if (on == detectCollisions) return;
  // Calls the base directly, because this class's own `OnDisabled` would also drop the mover and
  // the touched sides.
  if (IsActiveAndEnabled()) on ? Collider::OnEnabled() : Collider::OnDisabled();
  detectCollisions = on;
}

void CharacterController::Move(const Vector3& by) {
  if (!IsActiveAndEnabled()) return;
  PhysicsWorld& physics = World::Current().Physics();
  PhysicsWorld::Space& space = physics.Ready();
  const Vector3 scale = Host()->Scale();
  const float wide = WorldRadius(), high = height * std::abs(scale.y);
  const int layer = Host()->Layer();
  // The mover gets its size, group and mask when it is made, so another scale or layer needs a new
  // one.
  if (!mover_ || moverRadius_ != wide || moverHeight_ != high || moverLayer_ != layer) {
    mover_ = std::make_shared<CharacterMover>(space.world, wide, high, static_cast<int>(1u << (layer & 31)),
                                              static_cast<int>(physics.layers.MetBy(layer)));
    moverRadius_ = wide, moverHeight_ = high, moverLayer_ = layer;
    mover_->onContact = [this, mover = mover_.get()](const ControllerContact& contact) {
      const auto* other = static_cast<Collider*>(contact.other->getUserPointer());
      if (!other || !IsActiveAndEnabled()) return;  // a handler may have switched this one off
      const ControllerHit hit{Ref<CharacterController>(this), Ref<Collider>(const_cast<Collider*>(other)),
                              FromBullet(contact.point),      FromBullet(contact.normal),
                              FromBullet(contact.direction),  contact.length};
      // The handlers see it where it has come to, and may put it elsewhere.
      Host()->SetPosition(Host()->Position() + FromBullet(mover->position) - Middle());
      const Vector3 shown = Host()->Position();
      for (const auto& handler : Host()->GetAll<ContactHandler>()) {
        if (handler) handler->OnControllerColliderHit(hit);
      }
      World::Current().Physics().Ready();  // without what they have moved or removed
      // Written only if a handler moved the object: rounding alone could make the place differ,
      // and the mover would take that for a move and end its slide.
      if (Host() && Host()->Position() != shown) mover->position = ToBullet(Middle());
    };
  }
  // Holds the mover until the end, as a handler may reset `mover_` while it runs.
  const std::shared_ptr<CharacterMover> mover = mover_;
  mover->stepHeight = stepOffset;
  // The cosine is compared with the height of a surface's normal: 45 degrees give about 0.707, and
  // flat ground has 1.
  mover->steepest = std::cos(slopeLimit * 3.14159265f / 180);
  mover->sides = sides_;
  // Cut to 31 bits so that it is never negative, as -1 stands for no family.
  mover->family = static_cast<int>(Ref<CharacterController>(this).Id() & 0x7FFFFFFF);
  mover->position = ToBullet(Middle());
  const Ref<SceneObject> host = Host();
  // While time stands still, the fixed step serves to measure the speed.
  sides_ = mover->Move(ToBullet(by), Time().delta > 0 ? Time().delta : Time().fixedStep);
  velocity_ = FromBullet(mover->velocity);
  if (!host) return;
  const Vector3 way = FromBullet(mover->position) - Middle();
  Host()->SetPosition(Host()->Position() + way);
}

}  // namespace Engine
