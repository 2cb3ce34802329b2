/*
 * Checks whether a quick move may start and sets up its state. A jump has two halves: Jump spends
 * an air jump, keeps the speeds and fires the trigger, and TakeOff later turns them into Velocity.
 * Dodge starts two timers that UpdateDodge runs down. TargetDash tests reach and angle before it
 * hands over to Dash, whose time and velocity UpdateMovingEffects uses up and EndDash clears.
 */
#include "battle/actions/CharacterBattle.h"
#include "battle/ai/AIController.h"
#include "battle/animation/AnimatorHash.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/camera/PlayerCamera.h"
#include "battle/character/Character.h"
#include "battle/control/PlayerController.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "battle/movement/CharacterMovement.h"
#include "battle/movement/Flat.h"
#include "engine/World.h"

#include <algorithm>
#include <cmath>

// Jumps, dodges and dashes. They set speeds, times and triggers; the sweep of the late update moves the body.

bool CharacterMovement::IsBlocked() const {
  // Jump, TakeOff and Dodge ask this first. Dash and TargetDash don't: a skill motion counts as
  // blocked here, and would stop them.
  const Character& owner = *Owner();
  return Battle()->IsDeathState || Battle()->IsMoribundState || Battle()->IsStunState() ||
         owner.Is(MotionCount::KnockBack) || owner.Is(MotionCount::Skill) || owner.IsTimeStopState();
}

void CharacterMovement::Jump(float forwardSpeed, float upSpeed) {
  if (IsBlocked() || IsDodgeState() || IsDashState() || (IsFlying() && airJumpCount_ <= 0)) return;
  // Only a jump in the air costs one; a jump from the ground is free.
  if (IsFlying()) --airJumpCount_;
  // A speed of 0 or less means the character's own.
  takeOffForwardSpeed_ = forwardSpeed > 0 ? forwardSpeed : jumpForwardSpeed;
  takeOffUpSpeed_ = upSpeed > 0 ? upSpeed : jumpUpSpeed;
  Battle()->StopAllActions();
  Animation()->SetAnimatorTrigger(AnimatorHash::Jump, true);
}

void CharacterMovement::TakeOff(float forwardSpeed, float upSpeed) {
  // Asked again, since a stun or a dodge may have come between Jump and this call.
  if (IsBlocked() || IsDodgeState() || IsDashState()) return;
  // Replaces the whole velocity, so the upward speed has to be set after it. A character that
  // isn't moving keeps the sideways velocity it had.
  if (IsMoving) Velocity = FlatDirection(MovingDirection()) * (forwardSpeed > 0 ? forwardSpeed : takeOffForwardSpeed_);
  Velocity.y = upSpeed > 0 ? upSpeed : takeOffUpSpeed_;
  flyingTime_ = kFlyingThresholdTime;
}

void CharacterMovement::Dodge() {
  if (IsBlocked() || IsFlying() || RemainDodgeCoolTime > 0) return;
  RemainDodgeCoolTime = dodgeCoolTime;
  if (!Animation()->BaseAnimator) return;
  RemainDodgeTime = dodgeAnimationLength;
  Animation()->SetAnimatorTrigger(AnimatorHash::Dodge, true);
  Battle()->StopAllActions();
  // A dodge faces the way the character moves; one that stands keeps its rotation.
  if (IsMoving) Host()->SetRotation(LookRotation(movingDirection_, Host()->Rotation()));
}

// At the pace of the animation.
void CharacterMovement::UpdateDodge(float delta) {
  // At an animator speed of 2, a frame of 0.1 s counts as 0.2, so a dodge of 1 s is over in half a
  // second, and its cool time runs as fast.
  const float step = delta * Owner()->AnimatorSpeed();
  RemainDodgeCoolTime = std::max(0.0f, RemainDodgeCoolTime - step);
  RemainDodgeTime = std::max(0.0f, RemainDodgeTime - step);
}

