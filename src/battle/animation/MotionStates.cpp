#include "battle/animation/MotionStates.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/character/Character.h"
#include "battle/movement/CharacterMovement.h"
#include "engine/animation/Animator.h"

#include <algorithm>
#include <cmath>

void MotionState::Initialize(Character& owner) { owner.ConnectHandler(*this); }
void MotionState::OnConnectHandler(CharacterBase& owner) { owner_ = dynamic_cast<Character*>(&owner); }

// A controller may have come after the character's start.
void MotionState::OnStateEnter(Animator& animator, const StateInfo&, int) {
  if (owner_) return;
  if (const Ref<Character> owner = animator.Host()->GetAbove<Character>()) owner->ConnectHandler(*this);
}

static constexpr Member windowMembers[] = {MEMBER(StateActivationInfo, startTime), MEMBER(StateActivationInfo, endTime),
                                           MEMBER(StateActivationInfo, conditionFloatParamName),
                                           MEMBER(StateActivationInfo, conditionFloatParamMin),
                                           MEMBER(StateActivationInfo, conditionFloatParamMax)};
constinit const Type StateActivationInfo::type = StructType<StateActivationInfo>(windowMembers);

std::span<const Member> ActivationMotionState::Fields() {
  static constexpr Member fields[] = {MEMBER(ActivationMotionState, useActivationInfos),
                                      MEMBER(ActivationMotionState, activationInfos)};
  return fields;
}

// The character has set its counts to 0 by itself.
void ActivationMotionState::Initialize(Character& owner) {
  MotionState::Initialize(owner);
  isActive_ = false;
  activeStateCount_ = 0;
}

void ActivationMotionState::OnStateEnter(Animator& animator, const StateInfo& state, int layer) {
  MotionState::OnStateEnter(animator, state, layer);
  ++activeStateCount_;
  UpdateActivation(animator, state);
}
void ActivationMotionState::OnStateUpdate(Animator& animator, const StateInfo& state, int) {
  UpdateActivation(animator, state);
}
void ActivationMotionState::OnStateExit(Animator&, const StateInfo&, int) {
  if (activeStateCount_-- < 2) SetIsActive(false);
}

static float LoopTime(const StateInfo& state) {
  return state.length * (state.normalizedTime - std::floor(state.normalizedTime));
}

void ActivationMotionState::UpdateActivation(const Animator& animator, const StateInfo& state) {
  const float time = LoopTime(state) * state.speed * animator.speed;
  const auto holds = [&](const StateActivationInfo& window) {
    if (time < window.startTime || time > window.endTime) return false;
    if (window.conditionFloatParamName.empty()) return true;
    const float value = animator.GetFloat(NameHash(window.conditionFloatParamName));
    return value >= window.conditionFloatParamMin && value <= window.conditionFloatParamMax;
  };
  SetIsActive(!useActivationInfos || std::ranges::any_of(activationInfos, holds));
}

void ActivationMotionState::SetIsActive(bool isActive) {
  if (isActive == isActive_) return;
  isActive_ = isActive;
  if (Owner() && Owner()->Movement) Changed(*Owner(), isActive ? 1 : -1);
}

// Those that do nothing but count, by the names in the controllers' texts.
#define FOR_EACH_COUNTING_STATE(X)                          \
  X(BrakingState, Braking)                                  \
  X(DamageImmuneState, DamageImmune)                        \
  X(DisableCharacterController, CharacterControllerDisable) \
  X(DisableRotationState, DisableRotation)                  \
  X(DisableSimpleIKState, SimpleIkDisable)                  \
  X(DownIdle, DownIdle)                                     \
  X(DownState, Down)                                        \
  X(EventTargetViewState, EventTargetView)                  \
  X(ForceMoveState, ForceMove)                              \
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

#define X(name, count)                                                                        \
  class name : public ActivationMotionState {                                                 \
    void Changed(Character& owner, int by) override { owner.Change(MotionCount::count, by); } \
  };
FOR_EACH_COUNTING_STATE(X)
#undef X

class BehaviourDisableState : public ActivationMotionState {
 public:
  bool isSkillDisable = true, isAttackDisable = true;
  static std::span<const Member> Fields() {
    static constexpr Member fields[] = {MEMBER(BehaviourDisableState, isSkillDisable),
                                        MEMBER(BehaviourDisableState, isAttackDisable)};
    return fields;
  }

 private:
  void Changed(Character& owner, int by) override {
    if (isSkillDisable) owner.Change(MotionCount::SkillDisable, by);
    if (isAttackDisable) owner.Change(MotionCount::AttackDisable, by);
  }
};

