#pragma once
#include "battle/character/CharacterModule.h"
#include "battle/movement/FootStepEffect.h"
#include "engine/Math.h"

#include <array>
#include <limits>
#include <memory>

namespace Engine {
class Animator;
class CharacterController;
struct ControllerHit;
}  // namespace Engine

enum class MovingMotionType : std::int32_t { None = 0, Walk = 1, Run = 2, Sprint = 3 };
// How a character turns at the moment.
enum class RotatingMode : std::int32_t {
  NONE_ROT = 0,
  MOVING_ROT = 1,
  FORCE_ROT = 2,  // towards its target
  ATTACKING_ROT = 3,
  MOVING_ATTACK_ROT = 4,
  ANI_ROT = 5  // as its animation does
};

// Where a character is and which way it faces. Players and AI only give a direction; the animation's root motion moves
// the body, swept through its character controller in the late update, together with gravity, dashes and knock-backs.
// Only the client that decides about a character moves it.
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
  void OnAnimatorMove(Animator& animator);  // after each step of the body's animator

  // Orders. A move goes on until the next order.
  void Move(const Vector3& direction, float rotationThresholdAngle = 5, bool rotateOnly = false);
  void Rotate(const Vector3& direction, float rotationThresholdAngle = 5);  // without walking
  void StopMoving();
  // Speeds of 0 are the character's own. The jump's animation takes off, with the speeds of the last jump.
  void Jump(float forwardSpeed, float upSpeed);
  void TakeOff(float forwardSpeed = 0, float upSpeed = 0);
  void Dodge();        // where it moves, else on the spot
  void RandomDodge();  // maybe, to one side
  virtual void ActivateRandomDodge();
  void Dash(const Vector3& direction, float speed, float sustainTime);
  void TargetDash(float speed, float sustainTime);  // follows the target, where that is in reach
  bool IsTargetDashEnable(float validMaxDistance) const;
  void CollisionHitBack(const Vector3& velocity);
  virtual void SetForceRotatingToTargetRemainTime(float sustainTime);
  virtual void SetUpVelocity(float upVelocity);
  void ResetColliderHit();
  void StartForceMove();
  void EndForceMove();
  void FindForceMoveTarget();
  void UpdateForceRoation();  // faces the attack direction at once
  void SetScaleRatioTransition(float targetScaleRatio);
  // In place of a late update's own, for a character that another client moves.
  void UpdateAnimatorForNetworkMoving(const Vector3& velocity);

  // State.
  bool IsMoving = false;
  Vector3 MovingDirection() const;  // of the order, else the body's own direction
  ::MovingMotionType MovingMotionType() const { return movingMotionType_; }
  void SetMovingMotionType(::MovingMotionType type);
  float ForwardSpeedParamRatio() const;
  float AverageMovingSpeed = 5;
  float RotationThresholdAngle = 5;
  float RotationControlPower() const;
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
  bool IsNoAuthorityMovingState = false;  // moves although another client decides: until it has landed
  bool IsCollidingEnemyBody = false;
  Ref<BodyCollider> ColliderHitBodyCollider;  // it keeps the character from walking on
  float ColliderHitLength = 0;
  float ForceMoveTime = 0, ForceMoveTargetDistance = std::numeric_limits<float>::max();
  std::shared_ptr<AI::BattlePhase> ForceMoveBattlePhase;

  bool IsOnGround() const;
  bool IsFlying() const { return flyingTime_ >= kFlyingThresholdTime; }
  float FlyingTime() const { return flyingTime_; }
  bool IsDodgeState() const { return RemainDodgeTime > 0; }
  bool IsDashState() const { return dashRemainTime_ > 0; }
  bool IsDeadEndWayState() const { return DeadEndWayRemainTime > 0; }
  bool IsCollidingOnSide() const;
  bool IsForceRotatingToTargetState() const;
  bool HasBindBuff() const;
  const Vector3& CollisionHitBackVelocity() const { return collisionHitBackVelocity_; }

  void OnCreated() override { InitializeCharacterController(); }
  void InitializeForIngame() override;
  void FinalizeForIngame() override;
  void Update(float delta) override;
  void LateUpdate(float delta) override;

 private:
  static constexpr float kFlyingThresholdTime = 0.3f, kOnGroundThresholdTime = 0.3f;
  static constexpr float kDeadEndWayTime = 3;
  static constexpr float kCollisionHitBackDamping = 100;
  static constexpr Vector3 kAimAhead{0, 1, 10};  // in the character's own space

  bool HasBody() const;      // its controller is switched on
  bool IsMovedHere() const;  // by this client
  void LogAction(std::string_view text) const;
  void EndDash();

  // Moving and turning.
  void UpdateRotation(float delta);
  RotatingMode ChooseRotatingMode() const;
  void SetRotatingMode(RotatingMode mode);
  void TurnTowards(const Vector3& direction, float delta);
  Vector3 Rotation_Force(float delta);  // gives what it aims at, in the character's own space
  void UpdateMoving(float delta);
  Vector3 RootMotionForMove() const;
  void MoveDeltaPosition(const Vector3& deltaPosition, float delta);
  void PreventRising(float wantedRise, float delta);
  void UpdateFlyingState(float delta);
  void UpdateLanding(float delta);
  void UpdateDeadBody(float delta);
  void ReleaseDeadBody();

  // Contacts and bounds.
  void TouchEnemyBody(const Ref<BodyCollider>& body, const Vector3& normal);
  void TouchFriend(const Ref<Character>& other, const Vector3& normal);
  void StartDeadEndWay(const Vector3& normal);
  void FractureAction(const Ref<SceneObject>& object);
  void WallAction();
  void UpdateColliderHit();
  bool StopsAtTarget() const;
  Vector3 Heading() const;  // of the animation's last step, else of the order; level
  void UpdateLevelBound(float delta);

  // Its animation and what goes with it.
  void UpdateAnimatorForMoving(float delta);
  void BlendMovingParameters(const Vector3& direction, bool isMoving, bool scalesForward, float delta, float& forward,
                             float& rightward) const;
  void UpdateSteps();
  void OnStep(const FootStepEffect& effect, std::string_view name);
  void UpdateMovingEffects(float delta);
  bool DampKnockBack(float delta);
  void UpdateScaleTransition(float delta);

  // Quick movements.
  bool IsBlocked() const;
  void UpdateDodge(float delta);
  float DashAngleLimit() const;

  // Forced moves.
  bool FindForceMoveEnemy(int kind, bool isTargetChasing);
  Ref<Character> FindRankedEnemy(int ranking, int order) const;
  void UpdateForceMove(float delta);
  void UpdateWeaponAiming(float delta);

  ::MovingMotionType movingMotionType_ = ::MovingMotionType::Run;
  RotatingMode currentRotatingMode_ = RotatingMode::NONE_ROT;
  Ref<Engine::CharacterController> characterController_;
  int collisionFlags_ = 0;  // of the last sweep, for the log
  struct {
    int enemyBody = -1, characterBound = -1, fracture = -1, wall = -1;
  } layers_;

  Vector3 movingDirection_;
  bool isRotateOnlyMoving_ = false;
  float movingLerpRatio_ = 1;
  float flyingTime_ = 0, onGroundTime_ = 0, landingTime_ = 0;

  // What the animation did in its last step, as it was, and what is left of it to do.
  Vector3 rootMotion_, deltaPositionByAnimator_;
  Quaternion deltaRotationByAnimator_;

  int airJumpCount_ = 0;
  float takeOffForwardSpeed_ = 0, takeOffUpSpeed_ = 0;
  float dashRemainTime_ = 0;
  bool isTargetDash_ = false;
  Vector3 dashVelocity_;
  Vector3 collisionHitBackVelocity_;
  float collisionHitBackDampingAcceleration_ = 0;

  bool isNeedToAimingWeapons_ = false;
  Vector3 localAimingTargetPosition_ = kAimAhead;
  Ref<Character> forceMoveTargetCharacter_;
  Ref<SceneObject> forceMoveTargetTransform_;
  Vector3 forceMoveTargetPosition_;

  std::array<float, 4> steps_{};  // the step curves of the last frame
  bool isScaleTransitioning_ = false;
  float scaleTransitionElapsedTime_ = 0, startScaleRatio_ = 1, targetScaleRatio_ = 1;
};
