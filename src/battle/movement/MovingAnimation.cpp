/*
 * Turns a character's motion into animator values and runs down its dash, knock-back, push and
 * change of size. UpdateAnimatorForMoving works from the character's own state and
 * UpdateAnimatorForNetworkMoving from a velocity handed in; both blend through
 * BlendMovingParameters, which takes last frame's values from the animator itself. The knock-back
 * velocity belongs to Battle(): DampKnockBack slows it and the animator gets its length.
 * SetScaleRatioTransition only notes a goal, and UpdateScaleTransition has to be called each frame
 * to reach it.
 */
#include "battle/actions/CharacterBattle.h"
#include "battle/ai/AIController.h"
#include "battle/animation/AnimatorHash.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/character/Character.h"
#include "battle/movement/CharacterMovement.h"
#include "battle/movement/Flat.h"
#include "engine/World.h"
#include "engine/physics/Physics.h"

#include <algorithm>
#include <cmath>
#include <numbers>

// How the animator hears of the way that a character goes, its steps, and what fades after a push.

static constexpr float kPi = std::numbers::pi_v<float>;

// Clockwise from its own direction. Straight ahead is 360.
static float TargetAngle(const SceneObject& host, const Vector3& direction) {
  // Rounding can carry the dot product of two unit vectors just past 1, where acos gives no
  // number, hence the clamp. A direction to the right gives 90, one to the left 360 - 90 = 270.
  const float angle = std::acos(Clamp(Dot(host.Forward(), direction), -1, 1)) * 180 / kPi;
  return Dot(host.Right(), direction) > 0 ? angle : 360 - angle;
}

// The speeds that the walk blends by, one frame closer to what they shall be.
void CharacterMovement::BlendMovingParameters(const Vector3& direction, bool isMoving, bool scalesForward, float delta,
                                              float& forward, float& rightward) const {
  const float ahead = Dot(Host()->Forward(), direction), aside = Dot(Host()->Right(), direction);
  const bool walks = isMoving && !isRotateOnlyMoving_;
  float wantedForward = 0, wantedRightward = 0;
  // The dead take this branch even if the animation turns them: both wanted speeds stay 0, so the
  // blend fades out instead of stopping dead.
  if (!useAniRotation || Owner()->IsDead()) {
    if (walks && !Owner()->IsDead()) {
      wantedForward = ForwardSpeedParamRatio() * (scalesForward ? ahead : 1);
      wantedRightward = aside;
    }
  } else {  // the animation turns it, which some can't do while they walk
    const bool isThinking = Owner()->AiController && Owner()->AiController->IsActiveAndEnabled();
    // Only a running AI turns this way. The turn doesn't depend on isMoving, so a character that
    // stands still can turn on the spot.
    const bool turns = isThinking && Angle(Host()->Forward(), direction) > RotationThresholdAngle;
    if (turns) wantedRightward = aside > 0 ? 1 : -1;
    if (walks && (!turns || useAniRotationForwardBlending)) wantedForward = ForwardSpeedParamRatio();
  }
  // The animator holds the blend between frames, so a caller must write both results back or the
  // speeds never get further than one step.
  const Ref<Animator>& animator = Animation()->BaseAnimator;
  const float step = movingParamControlSpeed * delta;
  forward = MoveTowards(GetFloat(animator, AnimatorHash::ForwardSpeed), wantedForward, step);
  rightward = MoveTowards(GetFloat(animator, AnimatorHash::RightwardSpeed), wantedRightward, step);
}

