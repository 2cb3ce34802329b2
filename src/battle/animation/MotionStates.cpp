#include "battle/animation/MotionStates.h"

#include "base/Random.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/character/Character.h"
#include "battle/movement/CharacterMovement.h"
#include "engine/Time.h"

#include <algorithm>
#include <cmath>

static constexpr Member activationMembers[] = {
    MEMBER(StateActivationInfo, startTime), MEMBER(StateActivationInfo, endTime),
    MEMBER(StateActivationInfo, conditionFloatParamName), MEMBER(StateActivationInfo, conditionFloatParamMin),
    MEMBER(StateActivationInfo, conditionFloatParamMax)};
constinit const Type StateActivationInfo::type = StructType<StateActivationInfo>(activationMembers);

static constexpr Member actionMembers[] = {MEMBER(ActionActivationInfo, triggerName),
                                           MEMBER(ActionActivationInfo, activationTime)};
constinit const Type ActionActivationInfo::type = StructType<ActionActivationInfo>(actionMembers);

void MotionState::OnConnectHandler(CharacterBase& owner) { owner_ = dynamic_cast<Character*>(&owner); }

float MotionState::PlaybackTime(const StateInfo& state) {
  return state.length * (state.normalizedTime - std::floor(state.normalizedTime));
}

std::span<const Member> ActivationMotionState::Fields() {
  static constexpr Member fields[] = {MEMBER(ActivationMotionState, useActivationInfos),
                                      MEMBER(ActivationMotionState, activationInfos)};
  return fields;
}

void ActivationMotionState::OnStateEnter(Animator&, const StateInfo& state, int) {
  ++openStates_;
  UpdateActivation(state);
}
void ActivationMotionState::OnStateUpdate(Animator&, const StateInfo& state, int) { UpdateActivation(state); }
void ActivationMotionState::OnStateExit(Animator&, const StateInfo&, int) {
  if (openStates_-- < 2) SetActive(false);
}

void ActivationMotionState::SetActive(bool isActive) {
  if (isActive == isActive_) return;
  isActive_ = isActive;
  if (owner_) OnActiveChanged(isActive);
}

void ActivationMotionState::Count(MotionCount count, bool isActive) const { owner_->Change(count, isActive ? 1 : -1); }

// In the clip's own time, whatever the speeds.
void ActivationMotionState::UpdateActivation(const StateInfo& state) {
  if (!useActivationInfos) return SetActive(true);
  const Ref<Animator> animator = owner_ ? owner_->Animation->BaseAnimator : nullptr;
  UpdateActivationInfos(PlaybackTime(state) * state.speed * (animator ? animator->speed : 1));
}

void ActivationMotionState::UpdateActivationInfos(float playbackTime) {
  SetActive(std::ranges::any_of(activationInfos, [&](const StateActivationInfo& window) {
    if (playbackTime < window.startTime || playbackTime > window.endTime) return false;
    if (window.conditionFloatParamName.empty()) return true;
    const Ref<Animator> animator = owner_ ? owner_->Animation->BaseAnimator : nullptr;
    if (!animator) return false;
    const float value = GetFloat(animator, NameHash(window.conditionFloatParamName));
    return value >= window.conditionFloatParamMin && value <= window.conditionFloatParamMax;
  }));
}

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
  X(ShieldCounter, ShieldCounter)                           \
  X(SpeedEffectDisableState, SpeedEffectDisable)            \
  X(StandUpState, StandUp)                                  \
  X(TargetDisableState, TargetDisable)                      \
  X(UnmovableState, Unmovable)                              \
  X(WeaponAimingDisableState, WeaponAimingDisable)          \
  X(WeaponSheathState, WeaponSheath)                        \
  X(WeaponSubAnchorState, WeaponSubAnchor)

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
    static constexpr Member fields[] = {MEMBER(AttackDirectingState, attackDirectingAngleSpeed)};
    return fields;
  }

 private:
  void OnActiveChanged(bool isActive) override {
    Count(MotionCount::AttackDirecting, isActive);
    if (isActive) owner_->Battle->UpdateAttackDirection(attackDirectingAngleSpeed);
  }
};

class BehaviourDisableState : public ActivationMotionState {
 public:
  bool isSkillDisable = true, isAttackDisable = true;
  static std::span<const Member> Fields() {
    static constexpr Member fields[] = {MEMBER(BehaviourDisableState, isSkillDisable),
                                        MEMBER(BehaviourDisableState, isAttackDisable)};
    return fields;
  }

