#pragma once
#include "battle/character/CharacterModule.h"
#include "engine/Math.h"

#include <limits>
#include <string>

namespace Engine {
class CharacterController;
struct ControllerHit;
}  // namespace Engine

enum class MovingMotionType : std::int32_t { None = 0, Walk = 1, Run = 2, Sprint = 3 };
enum class RotatingMode : std::int32_t {
  NONE_ROT = 0,
  MOVING_ROT = 1,
  FORCE_ROT = 2,
  ATTACKING_ROT = 3,
  MOVING_ATTACK_ROT = 4,
  ANI_ROT = 5
};

// Played when a foot or hand comes down, and the attack that the step starts.
struct FootStepEffect {
  Ref<SceneObject> effectAnchor;
  std::string effectResourcePath;
  std::string attackTriggerName;
  static const Type type;
};

// Where a character is and which way it faces. Players and AI only give a direction; the animation's root motion moves
// the body, swept through its character controller in the late update, together with gravity, dashes and knock-backs.
class CharacterMovement : public CharacterModule {
 public:
  // Settings, by template or by table.
  float mass = 1;
  float jumpForwardSpeed = 10, jumpUpSpeed = 22;
  int airJumpMaxCount = 0;
  float dashSkipMinDistance = 2, playerDashSkipAngle = 120;
  float dodgeCoolTime = 1, dodgeAnimationLength = 0.5f, randomDodgePossibility = 0.5f;
  float movingControlPower = 10, rotationControlPower = 15, movingParamControlSpeed = 5;
  float collisionHitBackPower = 3;
  bool useAniRotation = false, useAniRotationForwardBlending = true, useWalkMotion = false;
  bool isPreventingPhysicalRisingError = true;
  FootStepEffect leftFootStepEffect, rightFootStepEffect, leftHandStepEffect, rightHandStepEffect;
  bool IsFixture = false;           // never knocked back or pushed
  Vector3 BaseLocalScale{1, 1, 1};  // before any transition of its size
  static const Type type;

  // The body.
  Ref<Engine::CharacterController> CharacterController();
  void InitializeCharacterController();
  void EnableCharacterController(bool isable);
  float Radius() const;  // of the controller, before the character's scale; 1 without one
  void Initalize();      // for a new life in a battle
  void OnControllerColliderHit(const ControllerHit& hit);

  // Orders.
  void Move(const Vector3& direction, float rotationThresholdAngle = 5);
  void Rotate(const Vector3& direction, float rotationThresholdAngle = 5);  // without walking
  void StopMoving();
  void Jump(float forwardSpeed, float upSpeed);
  void TakeOff();
  void Dodge(const Vector3& direction);
  void RandomDodge();
  virtual void ActivateRandomDodge();
  void Dash(const Vector3& direction, float speed, float time);
  void TargetDash(float speed, float time);
  void CollisionHitBack(const Vector3& velocity);
  virtual void SetForceRotatingToTargetRemainTime(float sustainTime);
  virtual void SetUpVelocity(float upVelocity);
  void ResetColliderHit();
  void StartForceMove();
  void EndForceMove();
  void SetScaleRatioTransition(float targetScaleRatio, float time);
  void UpdateAnimatorForNetworkMoving(const Vector3& velocity);
  void OnAnimatorMove(const Vector3& deltaPosition, const Quaternion& deltaRotation);

  // State.
  bool IsMoving = false;
  Vector3 MovingDirection() const;  // of the order, else the body's own direction
  ::MovingMotionType MovingMotionType() const { return movingMotionType_; }
  void SetMovingMotionType(::MovingMotionType type);
  float ForwardSpeedParamRatio() const;
  float AverageMovingSpeed = 5;
  float RotationThresholdAngle = 5;
  Vector3 Velocity, PrevPosition, HorizontalVelocityForFlyingStart;
  Vector3 TargetDeathPosition;  // where a dead body comes to rest
  Vector3 AttackDirection;
  float AttackDirectingAngleSpeed = 0;
  static constexpr float DefaultAttackDirectingAngleSpeed = 180;
  float RemainDodgeTime = 0, RemainDodgeCoolTime = 0;
  float DeadEndWayRemainTime = 0;
  Vector3 DeadEndWayNormal;
  float CurrentScaleRatio = 1;
  float IkCurrentWeight = 0;
  float ForceRotatingToTargetRemainTime = 0, ForceRotationControlPower = 5;
  float RemainCharacterBoundCheckTime = 0;
  bool IsRootRotationDisableState = false, IsRootMotionYDisableState = false, IsRootMotionXZDisableState = false;
  bool IsRootMotionXZDisableStateByCollision = false;
  bool IsOnGroundForNetworkMoving = true;
  bool IsNoAuthorityMovingState = false;  // moves although another client decides: until all have landed
  bool IsCollidingEnemyBody = false;
  Ref<BodyCollider> ColliderHitBodyCollider;
  float ColliderHitLength = 0;
  float ForceMoveTime = 0, ForceMoveTargetDistance = std::numeric_limits<float>::max();

  bool IsOnGround() const;
  bool IsFlying() const { return flyingTime_ >= 0.3f; }
  float FlyingTime() const { return flyingTime_; }
  bool IsDodgeState() const { return RemainDodgeTime > 0; }
  bool IsDashState() const { return dashRemainTime_ > 0; }
  bool IsDeadEndWayState() const { return DeadEndWayRemainTime > 0; }
  bool IsCollidingOnSide() const;
  bool IsForceRotatingToTargetState() const;
  bool HasBindBuff() const;

  void OnCreated() override { InitializeCharacterController(); }
  void InitializeForIngame() override;
  void FinalizeForIngame() override;

 private:
  ::MovingMotionType movingMotionType_ = ::MovingMotionType::Run;
  Ref<Engine::CharacterController> characterController_;
  Vector3 movingDirection_;
  float dashRemainTime_ = 0;
  float flyingTime_ = 0, onGroundTime_ = 0;
  bool isRotateOnlyMoving_ = false;
};