void CharacterMovement::UpdateAnimatorForMoving(float delta) {
  // Must come before the blend, so that a bound character's forward speed fades out too.
  if (HasBindBuff()) IsMoving = false;
  const Vector3 direction = Flat(MovingDirection());
  float forward = 0, rightward = 0;
  BlendMovingParameters(direction, IsMoving, true, delta, forward, rightward);
  CharacterAnimation& animation = *Animation();
  animation.SetAnimatorBool(AnimatorHash::IsMoving, IsMoving, false);
  animation.SetAnimatorBool(AnimatorHash::IsKnockBackState, Battle()->IsKnockBackState(), false);
  animation.SetAnimatorFloat(AnimatorHash::UpVelocity, Velocity.y, false);
  animation.SetAnimatorFloat(AnimatorHash::KnockBackSpeed, Length(Battle()->KnockBackVelocity), false);
  animation.SetAnimatorFloat(AnimatorHash::ForwardSpeed, forward, false);
  animation.SetAnimatorFloat(AnimatorHash::RightwardSpeed, rightward, false);
  animation.SetAnimatorFloat(AnimatorHash::TargetAngle, TargetAngle(*Host(), direction), false);
  UpdateSteps();
}

void CharacterMovement::UpdateAnimatorForNetworkMoving(const Vector3& velocity) {
  const float delta = Time().delta;
  const Vector3 speed = Flat(velocity);
  movingDirection_ = Normalize(speed * 100);
  // The speed is squared, so the bound lies near 0.032, below which the character counts as
  // standing.
  const bool isMoving = SquaredLength(speed) > 0.001f;
  // Standing, it takes its own front as the direction, so an upright body gets 360 and no sideways
  // speed.
  const Vector3 direction = isMoving ? movingDirection_ : Flat(Host()->Forward());
  float forward = 0, rightward = 0;
  BlendMovingParameters(direction, isMoving, false, delta, forward, rightward);
  CharacterAnimation& animation = *Animation();
  SetFloat(animation.BaseAnimator, AnimatorHash::ForwardSpeed, forward);
  SetFloat(animation.BaseAnimator, AnimatorHash::RightwardSpeed, rightward);
  animation.SetLocalAnimatorFloat(AnimatorHash::TargetAngle, TargetAngle(*Host(), direction));
  // No sweep is needed here, only a number for the animator. With gravity at -10 and a frame of
  // 0.1 s, an upward speed of 3 becomes 2, and one of 0.5 stops at 0.
  Velocity += World::Current().Physics().gravity * delta;
  Velocity.y = std::max(0.0f, Velocity.y);
  animation.SetLocalAnimatorFloat(AnimatorHash::UpVelocity, Velocity.y);
  if (IsOnGround()) DampKnockBack(delta);
  animation.SetLocalAnimatorFloat(AnimatorHash::KnockBackSpeed, Length(Battle()->KnockBackVelocity));
}

// ---- Steps

// Clips raise a curve above 0.9 where a foot or hand comes down.
void CharacterMovement::UpdateSteps() {
  struct Limb {
    std::int32_t curve;
    FootStepEffect CharacterMovement::* effect;
    std::string_view name;
  };
  // Entry i belongs to steps_[i], so the order has to stay fixed and steps_ may not be longer than
  // this table. Member pointers let all characters share it.
  static constexpr Limb limbs[] = {
      {AnimatorHash::LeftFootStep, &CharacterMovement::leftFootStepEffect, ".OnLeftFootStep()"},
      {AnimatorHash::RightFootStep, &CharacterMovement::rightFootStepEffect, ".OnRightFootStep()"},
      {AnimatorHash::LeftHandStep, &CharacterMovement::leftHandStepEffect, ".OnLeftHandStep()"},
      {AnimatorHash::RightHandStep, &CharacterMovement::rightHandStepEffect, ".OnRightHandStep()"}};
  for (std::size_t i = 0; i < steps_.size(); ++i) {
    const float now = GetFloat(Animation()->BaseAnimator, limbs[i].curve);
    // The old value is kept to catch the rise alone: a curve of 0.2, 0.95, 1, 0.5 makes one step,
    // in the second frame.
    const float before = std::exchange(steps_[i], now);
    if (now > 0.9f && before < 0.9f) OnStep(this->*limbs[i].effect, limbs[i].name);
  }
}

void CharacterMovement::OnStep(const FootStepEffect& effect, std::string_view name) {
  LogAction(name);
  effect.CreateEffect(Host());
  effect.CreateSound(Host());
  // A step can also be a blow, such as a stamp; without a trigger name it is only seen and heard.
  if (!effect.attackTriggerName.empty()) Battle()->ActivateAttack(effect.attackTriggerName);
}