 private:
  void OnActiveChanged(bool isActive) override {
    if (isSkillDisable) Count(MotionCount::SkillDisable, isActive);
    if (isAttackDisable) Count(MotionCount::AttackDisable, isActive);
  }
};

class ForceMoveState : public ActivationMotionState {
 public:
  bool ForceMoveOnce = false;  // in the whole life of the animator
  static std::span<const Member> Fields() {
    static constexpr Member fields[] = {MEMBER(ForceMoveState, ForceMoveOnce)};
    return fields;
  }

 private:
  void OnActiveChanged(bool isActive) override {
    if (isDone_) return;
    Count(MotionCount::ForceMove, isActive);
    isDone_ = ForceMoveOnce && !isActive;
  }
  bool isDone_ = false;
};

class ForceRotatingToTargetState : public ActivationMotionState {
 public:
  float forceRotationControlPower = 5;
  static std::span<const Member> Fields() {
    static constexpr Member fields[] = {MEMBER(ForceRotatingToTargetState, forceRotationControlPower)};
    return fields;
  }

 private:
  void OnActiveChanged(bool isActive) override { Count(MotionCount::ForceRotatingToTarget, isActive); }
  void UpdateActivation(const StateInfo& state) override {
    if (!owner_) return;
    ActivationMotionState::UpdateActivation(state);
    owner_->Movement->ForceRotationControlPower = forceRotationControlPower;
  }
};

class LocalTransformRestoreState : public ActivationMotionState {
 public:
  bool activeOnEnter = true, activeOnExit = true;
  static std::span<const Member> Fields() {
    static constexpr Member fields[] = {MEMBER(LocalTransformRestoreState, activeOnEnter),
                                        MEMBER(LocalTransformRestoreState, activeOnExit)};
    return fields;
  }

 private:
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
  void OnStateUpdate(Animator&, const StateInfo&, int) override { Reset(); }
  void OnStateExit(Animator&, const StateInfo&, int) override { Reset(); }
  void Reset() const {
    if (owner_) owner_->Movement->ResetColliderHit();
  }
};

// ---- Attacks and skills: they fire at set times

class ActionState : public ActivationMotionState {
 public:
  void OnStateEnter(Animator& animator, const StateInfo& state, int layer) override {
    ActivationMotionState::OnStateEnter(animator, state, layer);
    lastTime_ = PlaybackTime(state);
  }
  void OnStateUpdate(Animator& animator, const StateInfo& state, int layer) override {
    ActivationMotionState::OnStateUpdate(animator, state, layer);
    if (!owner_) return;
    const float last = std::exchange(lastTime_, PlaybackTime(state)), now = lastTime_;
    for (const ActionActivationInfo& action : std::vector(Actions())) {
      const float at = action.activationTime;
      const bool isDue = now >= last ? at >= last && at <= now : at <= now || at >= last;  // a loop begins anew
      if (isDue && owner_) Fire(action.triggerName);
    }
  }

 protected:
  virtual std::vector<ActionActivationInfo> Actions() const = 0;
  virtual void Fire(const std::string& triggerName) = 0;
  void UpdateActivation(const StateInfo& state) override {  // these count in seconds, not in the clip's time
    if (!owner_) return;
    useActivationInfos ? UpdateActivationInfos(PlaybackTime(state)) : ActivationMotionState::UpdateActivation(state);
  }

 private:
  float lastTime_ = 0;
};

class AttackState : public ActionState {
 public:
  bool useAttackActivationInfos = false;
  std::vector<ActionActivationInfo> attackActivationInfos;
  static std::span<const Member> Fields() {
    static constexpr Member fields[] = {MEMBER(AttackState, useAttackActivationInfos),
                                        MEMBER(AttackState, attackActivationInfos)};
    return fields;
  }

 private:
  void OnActiveChanged(bool isActive) override { Count(MotionCount::Attack, isActive); }
  std::vector<ActionActivationInfo> Actions() const override {
    return useAttackActivationInfos ? attackActivationInfos : std::vector<ActionActivationInfo>();
  }
  void Fire(const std::string& triggerName) override { owner_->Battle->ActivateAttack(triggerName); }
};

class SkillState : public ActionState {
 public:
  bool useSkillActivationInfos = false;
  std::vector<ActionActivationInfo> skillActivationInfos;
  bool activateRandomDodge = false;  // a boss makes the player's side dodge
  static std::span<const Member> Fields() {
    static constexpr Member fields[] = {MEMBER(SkillState, useSkillActivationInfos),
                                        MEMBER(SkillState, skillActivationInfos),
                                        MEMBER(SkillState, activateRandomDodge)};
    return fields;
  }

