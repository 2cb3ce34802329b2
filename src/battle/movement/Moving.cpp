/*
 * Keeps the orders to walk and turn and carries them out with each update. Move, Rotate and
 * StopMoving only store the wish; UpdateRotation picks a mode and turns the body, while
 * UpdateMoving adds up the speeds and the animator's motion and hands the way to MoveDeltaPosition
 * for the sweep. After the sweep, UpdateFlyingState counts the time on the ground or in the air
 * and settles falling, braking and the speed kept over an edge. A dead character without a body
 * follows its death position and is released in the end.
 */
#include "battle/actions/CharacterBattle.h"
#include "battle/animation/AnimatorHash.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/buffs/BuffManager.h"
#include "battle/character/Character.h"
#include "battle/character/CharacterManager.h"
#include "battle/character/NetworkSceneObject.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "battle/level/LevelSetting.h"
#include "battle/movement/CharacterMovement.h"
#include "battle/movement/Flat.h"
#include "core/Global.h"
#include "engine/World.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/Physics.h"

#include <array>

// Orders to walk and turn, gravity, and the sweep that moves the body.

void CharacterMovement::Move(const Vector3& direction, float rotationThresholdAngle, bool rotateOnly) {
  movingDirection_ = FlatDirection(direction);
  // Rotate comes through here too, so IsMoving is also true for a mere turn; isRotateOnlyMoving_
  // tells the two apart.
  IsMoving = true;
  isRotateOnlyMoving_ = rotateOnly;
  RotationThresholdAngle = rotationThresholdAngle;
}

void CharacterMovement::Rotate(const Vector3& direction, float rotationThresholdAngle) {
  Move(direction, rotationThresholdAngle, true);
}

void CharacterMovement::StopMoving() {
  IsMoving = isRotateOnlyMoving_ = false;
  movingDirection_ = {};
}

Vector3 CharacterMovement::MovingDirection() const { return IsMoving ? movingDirection_ : Host()->Forward(); }

void CharacterMovement::SetUpVelocity(float upVelocity) { Velocity.y = upVelocity; }
void CharacterMovement::SetForceRotatingToTargetRemainTime(float sustainTime) {
  ForceRotatingToTargetRemainTime = sustainTime;
}

// ---- Turning

RotatingMode CharacterMovement::ChooseRotatingMode() const {
  const CharacterBattle& battle = *Battle();
  // The order is the priority: a forced target beats the animator's turn, that beats walking, and
  // attacking on the spot comes last.
  if (battle.IsTargetFixState() || battle.IsRotatingToTargetBySkill || IsForceRotatingToTargetState() ||
      (battle.IsProvokedState() && battle.IsProvokeRotatingState())) {
    return RotatingMode::FORCE_ROT;
  }
  if (useAniRotation) return RotatingMode::ANI_ROT;
  const bool isAttacking = Owner()->Is(MotionCount::Attack) || Owner()->Is(MotionCount::Skill);
  if (IsMoving) return isAttacking ? RotatingMode::MOVING_ATTACK_ROT : RotatingMode::MOVING_ROT;
  const bool mayTurn = isAttacking && !Owner()->Is(MotionCount::DisableRotation);
  return mayTurn ? RotatingMode::ATTACKING_ROT : RotatingMode::NONE_ROT;
}

void CharacterMovement::SetRotatingMode(RotatingMode mode) {
  // The enum's value is the index, so the names must stand in the order of RotatingMode.
  static constexpr const char* names[] = {"NONE_ROT",      "MOVING_ROT",        "FORCE_ROT",
                                          "ATTACKING_ROT", "MOVING_ATTACK_ROT", "ANI_ROT"};
  const RotatingMode before = std::exchange(currentRotatingMode_, mode);
  if (before == mode || !Owner()->useDebugLog) return;
  LogAction(
      fmt::format(".UpdateRotation() - {} -> {}", names[static_cast<int>(before)], names[static_cast<int>(mode)]));
}

