/*
 * Turns the animator's callbacks into changes of the character. In ActivationMotionState an entry
 * or update goes through UpdateActivation, which weighs the windows, to SetActive, which passes on
 * changes alone to OnActiveChanged; there most subclasses raise or lower a count.
 * StateMachineBehaviorBase boils the callbacks of a machine and its inner states down to one
 * entering and one leaving. RegisterMotionStates registers the behaviours, those of the combat and
 * idle states included.
 */
#include "battle/animation/MotionStates.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/character/Character.h"
#include "battle/movement/CharacterMovement.h"

#include <algorithm>
#include <cmath>

static constexpr Member activationMembers[] = MEMBERS(StateActivationInfo, startTime, endTime, conditionFloatParamName,
                                                      conditionFloatParamMin, conditionFloatParamMax);
// constinit has the type ready before any dynamic initialisation runs, so other static objects can
// refer to it.
constinit const Type StateActivationInfo::type = StructType<StateActivationInfo>(activationMembers);

static constexpr Member actionMembers[] = MEMBERS(ActionActivationInfo, triggerName, activationTime);
constinit const Type ActionActivationInfo::type = StructType<ActionActivationInfo>(actionMembers);

// An owner that is no Character leaves owner_ null, which is why the states check it before use.
void MotionState::OnConnectHandler(CharacterBase& owner) { owner_ = dynamic_cast<Character*>(&owner); }

// The whole part of normalizedTime counts the loops done: 2.25 in a state of 2 seconds gives 0.5.
// Exactly 1 gives 0, the beginning of the next loop.
float MotionState::PlaybackTime(const StateInfo& state) {
  return state.length * (state.normalizedTime - std::floor(state.normalizedTime));
}

std::span<const Member> ActivationMotionState::Fields() {
  static constexpr Member fields[] = MEMBERS(ActivationMotionState, useActivationInfos, activationInfos);
  return fields;
}

void ActivationMotionState::OnStateEnter(Animator&, const StateInfo& state, int) {
  ++openStates_;
  UpdateActivation(state);
}
void ActivationMotionState::OnStateUpdate(Animator&, const StateInfo& state, int) {
  // After a reset the count is 0 although the state still plays. Were it left so, a state leading
  // to itself would go to 1 on entry, and the exit of its old run would switch it off while the
  // new one plays.
  openStates_ = std::max(openStates_, 1);  // it was entered before the last reset
  UpdateActivation(state);
}
void ActivationMotionState::OnStateExit(Animator&, const StateInfo&, int) {
  // Compares the count from before the decrement: at 2 another run is still open and the state
  // stays active, at 1 it ends.
  if (openStates_-- < 2) SetActive(false);
}

// Passing on changes alone gives each +1 of a count one -1. Initialize clears isActive_ directly
// instead of calling this, because the counts are already 0 by then and a -1 would take them below
// it.
void ActivationMotionState::SetActive(bool isActive) {
  if (isActive == isActive_) return;
  isActive_ = isActive;
  if (owner_) OnActiveChanged(isActive);
}

// Needs an owner, which holds inside OnActiveChanged. As these are counts, two states that raise
// the same one may overlap, and it falls back to 0 when both have ended.
void ActivationMotionState::Count(MotionCount count, bool isActive) const { owner_->Change(count, isActive ? 1 : -1); }

// In the clip's own time, whatever the speeds.
void ActivationMotionState::UpdateActivation(const StateInfo& state) {
  if (!useActivationInfos) return SetActive(true);
  const Ref<Animator> animator = owner_ ? owner_->Animation->BaseAnimator : nullptr;
  // The product below would be 0 here and read as the beginning of the clip, so the state keeps
  // what it last had.
  if (animator && animator->speed == 0) return;  // the time stands still
  // With a length of 1 second, a normalizedTime of 0.5, a state speed of 2 and an animator speed
  // of 1, 0.5 seconds have been played, which is 1 second of the clip.
  UpdateActivationInfos(PlaybackTime(state) * state.speed * (animator ? animator->speed : 1));
}

void ActivationMotionState::UpdateActivationInfos(float playbackTime) {
  // Overlapping windows count as one, and an empty list means inactive. The parameter is read anew
  // at each call, so the state can also turn on or off in the middle of a window. Both kinds of
  // bounds are inclusive.
  SetActive(std::ranges::any_of(activationInfos, [&](const StateActivationInfo& window) {
    if (playbackTime < window.startTime || playbackTime > window.endTime) return false;
    if (window.conditionFloatParamName.empty() || !HeedsConditions()) return true;
    const Ref<Animator> animator = owner_ ? owner_->Animation->BaseAnimator : nullptr;
    if (!animator) return false;
    const float value = GetFloat(animator, NameHash(window.conditionFloatParamName));
    return value >= window.conditionFloatParamMin && value <= window.conditionFloatParamMax;
  }));
}