class AttackDirectingState : public ActivationMotionState {
 public:
  float attackDirectingAngleSpeed = 0;  // degrees a second; 0 is the character's own
  static std::span<const Member> Fields() {
    static constexpr Member fields[] = {MEMBER(AttackDirectingState, attackDirectingAngleSpeed)};
    return fields;
  }

 private:
  void Changed(Character& owner, int by) override {
    const float own = CharacterMovement::DefaultAttackDirectingAngleSpeed;
    owner.Movement->AttackDirectingAngleSpeed = attackDirectingAngleSpeed > 0 ? attackDirectingAngleSpeed : own;
    owner.Change(MotionCount::AttackDirecting, by);
  }
};

// The moment at which the character's action of that name strikes.
struct ActionActivationInfo {
  std::string triggerName;
  float activationTime = 0;  // seconds of the clip
  static const Type type;
};
static constexpr Member actionMembers[] = {MEMBER(ActionActivationInfo, triggerName),
                                           MEMBER(ActionActivationInfo, activationTime)};
constinit const Type ActionActivationInfo::type = StructType<ActionActivationInfo>(actionMembers);

class ActionState : public ActivationMotionState {
 public:
  void OnStateEnter(Animator& animator, const StateInfo& state, int layer) override {
    ActivationMotionState::OnStateEnter(animator, state, layer);
    lastTime_ = -1;
  }

 protected:
  template <class Activate>
  void Fire(const StateInfo& state, const std::vector<ActionActivationInfo>& actions, Activate activate) {
    const float before = lastTime_, now = lastTime_ = LoopTime(state);
    for (const ActionActivationInfo& action : actions) {
      if (Owner() && before < action.activationTime && action.activationTime <= now) activate(action.triggerName);
    }
  }

 private:
  float lastTime_ = -1;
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
  void OnStateUpdate(Animator& animator, const StateInfo& state, int layer) override {
    ActionState::OnStateUpdate(animator, state, layer);
    if (!useAttackActivationInfos) return;
    Fire(state, attackActivationInfos, [this](const std::string& name) { Owner()->Battle->ActivateAttack(name); });
  }

 private:
  void Changed(Character& owner, int by) override { owner.Change(MotionCount::Attack, by); }
};

class SkillState : public ActionState {
 public:
  bool useSkillActivationInfos = false;
  std::vector<ActionActivationInfo> skillActivationInfos;
  static std::span<const Member> Fields() {
    static constexpr Member fields[] = {MEMBER(SkillState, useSkillActivationInfos),
                                        MEMBER(SkillState, skillActivationInfos)};
    return fields;
  }
  void OnStateUpdate(Animator& animator, const StateInfo& state, int layer) override {
    ActionState::OnStateUpdate(animator, state, layer);
    if (!useSkillActivationInfos) return;
    Fire(state, skillActivationInfos, [this](const std::string& name) { Owner()->Battle->ActivateSkill(name); });
  }

 private:
  void Changed(Character& owner, int by) override { owner.Change(MotionCount::Skill, by); }
};

class TakeOffState : public MotionState {
  void OnStateEnter(Animator& animator, const StateInfo& state, int layer) override {
    MotionState::OnStateEnter(animator, state, layer);
    if (Owner() && Owner()->Movement) Owner()->Movement->TakeOff();
  }
};

class RangeAttackSequence : public MotionState {
  void OnStateEnter(Animator& animator, const StateInfo& state, int layer) override {
    MotionState::OnStateEnter(animator, state, layer);
    const std::int32_t index = animator.GetInteger(NameHash("RangeAttackIndex"));
    animator.SetInteger(NameHash("RangeAttackIndex"),
                        index < animator.GetInteger(NameHash("RangeAttackCount")) ? index + 1 : 1);
  }
};

// Nobody asks for these yet.
class PeaceIdle : public MotionState {};
class CombatReady : public MotionState {};

void RegisterMotionStates() {
  RegisterBehaviour<ActivationMotionState>();
#define X(name, count) RegisterBehaviour<name, ActivationMotionState>();
  FOR_EACH_COUNTING_STATE(X)
#undef X
  RegisterBehaviour<BehaviourDisableState, ActivationMotionState>();
  RegisterBehaviour<AttackDirectingState, ActivationMotionState>();
  RegisterBehaviour<AttackState, ActivationMotionState>();
  RegisterBehaviour<SkillState, ActivationMotionState>();
  RegisterBehaviour<TakeOffState>();
  RegisterBehaviour<RangeAttackSequence>();
  RegisterBehaviour<PeaceIdle>();
  RegisterBehaviour<CombatReady>();
}