void CharacterMovement::UpdateRotation(float delta) {
  // Cleared before the early return, so weapons go back to rest also while the owner is stunned or
  // dead; Rotation_Force sets it again.
  isNeedToAimingWeapons_ = false;
  const Character& owner = *Owner();
  const CharacterBattle& battle = *Battle();
  if (!owner.HasAuthority() || battle.IsDeathState || battle.IsMoribundState || owner.Is(MotionCount::KnockBack) ||
      owner.IsStiffenState() || owner.IsTimeStopState() || IsDodgeState() || battle.IsRevivingState() ||
      battle.IsStunState()) {
    return;
  }
  const RotatingMode chosen = ChooseRotatingMode();
  // A walking attack turns like plain walking and is stored as that, so a change between the two
  // logs nothing.
  SetRotatingMode(chosen == RotatingMode::MOVING_ATTACK_ROT ? RotatingMode::MOVING_ROT : chosen);
  Vector3 aim = kAimAhead;
  switch (currentRotatingMode_) {
    case RotatingMode::MOVING_ROT:
    case RotatingMode::MOVING_ATTACK_ROT:
      TurnTowards(movingDirection_, delta);
      break;
    case RotatingMode::FORCE_ROT:
      aim = Rotation_Force(delta);
      break;
    case RotatingMode::ATTACKING_ROT:
      TurnTowards(AttackDirection, delta);
      break;
    case RotatingMode::ANI_ROT:
      Host()->SetRotation(Host()->Rotation() * std::exchange(deltaRotationByAnimator_, {}));
      break;
    case RotatingMode::NONE_ROT:
      break;
  }
  localAimingTargetPosition_ = Lerp(localAimingTargetPosition_, aim, RotationControlPower() * delta);
}

// Each frame covers a part of the way that is left. A direction without a level part changes nothing.
void CharacterMovement::TurnTowards(const Vector3& direction, float delta) {
  const Quaternion now = Host()->Rotation();
  // With a power of 10 and a delta of 0.02, 90 degrees shrink by 18, then by 14.4.
  Host()->SetRotation(Slerp(now, LookRotation(FlatDirection(direction), now), RotationControlPower() * delta));
}

// ---- Moving

void CharacterMovement::UpdateMoving(float delta) {
  if (!Global::IsInGame() || !IsMovedHere()) {
    // Everything gathered is dropped, so no old push or animator step bursts out when moving
    // starts here again.
    Velocity = dashVelocity_ = Battle()->KnockBackVelocity = collisionHitBackVelocity_ = deltaPositionByAnimator_ = {};
  } else {
    movingLerpRatio_ = Clamp01(movingControlPower * delta);
    if (HasBody()) {
      if (!Owner()->Is(MotionCount::GravityFree)) Velocity += World::Current().Physics().gravity * delta;
      if (!Owner()->IsTimeStopState() && !HasBindBuff()) {
        const Vector3 speed = Velocity + dashVelocity_ + Battle()->KnockBackVelocity + collisionHitBackVelocity_;
        // Speeds are per second and need delta; the animator's motion is already a way and is
        // added as it is.
        const Vector3 way = speed * delta + RootMotionForMove();
        deltaPositionByAnimator_ = {};
        MoveDeltaPosition(way, delta);
      }
      if (!IsMoving) movingDirection_ = Lerp(movingDirection_, Vector3{}, movingLerpRatio_);
      UpdateFlyingState(delta);
      UpdateAnimatorForMoving(delta);
      UpdateLanding(delta);
    } else if (Battle()->IsDeathState && !Owner()->IsReleasedCharacter) {
      UpdateDeadBody(delta);
    }
  }
  UpdateMovingEffects(delta);
}

// None in the air, and none against a push.
Vector3 CharacterMovement::RootMotionForMove() const {
  if (IsFlying() && !Owner()->Is(MotionCount::GravityFree)) return {};
  if (!IsDodgeState()) {
    if (SquaredLength(Battle()->KnockBackVelocity) > 0) return {};
    // A positive product means the animation goes the same way as the hit; dropping it keeps the
    // two from adding up, while motion against the hit stays.
    if (Dot(Normalize(collisionHitBackVelocity_), Normalize(deltaPositionByAnimator_)) > 0) return {};
  }
  return deltaPositionByAnimator_ * (Owner()->NewBuffManager ? Owner()->NewBuffManager->rootMotionScale : 1);
}

static std::string NamesOf(int flags) {
  std::string names;
  for (const auto& [flag, name] : {std::pair{1, "Sides"}, {2, "Above"}, {4, "Below"}}) {
    if (flags & flag) names += (names.empty() ? "" : ", ") + std::string(name);
  }
  return names.empty() ? "None" : names;
}

void CharacterMovement::MoveDeltaPosition(const Vector3& deltaPosition, float delta) {
  if (!IsMovedHere() || !Host()->IsActiveInScene() || !HasBody()) return;
  IsCollidingEnemyBody = false;
  characterController_->Move(deltaPosition);
  if (!Owner()) return;  // a contact has ended it

  // The bits are those of NamesOf: standing on the ground beside a wall gives 1 | 4 = 5, "Sides,
  // Below".
  const int flags = characterController_->TouchedSides() | characterController_->TouchedAbove() << 1 |
                    characterController_->IsGrounded() << 2;
  if (const int before = std::exchange(collisionFlags_, flags); flags != before && Owner()->useDebugLog) {
    LogAction("'s Collision Flags has changed: " + NamesOf(before) + " -> " + NamesOf(flags));
  }
  PreventRising(std::max(0.0f, deltaPosition.y), delta);
  // Outside a game the body counts as standing, so no flight time gathers and the air jumps are
  // refilled.
  if (IsOnGround() || !Global::IsInGame()) {
    if (IsFlying()) Animation()->SetAnimatorBool(AnimatorHash::IsOnGround, true, false);
    flyingTime_ = 0;
    airJumpCount_ = airJumpMaxCount;
  } else {
    onGroundTime_ = 0;
  }
}

