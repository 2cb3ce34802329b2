#pragma once
#include "engine/physics/Collider.h"

namespace Engine {

class CharacterMover;

// An upright capsule that walks: it slides along walls, climbs steps and gentle slopes, and is stopped by what its
// layer meets, but never by colliders below its own object.
class CharacterController : public Collider {
 public:
  float radius = 0.5f, height = 2;
  float slopeLimit = 45, stepOffset = 0.3f;
  bool detectCollisions = true;  // whether others meet it; change it through SetDetectCollisions

  // Moves its object and tells each contact during the call. Does nothing while it is switched off.
  void Move(const Vector3& by);
  void SetDetectCollisions(bool on);
  bool IsGrounded() const;
  bool TouchedSides() const;
  bool TouchedAbove() const;
  const Vector3& Velocity() const { return velocity_; }  // of the last move, as it came out
  float WorldRadius() const;

  CharacterController();
  ~CharacterController() override;
  void OnEnabled() override;
  void OnDisabled() override;
  static ComponentParts Parts();

 protected:
  std::unique_ptr<btCollisionShape> MakeShape(const Vector3& scale) const override;

 private:
  Vector3 Middle() const;

  std::shared_ptr<CharacterMover> mover_;  // a contact may switch this off during a move
  float moverRadius_ = 0, moverHeight_ = 0;
  int moverLayer_ = -1;
  int sides_ = 0;
  Vector3 velocity_;
};

}  // namespace Engine