// ---- Machines

void StateMachineBehaviorBase::Enter(Animator& animator) {
  if (!std::exchange(isEntered_, true)) OnStateMachineEnterQH(animator, path_);
}
void StateMachineBehaviorBase::Leave(Animator& animator) {
  // Set to 0 because the machine may report its exit before its inner states do. A state's exit
  // that comes later takes the count to -1 and ends up here again, where isEntered_ keeps the
  // handler from being called twice.
  openStates_ = 0;
  if (std::exchange(isEntered_, false)) OnStateMachineExitQH(animator, path_);
}
void StateMachineBehaviorBase::OnStateEnter(Animator& animator, const StateInfo&, int) {
  ++openStates_;
  Enter(animator);
}
void StateMachineBehaviorBase::OnStateExit(Animator& animator, const StateInfo&, int) {
  // When the next inner state is entered before the last one is left, the count goes 1, 2, 1 and
  // the machine stays entered.
  if (--openStates_ <= 0) Leave(animator);
}
void StateMachineBehaviorBase::OnMachineEnter(Animator& animator, std::int32_t path) {
  // Stored before Enter, so that the handler gets this path and not the one of an earlier visit.
  path_ = path;
  Enter(animator);
}
void StateMachineBehaviorBase::OnMachineExit(Animator& animator, std::int32_t) { Leave(animator); }

// ---- States that only count

#define FOR_EACH_COUNTING_STATE(X)                          \
  X(BrakingState, Braking)                                  \
  X(DamageImmuneState, DamageImmune)                        \
  X(DisableCharacterController, CharacterControllerDisable) \
  X(DisableRotationState, DisableRotation)                  \
  X(DisableSimpleIKState, SimpleIkDisable)                  \
  X(DownIdle, DownIdle)                                     \
  X(DownState, Down)                                        \
  X(EventTargetViewState, EventTargetView)                  \
  X(GravityFreeState, GravityFree)                          \
  X(GroggyState, Groggy)                                    \
  X(HitMotionState, Hit)                                    \
  X(IdleState, Idle)                                        \
  X(IkEnableState, IkEnable)                                \
  X(KnockBackState, KnockBack)                              \
  X(LockFootDisableState, LockFootDisable)                  \
  X(LookAtEnableState, LookAtEnable)                        \
  X(ReloadState, Reload)                                    \
  X(ShielGuardMotionState, ShieldGuard)                     \
  X(SpeedEffectDisableState, SpeedEffectDisable)            \
  X(StandUpState, StandUp)                                  \
  X(TargetDisableState, TargetDisable)                      \
  X(UnmovableState, Unmovable)                              \
  X(WeaponAimingDisableState, WeaponAimingDisable)          \
  X(WeaponSheathState, WeaponSheath)                        \
  X(WeaponSubAnchorState, WeaponSubAnchor)

// A row in the table is all that a further counting state needs: its first name becomes the class,
// its second the count, and RegisterMotionStates goes through the same rows.
#define DECLARE(Name, Its)                                                              \
  class Name : public ActivationMotionState {                                           \
    void OnActiveChanged(bool isActive) override { Count(MotionCount::Its, isActive); } \
  };
FOR_EACH_COUNTING_STATE(DECLARE)
#undef DECLARE

// ---- States that do more

class AttackDirectingState : public ActivationMotionState {
 public:
  float attackDirectingAngleSpeed = 0;  // 0 for the character's own
  static std::span<const Member> Fields() {
    static constexpr Member fields[] = MEMBERS(AttackDirectingState, attackDirectingAngleSpeed);
    return fields;
  }

 private:
  void OnActiveChanged(bool isActive) override {
    Count(MotionCount::AttackDirecting, isActive);
    // Done once per activation, at its beginning; the end just lowers the count.
    if (isActive) owner_->Battle->UpdateAttackDirection(attackDirectingAngleSpeed);
  }
};

class BehaviourDisableState : public ActivationMotionState {
 public:
  bool isSkillDisable = true, isAttackDisable = true;
  static std::span<const Member> Fields() {
    static constexpr Member fields[] = MEMBERS(BehaviourDisableState, isSkillDisable, isAttackDisable);
    return fields;
  }