 private:
  void OnActiveChanged(bool isActive) override {
    Count(MotionCount::Skill, isActive);
    if (isActive && activateRandomDodge) owner_->Movement->ActivateRandomDodge();
  }
  std::vector<ActionActivationInfo> Actions() const override {
    return useSkillActivationInfos ? skillActivationInfos : std::vector<ActionActivationInfo>();
  }
  void Fire(const std::string& triggerName) override { owner_->Battle->ActivateSkill(triggerName, 0); }
};

class RangeAttackSequence : public MotionState {
  void OnStateEnter(Animator&, const StateInfo&, int) override {
    const Ref<Animator> animator = owner_ ? owner_->Animation->BaseAnimator : nullptr;
    const std::int32_t count = GetInteger(animator, NameHash("RangeAttackCount")), index = NameHash("RangeAttackIndex");
    const std::int32_t present = GetInteger(animator, index);
    SetInteger(animator, index, present < count ? present + 1 : 1);
  }
};

class TakeOffState : public MotionState {
  void OnStateEnter(Animator&, const StateInfo&, int) override {
    if (owner_) owner_->Movement->TakeOff(0, 0);
  }
};

// ---- Idle characters now and then play a variation

class IdleVariations : public MotionState {
 public:
  void OnStateEnter(Animator&, const StateInfo&, int) override { remaining_ = NextTime(); }
  void OnStateUpdate(Animator&, const StateInfo&, int) override {
    remaining_ -= Time().delta;
    if (!owner_ || remaining_ > 0) return;
    remaining_ = NextTime();
    const Choice its = Its();
    const bool isFirst = SharedRandom().Between(0.f, its.firstWeight + its.secondWeight) < its.firstWeight;
    owner_->Animation->SetAnimatorTrigger(NameHash(isFirst ? its.first : its.second), true);
  }

 protected:
  struct Choice {
    std::string_view first, second;
    float shortest, longest, firstWeight, secondWeight;
  };
  virtual Choice Its() const = 0;

 private:
  float NextTime() const { return SharedRandom().Between(Its().shortest, Its().longest); }
  float remaining_ = 1;
};

class PeaceIdle : public IdleVariations {
 public:
  float peaceIdleEventCycleMinTime = 3, peaceIdleEventCycleMaxTime = 10;
  float peaceIdleEvent1ChoiceWeight = 50, peaceIdleEvent2ChoiceWeight = 50;
  static std::span<const Member> Fields() {
    static constexpr Member fields[] = {
        MEMBER(PeaceIdle, peaceIdleEventCycleMinTime), MEMBER(PeaceIdle, peaceIdleEventCycleMaxTime),
        MEMBER(PeaceIdle, peaceIdleEvent1ChoiceWeight), MEMBER(PeaceIdle, peaceIdleEvent2ChoiceWeight)};
    return fields;
  }

 private:
  Choice Its() const override {
    return {"PeaceIdleEvent1",          "PeaceIdleEvent2",           peaceIdleEventCycleMinTime,
            peaceIdleEventCycleMaxTime, peaceIdleEvent1ChoiceWeight, peaceIdleEvent2ChoiceWeight};
  }
};

class CombatReady : public IdleVariations {
 public:
  float battleIdleEventCycleMinTime = 1, battleIdleEventCycleMaxTime = 3;
  float battleIdleEvent1ChoiceWeight = 50, battleIdleEvent2ChoiceWeight = 50;
  static std::span<const Member> Fields() {
    static constexpr Member fields[] = {
        MEMBER(CombatReady, battleIdleEventCycleMinTime), MEMBER(CombatReady, battleIdleEventCycleMaxTime),
        MEMBER(CombatReady, battleIdleEvent1ChoiceWeight), MEMBER(CombatReady, battleIdleEvent2ChoiceWeight)};
    return fields;
  }

 private:
  Choice Its() const override {
    return {"BattleIdleEvent1",          "BattleIdleEvent2",           battleIdleEventCycleMinTime,
            battleIdleEventCycleMaxTime, battleIdleEvent1ChoiceWeight, battleIdleEvent2ChoiceWeight};
  }
};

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
  RegisterBehaviour<AttackState, ActivationMotionState>();
  RegisterBehaviour<SkillState, ActivationMotionState>();
  RegisterBehaviour<ResetColliderHit, MotionState>();
  RegisterBehaviour<RangeAttackSequence, MotionState>();
  RegisterBehaviour<TakeOffState, MotionState>();
  RegisterBehaviour<PeaceIdle, MotionState>();
  RegisterBehaviour<CombatReady, MotionState>();
}
