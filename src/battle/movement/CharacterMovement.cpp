#include "battle/movement/CharacterMovement.h"

#include "battle/character/Character.h"
#include "engine/physics/CharacterController.h"

static constexpr Member stepMembers[] = {MEMBER(FootStepEffect, effectResourcePath),
                                         MEMBER(FootStepEffect, attackTriggerName)};
constinit const Type FootStepEffect::type = StructType<FootStepEffect>(stepMembers);

static constexpr Member members[] = {MEMBER(CharacterMovement, mass),
                                     MEMBER(CharacterMovement, jumpForwardSpeed),
                                     MEMBER(CharacterMovement, jumpUpSpeed),
                                     MEMBER(CharacterMovement, airJumpMaxCount),
                                     MEMBER(CharacterMovement, dodgeCoolTime),
                                     MEMBER(CharacterMovement, dodgeAnimationLength),
                                     MEMBER(CharacterMovement, randomDodgePossibility),
                                     MEMBER(CharacterMovement, leftFootStepEffect),
                                     MEMBER(CharacterMovement, rightFootStepEffect),
                                     MEMBER(CharacterMovement, leftHandStepEffect),
                                     MEMBER(CharacterMovement, rightHandStepEffect)};
constinit const Type CharacterMovement::type = StructType<CharacterMovement>(members);

Ref<Engine::CharacterController> CharacterMovement::CharacterController() {
  if (!characterController_) InitializeCharacterController();
  return characterController_;
}

// The capsule stands on the character's place.
void CharacterMovement::InitializeCharacterController() {
  if (!Owner()) return;
  characterController_ = Host()->GetOrAdd<Engine::CharacterController>();
  characterController_->center.y = std::max(characterController_->height * 0.5f, characterController_->radius);
  characterController_->stepOffset = 0;
  characterController_->slopeLimit = 0;
  characterController_->Changed();
}

void CharacterMovement::EnableCharacterController(bool isable) { SetEnabled(CharacterController(), isable); }
float CharacterMovement::Radius() const { return characterController_ ? characterController_->radius : 1; }

void CharacterMovement::Initalize() {
  CurrentScaleRatio = 1;
  ForceRotatingToTargetRemainTime = 0;
  StopMoving();
  movingDirection_ = {};
  Velocity = {};
  onGroundTime_ = flyingTime_ = 0;
  PrevPosition = Host()->Position();
  EnableCharacterController(true);
  AverageMovingSpeed = 2 * Radius() * Owner()->ScaleFactor() * Owner()->baseMovingMotionSpeed;
  IsNoAuthorityMovingState = true;
}

void CharacterMovement::InitializeForIngame() {
  Host()->SetLocalScale(BaseLocalScale);
  Initalize();
}

void CharacterMovement::FinalizeForIngame() {
  Host()->SetLocalScale(BaseLocalScale);
  Initalize();
}

void CharacterMovement::Move(const Vector3& direction, float rotationThresholdAngle) {
  IsMoving = true;
  isRotateOnlyMoving_ = false;
  movingDirection_ = Normalize(Vector3{direction.x, 0, direction.z});
  RotationThresholdAngle = rotationThresholdAngle;
}

void CharacterMovement::Rotate(const Vector3& direction, float rotationThresholdAngle) {
  Move(direction, rotationThresholdAngle);
  isRotateOnlyMoving_ = true;
}

void CharacterMovement::StopMoving() {
  IsMoving = isRotateOnlyMoving_ = false;
  movingDirection_ = {};
}

Vector3 CharacterMovement::MovingDirection() const { return IsMoving ? movingDirection_ : Host()->Forward(); }

void CharacterMovement::SetMovingMotionType(::MovingMotionType type) {
  movingMotionType_ = type == ::MovingMotionType::Walk && !useWalkMotion ? ::MovingMotionType::Run : type;
}

float CharacterMovement::ForwardSpeedParamRatio() const {
  switch (movingMotionType_) {
    case ::MovingMotionType::Walk:
      return 0.5f;
    case ::MovingMotionType::Sprint:
      return 1.5f;
    default:
      return 1;
  }
}

bool CharacterMovement::IsOnGround() const {
  if (!Owner()->HasAuthority()) return IsOnGroundForNetworkMoving;
  return characterController_ && characterController_->IsGrounded();
}
bool CharacterMovement::IsCollidingOnSide() const {
  return characterController_ && characterController_->TouchedSides();
}
bool CharacterMovement::IsForceRotatingToTargetState() const {
  return Owner()->Is(MotionCount::ForceRotatingToTarget) || ForceRotatingToTargetRemainTime > 0;
}
bool CharacterMovement::HasBindBuff() const { return false; }

// What moves the body by itself does nothing yet, and nobody minds a contact.
void CharacterMovement::OnControllerColliderHit(const ControllerHit&) {}
void CharacterMovement::Jump(float, float) {}
void CharacterMovement::TakeOff() {}
void CharacterMovement::Dodge(const Vector3&) {}
void CharacterMovement::RandomDodge() {}
void CharacterMovement::ActivateRandomDodge() {}
void CharacterMovement::Dash(const Vector3&, float, float) {}
void CharacterMovement::TargetDash(float, float) {}
void CharacterMovement::CollisionHitBack(const Vector3&) {}
void CharacterMovement::SetForceRotatingToTargetRemainTime(float time) { ForceRotatingToTargetRemainTime = time; }
void CharacterMovement::SetUpVelocity(float upVelocity) { Velocity.y = upVelocity; }
void CharacterMovement::ResetColliderHit() {
  IsRootMotionXZDisableStateByCollision = false;
  ColliderHitBodyCollider = nullptr;
  ColliderHitLength = 0;
}
void CharacterMovement::StartForceMove() {}
void CharacterMovement::EndForceMove() {}
void CharacterMovement::SetScaleRatioTransition(float, float) {}
void CharacterMovement::UpdateAnimatorForNetworkMoving(const Vector3&) {}
void CharacterMovement::OnAnimatorMove(const Vector3&, const Quaternion&) {}
