/*
 * Sets up a character's movement and orders its work within a frame. Initalize puts the state back
 * for a new life; Update runs the timers and changes of size; LateUpdate then turns, moves and
 * aims with what the animators left, and corrects the place against the level's bounds last. The
 * controller is fetched on demand, and without an enabled one LateUpdate stops before the checks
 * of the place. On a client that doesn't decide about the character, the bounds are checked only
 * while IsNoAuthorityMovingState is set.
 */
#include "battle/movement/CharacterMovement.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/buffs/BuffManager.h"
#include "battle/character/Character.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/Layers.h"

#include <algorithm>

static constexpr Member members[] = MEMBERS(
    CharacterMovement, mass, jumpForwardSpeed, jumpUpSpeed, airJumpMaxCount, dashSkipMinDistance, playerDashSkipAngle,
    dodgeCoolTime, dodgeAnimationLength, randomDodgePossibility, isPreventingPhysicalRisingError, leftFootStepEffect,
    rightFootStepEffect, leftHandStepEffect, rightHandStepEffect);
constinit const Type CharacterMovement::type = StructType<CharacterMovement>(members);

Ref<Engine::CharacterController> CharacterMovement::CharacterController() {
  // A missing controller is looked for again at each call; without an owner the result is still
  // null.
  if (!characterController_) InitializeCharacterController();
  return characterController_;
}

// The capsule stands on the character's place. Nobody climbs: battlefields are even, and whoever lands on a rock or on
// somebody's head slides off.
void CharacterMovement::InitializeCharacterController() {
  if (!Owner()) return;
  characterController_ = Host()->GetOrAdd<Engine::CharacterController>();
  if (!characterController_) return;
  // Puts the capsule's lowest point at the character's feet. Height 2 and radius 0.5 give a centre
  // at 1; height 1 and radius 0.8 give 0.8, as a capsule is never shorter than twice its radius.
  characterController_->center.y = std::max(characterController_->height * 0.5f, characterController_->radius);
  characterController_->stepOffset = 0;
  characterController_->slopeLimit = 5;
  characterController_->Changed();
}

void CharacterMovement::EnableCharacterController(bool isable) { SetEnabled(CharacterController(), isable); }
float CharacterMovement::Radius() const { return characterController_ ? characterController_->radius : 1; }

void CharacterMovement::Initalize() {
  CurrentScaleRatio = 1;
  ForceRotatingToTargetRemainTime = 0;
  StopMoving();
  Velocity = dashVelocity_ = Battle()->KnockBackVelocity = collisionHitBackVelocity_ = {};
  HorizontalVelocityForFlyingStart = {};
  onGroundTime_ = flyingTime_ = landingTime_ = 0;
  // Otherwise the way from an earlier place could be taken for a leap in LateUpdate.
  PrevPosition = Host()->Position();
  // Has to come before Radius is read below: this call creates a missing controller, and without
  // one the radius would be 1.
  EnableCharacterController(true);
  // The body's width times its motion speed: radius 0.5, scale 1 and motion speed 4 give 4.
  AverageMovingSpeed = 2 * Radius() * Owner()->ScaleFactor() * Owner()->baseMovingMotionSpeed;
  IsNoAuthorityMovingState = true;
  const bool isBlue = Owner()->characterTeam == CharacterTeam::BlueTeam;
  // The values follow the order of the struct's fields. The first is the layer of the other team's
  // bodies, which depends on the side this character is on.
  layers_ = {LayerNumber(isBlue ? "EnemyBody" : "FriendBody"), LayerNumber("CharacterBound"), LayerNumber("Fracture"),
             LayerNumber("Wall")};
}

void CharacterMovement::InitializeForIngame() {
  Host()->SetLocalScale(BaseLocalScale);
  Initalize();
  for (FootStepEffect* effect : {&leftFootStepEffect, &rightFootStepEffect, &leftHandStepEffect, &rightHandStepEffect})
    effect->Preload(TaskOwner());
}

void CharacterMovement::FinalizeForIngame() {
  Host()->SetLocalScale(BaseLocalScale);
  Initalize();
}

void CharacterMovement::Update(float delta) {
  UpdateScaleTransition(delta);
  UpdateDodge(delta);
  DeadEndWayRemainTime = std::max(0.0f, DeadEndWayRemainTime - delta);
  // Only while a body blocks the root motion does anyone have to ask whether it still stands in
  // the way.
  if (IsRootMotionXZDisableStateByCollision) UpdateColliderHit();
}

// After the animators: their root motion is used up here.
void CharacterMovement::LateUpdate(float delta) {
  UpdateRotation(delta);
  UpdateMoving(delta);
  UpdateForceMove(delta);
  UpdateWeaponAiming(delta);
  if (!HasBody()) return;
  const float jump = SquaredLength(Host()->Position() - PrevPosition);
  // A squared length against a plain factor: at scale 1 a leap is more than 1 unit in a frame, at
  // scale 4 more than 2.
  if (jump > Owner()->ScaleFactor()) Part()->ResetTrailMufflers();
  if (Global::IsInGame() && IsMovedHere()) UpdateLevelBound(delta);
}

bool CharacterMovement::HasBody() const { return characterController_ && characterController_->IsActiveAndEnabled(); }
bool CharacterMovement::IsMovedHere() const { return Owner()->HasAuthority() || IsNoAuthorityMovingState; }

void CharacterMovement::SetMovingMotionType(::MovingMotionType type) {
  // Without useWalkMotion nobody walks, so the ratio of 0.5 below is never reached by this way.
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

float CharacterMovement::RotationControlPower() const {
  return Owner()->Is(MotionCount::ForceRotatingToTarget) ? ForceRotationControlPower : rotationControlPower;
}

bool CharacterMovement::IsOnGround() const {
  // Where another client decides, the flag counts and the controller isn't asked, even while the
  // body still moves here.
  if (!Owner()->HasAuthority()) return IsOnGroundForNetworkMoving;
  return characterController_ && characterController_->IsGrounded();
}
bool CharacterMovement::IsCollidingOnSide() const {
  return characterController_ && characterController_->TouchedSides();
}
bool CharacterMovement::IsForceRotatingToTargetState() const {
  // Either the motion or the remaining time is enough, whereas RotationControlPower changes for
  // the motion alone.
  return Owner()->Is(MotionCount::ForceRotatingToTarget) || ForceRotatingToTargetRemainTime > 0;
}
bool CharacterMovement::HasBindBuff() const { return Owner()->NewBuffManager && Owner()->NewBuffManager->IsBind(); }

void CharacterMovement::LogAction(std::string_view text) const {
  if (!Owner()->useDebugLog || !Global::LogManager()) return;
  Global::LogManager()->AddLog(LOG_TYPE::CHARACTER, fmt::format("Character[ {} ]{}", Host()->Name(), text));
}