void CharacterMovement::RandomDodge() {
  Random& random = SharedRandom();
  if (random.Between(0.0f, 1.0f) >= randomDodgePossibility) return;
  // Comes before Dodge, which turns the body to the direction of movement.
  Move(random.Between(0, 2) == 0 ? Host()->Right() : -Host()->Right());
  Dodge();
}

// A boss calls for it with a great attack.
void CharacterMovement::ActivateRandomDodge() {
  if (!Owner()->IsBoss()) return;
  LogAction(".ActivateRandomDodge()");
  if (IngameManager* battle = Level::IngameManager()) battle->ActivateRandomDodge();
}

void CharacterMovement::Dash(const Vector3& direction, float speed, float sustainTime) {
  AttackDirection = Normalize(direction);
  dashVelocity_ = AttackDirection * speed;
  dashRemainTime_ = sustainTime;
  const IngameManager* battle = Level::IngameManager();
  // Only the player's own character slows the camera, for as long as the dash lasts.
  if (battle && battle->PlayerCamera && battle->PlayerCharacter == Ref<Character>(Owner())) {
    battle->PlayerCamera->SlowAnchorChasing(0.5f, sustainTime);
  }
  // The body turns level, while dashVelocity_ keeps any slope of the direction.
  Host()->SetRotation(LookRotation(FlatDirection(dashVelocity_), Host()->Rotation()));
}

void CharacterMovement::EndDash() {
  dashRemainTime_ = 0;
  // Dash doesn't reset this, so a leftover flag would steer the next plain dash towards the
  // target.
  isTargetDash_ = false;
  dashVelocity_ = {};
}

// The least cosine between the character's direction and its target: a player who steers aims with the stick.
float CharacterMovement::DashAngleLimit() const {
  const IngameManager* battle = Level::IngameManager();
  const bool isSteered = battle && battle->PlayerCharacter == Ref<Character>(Owner()) && battle->PlayerController &&
                         battle->PlayerController->IsPressingMovingInput();
  // The angle is the full width of the cone: 90 gives cos 45, about 0.71. Callers ask for more
  // than the limit, so -1 shuts out only a target exactly behind.
  return isSteered ? std::cos(playerDashSkipAngle * 0.5f * std::numbers::pi_v<float> / 180) : -1;
}

bool CharacterMovement::IsTargetDashEnable(float validMaxDistance) const {
  const Ref<Character>& target = Owner()->TargetCharacter();
  if (!target || (target->Animation && GetBool(target->Animation->BaseAnimator, AnimatorHash::IsDashSkip))) {
    return false;
  }
  // Both bounds grow with the character: at scale 2, a least distance of 1 and a greatest of 5
  // allow what lies between 2 and 10.
  const float scale = Owner()->ScaleFactor(), distance = Battle()->TargetDistance;
  return distance > scale * dashSkipMinDistance && distance < scale * validMaxDistance &&
         Dot(Battle()->TargetDirection, Host()->Forward()) > DashAngleLimit();
}

void CharacterMovement::TargetDash(float speed, float sustainTime) {
  if (!Owner()->TargetCharacter()) return;
  // Has to come before distance and direction are read below, so that they are as fresh as this
  // call leaves them.
  if (Owner()->AiController) Owner()->AiController->UpdateTargetInfo(nullptr, false);
  const float scale = Owner()->ScaleFactor(), distance = Battle()->TargetDistance;
  const Vector3 direction = Battle()->TargetDirection;
  // At scale 1, a speed of 10 for 0.3 s reaches 3, so a target at 3 or beyond gets no dash, nor
  // does a time of 0.
  const bool isInReach = sustainTime > 0 && distance < scale * speed * sustainTime;
  if (!isInReach || distance <= scale * dashSkipMinDistance) return;
  if (Dot(Normalize(direction), Host()->Forward()) <= DashAngleLimit()) return;
  isTargetDash_ = true;
  Dash(direction, speed, sustainTime);
}