 private:
  // Both flags are read at the beginning and at the end, so they must not change while the state
  // is active, or a count would be raised without being lowered.
  void OnActiveChanged(bool isActive) override {
    if (isSkillDisable) Count(MotionCount::SkillDisable, isActive);
    if (isAttackDisable) Count(MotionCount::AttackDisable, isActive);
  }
};

class ForceMoveState : public ActivationMotionState {
 public:
  bool ForceMoveOnce = false;  // in the whole life of the animator
  static std::span<const Member> Fields() {
    static constexpr Member fields[] = MEMBERS(ForceMoveState, ForceMoveOnce);
    return fields;
  }

 private:
  void OnActiveChanged(bool isActive) override {
    if (isDone_) return;
    Count(MotionCount::ForceMove, isActive);
    // Set at the end of the first activation and not at its start, so that its -1 still goes
    // through. Later activations then leave the count alone. Initialize doesn't clear it, so it
    // outlasts a new life.
    isDone_ = ForceMoveOnce && !isActive;
  }
  bool isDone_ = false;
};

class ForceRotatingToTargetState : public ActivationMotionState {
 public:
  float forceRotationControlPower = 5;
  static std::span<const Member> Fields() {
    static constexpr Member fields[] = MEMBERS(ForceRotatingToTargetState, forceRotationControlPower);
    return fields;
  }

 private:
  void OnActiveChanged(bool isActive) override { Count(MotionCount::ForceRotatingToTarget, isActive); }
  bool HeedsConditions() const override { return false; }
  void UpdateActivation(const StateInfo& state) override {
    if (!owner_) return;
    // These windows count in seconds, not in the clip's time.
    useActivationInfos ? UpdateActivationInfos(PlaybackTime(state)) : ActivationMotionState::UpdateActivation(state);
    // Written at each entry and update, also outside the windows, and not taken back at the exit.
    owner_->Movement->ForceRotationControlPower = forceRotationControlPower;
  }
};

// Has a class of its own instead of a row in the table because it ignores the parameter conditions
// of its windows.
class ShieldCounter : public ActivationMotionState {
  void OnActiveChanged(bool isActive) override { Count(MotionCount::ShieldCounter, isActive); }
  bool HeedsConditions() const override { return false; }
};

class LocalTransformRestoreState : public ActivationMotionState {
 public:
  bool activeOnEnter = true, activeOnExit = true;
  static std::span<const Member> Fields() {
    static constexpr Member fields[] = MEMBERS(LocalTransformRestoreState, activeOnEnter, activeOnExit);
    return fields;
  }

 private:
  // Acts on both changes, each with its own flag. With windows these are the bounds of a window,
  // not just the entry and exit of the state.
  void OnActiveChanged(bool isActive) override {
    if (isActive ? activeOnEnter : activeOnExit) owner_->Animation->ActivateLocalTransformRestorers();
  }
};

class PreventIdleState : public ActivationMotionState {
  void OnActiveChanged(bool isActive) override {
    owner_->Animation->SetAnimatorBool(NameHash("IsPreventIdleState"), isActive, false);
  }
};

// The push that a collision holds back goes on at once.
class ResetColliderHit : public MotionState {
  void OnStateEnter(Animator&, const StateInfo&, int) override { Reset(); }
  // Repeated while the state plays, so a collision that comes after the entry is cleared too.
  void OnStateUpdate(Animator&, const StateInfo&, int) override { Reset(); }
  void OnStateExit(Animator&, const StateInfo&, int) override { Reset(); }
  void Reset() const {
    if (owner_) owner_->Movement->ResetColliderHit();
  }
};

// Bases come before what derives from them.
void RegisterMotionStates() {
  RegisterBehaviour<MotionState>();
  RegisterBehaviour<ActivationMotionState, MotionState>();
#define REGISTER(Name, Its) RegisterBehaviour<Name, ActivationMotionState>();
  FOR_EACH_COUNTING_STATE(REGISTER)
#undef REGISTER
  RegisterBehaviour<AttackDirectingState, ActivationMotionState>();
  RegisterBehaviour<BehaviourDisableState, ActivationMotionState>();
  RegisterBehaviour<ForceMoveState, ActivationMotionState>();
  RegisterBehaviour<ForceRotatingToTargetState, ActivationMotionState>();
  RegisterBehaviour<LocalTransformRestoreState, ActivationMotionState>();
  RegisterBehaviour<PreventIdleState, ActivationMotionState>();
  RegisterBehaviour<ResetColliderHit, MotionState>();
  RegisterBehaviour<ShieldCounter, ActivationMotionState>();
  RegisterCombatStates();
  RegisterIdleStates();
}