// What overlaps the body may lift it; nobody is shot upwards by that.
void CharacterMovement::PreventRising(float wantedRise, float delta) {
  if (!isPreventingPhysicalRisingError) return;
  const float rise = characterController_->Velocity().y * delta;
  // With no rise wanted and a stepOffset of 0.3, up to 0.4 in one frame passes as a step; more
  // puts the old height back but keeps the level way.
  if (rise <= wantedRise + characterController_->stepOffset + 0.1f) return;
  const Vector3 position = Host()->Position();
  Host()->SetPosition({position.x, PrevPosition.y, position.z});
  const IngameManager* battle = Level::IngameManager();
  const bool waits = battle && !battle->IsInBattle() && battle->LevelSetting;
  if (waits && PrevPosition.y < battle->LevelSetting->CharacterSpawnHeight()) EnableCharacterController(false);
}

void CharacterMovement::UpdateFlyingState(float delta) {
  // Read before the times change, or the frame in which the flight begins would be missed below.
  const bool wasFlying = IsFlying();
  if (IsOnGround()) {
    onGroundTime_ += delta;
    // Gravity adds up on the ground too; without this the body would go over an edge already
    // falling fast. An upward speed stays, for a jump.
    if (onGroundTime_ > kOnGroundThresholdTime) Velocity.y = std::max(0.0f, Velocity.y);
  } else {
    flyingTime_ += delta;
  }
  if (!IsFlying()) {
    Velocity.x = Lerp(Velocity.x, 0, movingLerpRatio_);
    Velocity.z = Lerp(Velocity.z, 0, movingLerpRatio_);
    if (delta > 0) {
      // Measured from the way really covered, so it includes the animator's motion.
      // RootMotionForMove drops that in flight under gravity, and a walker would lose it at an
      // edge if it weren't handed over below.
      Vector3 speed = (Host()->Position() - PrevPosition) / delta;
      speed.y = 0;
      HorizontalVelocityForFlyingStart = Lerp(HorizontalVelocityForFlyingStart, speed, delta * 3);
    }
  } else if (!wasFlying) {  // over an edge: it keeps its speed
    Velocity += std::exchange(HorizontalVelocityForFlyingStart, {});
  }
  Animation()->SetAnimatorBool(AnimatorHash::IsOnGround, IsOnGround(), false);
}

// Another client moves it from here on, also where it came after the battle's common landing.
void CharacterMovement::UpdateLanding(float delta) {
  if (!IsNoAuthorityMovingState || Owner()->HasAuthority()) return;
  landingTime_ += delta;
  // The limit of 5 seconds ends this even if no ground is touched.
  if (characterController_->IsGrounded() || landingTime_ >= 5) IsNoAuthorityMovingState = false;
}

void CharacterMovement::UpdateDeadBody(float delta) {
  CharacterBattle& battle = *Battle();
  if (battle.InterpolateTargetDeathPosition) {
    Host()->SetPosition(Lerp(Host()->Position(), TargetDeathPosition, movingLerpRatio_));
  }
  bool isOver = battle.ImmediatelyRelease;
  // With a fade time of 0 the clocks stand still and only ImmediatelyRelease ends the body.
  if (battle.deathFadeOutTime > 0) {
    battle.DeathFallElapsedTime += delta;
    // DeathElapsedTime starts after the delay: a delay of 2 and a fade of 3 last about 5 seconds
    // in all.
    if (battle.DeathFallElapsedTime > battle.deathFallDelayTime) battle.DeathElapsedTime += delta;
    if (battle.DeathElapsedTime < battle.deathFadeOutTime) {
      TargetDeathPosition.y -= battle.deathFallSpeed * delta;
    } else {
      isOver |= battle.IsAutoDestroyAfterDeathFall;
    }
  }
  if (isOver) ReleaseDeadBody();
}

void CharacterMovement::ReleaseDeadBody() {
  const Ref<Character> owner = Owner();
  NetworkScene* const room = CurrentIngameSetting().NetworkScene;
  if (room && owner->NetworkSceneObject) room->RemoveNetworkSceneObject(owner->NetworkSceneObject);
  if (IngameManager* battle = Level::IngameManager()) battle->RemoveCharacterFromList(owner);
  // The release comes last: done earlier, room and battle list would still name a released
  // character.
  Global::CharacterManager()->ReleaseCharacter(owner);
}