// ---- What fades

void CharacterMovement::UpdateMovingEffects(float delta) {
  bool isBraking = false;
  if (!Owner()->IsTimeStopState()) {
    dashRemainTime_ -= delta;
    // Without a dash this branch runs every frame, and EndDash sets the time back to 0. A wall at
    // the side doesn't end a dash, an enemy's body does.
    if (dashRemainTime_ <= 0 || (IsCollidingOnSide() && IsCollidingEnemyBody)) {
      EndDash();
    } else if (isTargetDash_) {
      // Follows a target that moves: the direction is new each frame, the speed stays.
      dashVelocity_ = Normalize(Battle()->TargetDirection) * Length(dashVelocity_);
    }
    float& powerTime = Battle()->KnockBackPowerTimeRemain;
    // While power time is left the knock-back keeps its full speed. After that it slows on the
    // ground, or anywhere if this side has no authority.
    if (powerTime > 0) {
      powerTime = std::max(0.0f, powerTime - delta);
    } else if (IsOnGround() || !Owner()->HasAuthority()) {
      isBraking = DampKnockBack(delta);
    }
    // A push lasts only as long as the bodies touch, and fades ever faster.
    collisionHitBackDampingAcceleration_ += kCollisionHitBackDamping * delta;
    // With a damping of 10 and frames of 0.1 s the rate goes 1, 2, 3, so the push loses 0.1, then
    // 0.2, then 0.3.
    const float push = Length(collisionHitBackVelocity_) - delta * collisionHitBackDampingAcceleration_;
    if (push > 0 && IsCollidingEnemyBody) {
      collisionHitBackVelocity_ = Normalize(collisionHitBackVelocity_) * push;
    } else {
      collisionHitBackVelocity_ = {};
      // Without this the next push would start at the rate that the last one had reached.
      collisionHitBackDampingAcceleration_ = 0;
    }
  }
  Part()->SetIsBraking(isBraking);
}

// Whether there was anything to slow down.
bool CharacterMovement::DampKnockBack(float delta) {
  Vector3& velocity = Battle()->KnockBackVelocity;
  // A speed of 5 with a damping of 20 over 0.1 s leaves 3, so the vector shrinks to 0.6 of itself.
  // A rest of 0.1 or less becomes zero, and that frame still returns true.
  const float speed = Length(velocity), left = speed - Battle()->KnockBackDamping * delta;
  if (speed <= 0) return false;
  velocity = left > 0.1f ? velocity * (left / speed) : Vector3{};
  return true;
}

// ---- Size

void CharacterMovement::SetScaleRatioTransition(float targetScaleRatio) {
  // Starts from the present size, so a new goal in the middle of a change causes no jump.
  startScaleRatio_ = CurrentScaleRatio;
  targetScaleRatio_ = targetScaleRatio;
  scaleTransitionElapsedTime_ = 0;
  isScaleTransitioning_ = true;
}

// Within a second: growing with a wobble, shrinking faster and faster.
void CharacterMovement::UpdateScaleTransition(float delta) {
  if (!isScaleTransitioning_) return;
  scaleTransitionElapsedTime_ += delta;
  const float time = scaleTransitionElapsedTime_, way = targetScaleRatio_ - startScaleRatio_;
  // Growth first dips and later overshoots: the part is about -0.42 at 1/12 s, 0.75 at 1/4 s and
  // 1.42 at 11/12 s. Shrinking has gone a quarter of the way at half a second.
  const float part = way > 0 ? time - 0.5f * std::sin(time * 3 * 2 * kPi) : std::min(time * time, 1.0f);
  isScaleTransitioning_ = time < 1;
  // The last frame seldom falls on exactly 1 s, so it takes the goal itself.
  CurrentScaleRatio = isScaleTransitioning_ ? startScaleRatio_ + way * part : targetScaleRatio_;
  Host()->SetLocalScale(BaseLocalScale * CurrentScaleRatio);
}
