/*
 * Counts and records what animation states would do to a character. The Animator calls enter,
 * update and exit; ActivationMotionState turns the state's time into on or off, and a change adds
 * 1 to motionCounts or takes 1 away, under the name that Count gives. AttackState and SkillState
 * do the same and also append trigger names to firedActions as the time passes their points. Both
 * results are global, so they are totals over the animators, not those of one character.
 * RegisterMotionStates gives the classes and their bases to the engine.
 */
#pragma once
#include "engine/animation/Animator.h"

#include <map>
#include <string>

// Stand-ins for the game's state behaviours: their names and fields are the real ones, so that the
// controllers can be checked. They only count, in `motionCounts`, where the real ones tell the character's modules.

struct StateActivationInfo {
  // Both ends belong to the window. They are compared with the time that Evaluate computes, which
  // starts again with each loop of the state.
  float startTime = 0, endTime = 1;
  std::string conditionFloatParamName;
  float conditionFloatParamMin = 0, conditionFloatParamMax = 1;
  // Defined below the member list, which can refer to the members only once the struct is
  // complete.
  static const Type type;
};
// The Type below is built from this list alone, so a new field needs its MEMBER here as well.
inline constexpr Member activationMembers[] = {
    MEMBER(StateActivationInfo, startTime), MEMBER(StateActivationInfo, endTime),
    MEMBER(StateActivationInfo, conditionFloatParamName), MEMBER(StateActivationInfo, conditionFloatParamMin),
    MEMBER(StateActivationInfo, conditionFloatParamMax)};
// constinit makes this ready before any dynamic initialisation, so other globals may use it
// whatever their order; inline lets several sources include the header.
constinit inline const Type StateActivationInfo::type = StructType<StateActivationInfo>(activationMembers);

struct ActionActivationInfo {
  std::string triggerName;
  // Compared with the state's length times the fraction of the loop, without the two speeds that
  // Evaluate multiplies in for windows.
  float activationTime = 0;
  static const Type type;
};
inline constexpr Member actionMembers[] = {MEMBER(ActionActivationInfo, triggerName),
                                           MEMBER(ActionActivationInfo, activationTime)};
constinit inline const Type ActionActivationInfo::type = StructType<ActionActivationInfo>(actionMembers);

// A value of 2 means that two behaviours of that name are active at once. An entry stays at 0 when
// the last one ends. std::less<> allows a search by string_view without making a string.
inline std::map<std::string, int, std::less<>> motionCounts;
// In the order of firing, with repeats: a looping attack adds its triggers again in each loop.
inline std::vector<std::string> firedActions;

class MotionState : public StateBehaviour {};

// Keeps two things apart: how often the state is open, and whether it is active now. Only a change
// of the second reaches motionCounts.
class ActivationMotionState : public MotionState {
 public:
  // When false, the windows are ignored and the behaviour is active from enter to exit.
  bool useActivationInfos = false;
  // One matching window is enough. With useActivationInfos set and no windows, the behaviour is
  // never active.
  std::vector<StateActivationInfo> activationInfos;
  // Lists what this class itself adds. The array is static, so the span stays valid after the
  // return.
  static std::span<const Member> Fields() {
    static constexpr Member fields[] = {MEMBER(ActivationMotionState, useActivationInfos),
                                        MEMBER(ActivationMotionState, activationInfos)};
    return fields;
  }
  // Virtual, so that SetActive in this base counts under the name of the concrete class.
  virtual std::string_view Count() const { return ""; }

  // An entry can come before the exit of the previous one, as when a state blends into itself, so
  // entries are counted and not just noted.
  void OnStateEnter(Animator& animator, const StateInfo& state, int) override {
    ++open_;
    Evaluate(animator, state);
  }
  void OnStateUpdate(Animator& animator, const StateInfo& state, int) override { Evaluate(animator, state); }
  void OnStateExit(Animator&, const StateInfo&, int) override {
    // Compares the value before the decrement: with two entries open, the first exit sees 2 and
    // leaves the behaviour active, the second sees 1 and ends it.
    if (open_-- < 2) SetActive(false);
  }

 protected:
  virtual void Evaluate(Animator& animator, const StateInfo& state) {
    // Keeps the fraction of the current loop: 2.25 gives 0.25, and a whole number such as 1 gives
    // 0.
    const float loop = state.normalizedTime - std::floor(state.normalizedTime);
    // A length of 2, a state speed of 1.5, a loop of 0.25 and an animator speed of 1 give 0.75.
    const float time = state.length * state.speed * loop * animator.speed;
    // Without windows this starts as true and the loop below cannot change it; with them it starts
    // as false and one match turns it on.
    bool active = !useActivationInfos;
    for (const auto& window : activationInfos)
      active |= useActivationInfos && window.startTime <= time && time <= window.endTime;
    SetActive(active);
  }
  // Evaluate calls this on every update, so a repeated value has to return early; otherwise one
  // behaviour would be counted again and again.
  void SetActive(bool active) {
    if (active == active_) return;
    active_ = active;
    // A name seen for the first time starts at 0, so its first activation makes 1.
    motionCounts[std::string(Count())] += active ? 1 : -1;
  }

 private:
  // True exactly while this behaviour's 1 is contained in motionCounts.
  bool active_ = false;
  int open_ = 0;
};

// Expanded twice with different meanings of X: once to declare the classes, once to register them.
// A name added here gets both.
#define FOR_EACH_COUNTING_STATE(X) \
  X(BrakingState)                  \
  X(DamageImmuneState)             \
  X(DisableCharacterController)    \
  X(DisableRotationState)          \
  X(DisableSimpleIKState)          \
  X(DownIdle)                      \
  X(DownState)                     \
  X(EventTargetViewState)          \
  X(GravityFreeState)              \
  X(GroggyState)                   \
  X(HitMotionState)                \
  X(IdleState)                     \
  X(IkEnableState)                 \
  X(KnockBackState)                \
  X(LockFootDisableState)          \
  X(LookAtEnableState)             \
  X(PreventIdleState)              \
  X(ReloadState)                   \
  X(ShielGuardMotionState)         \
  X(ShieldCounter)                 \
  X(SpeedEffectDisableState)       \
  X(StandUpState)                  \
  X(TargetDisableState)            \
  X(UnmovableState)                \
  X(WeaponAimingDisableState)      \
  X(WeaponSheathState)             \
  X(WeaponSubAnchorState)          \
  X(ResetColliderHit)              \
  X(DisableFireEffects)

// The class name is also its key in motionCounts, so renaming a class renames its count.
#define X(name)                                               \
  class name : public ActivationMotionState {                 \
   public:                                                    \
    std::string_view Count() const override { return #name; } \
  };
FOR_EACH_COUNTING_STATE(X)
#undef X

// Its points fire what the combat module finds under their names.
#define ACTION_STATE(name, use, list)                                                              \
  class name : public ActivationMotionState {                                                      \
   public:                                                                                         \
    bool use = false;                                                                              \
    std::vector<ActionActivationInfo> list;                                                        \
    static std::span<const Member> Fields() {                                                      \
      static constexpr Member fields[] = {MEMBER(name, use), MEMBER(name, list)};                  \
      return fields;                                                                               \
    }                                                                                              \
    std::string_view Count() const override { return #name; }                                      \
    void OnStateEnter(Animator& animator, const StateInfo& state, int layer) override {            \
      ActivationMotionState::OnStateEnter(animator, state, layer);                                 \
      before_ = -1;                                                                                \
    }                                                                                              \
    void OnStateUpdate(Animator& animator, const StateInfo& state, int layer) override {           \
      ActivationMotionState::OnStateUpdate(animator, state, layer);                                \
      const float time = state.length * (state.normalizedTime - std::floor(state.normalizedTime)); \
      for (const auto& point : list) {                                                             \
        if (use && before_ < point.activationTime && point.activationTime <= time)                 \
          firedActions.push_back(point.triggerName);                                               \
      }                                                                                            \
      before_ = time;                                                                              \
    }                                                                                              \
                                                                                                   \
   private:                                                                                        \
    float before_ = -1;                                                                            \
  };
ACTION_STATE(AttackState, useAttackActivationInfos, attackActivationInfos)
ACTION_STATE(SkillState, useSkillActivationInfos, skillActivationInfos)

class BehaviourDisableState : public ActivationMotionState {
 public:
  bool isSkillDisable = true, isAttackDisable = true;
  // Hides the base's Fields, so the activation fields are not repeated here; they belong to the
  // base that the registration names.
  static std::span<const Member> Fields() {
    static constexpr Member fields[] = {MEMBER(BehaviourDisableState, isSkillDisable),
                                        MEMBER(BehaviourDisableState, isAttackDisable)};
    return fields;
  }
  std::string_view Count() const override { return "BehaviourDisableState"; }
};

class AttackDirectingState : public ActivationMotionState {
 public:
  float attackDirectingAngleSpeed = 0;
  static std::span<const Member> Fields() {
    static constexpr Member fields[] = {MEMBER(AttackDirectingState, attackDirectingAngleSpeed)};
    return fields;
  }
  std::string_view Count() const override { return "AttackDirectingState"; }
};

// Derives from MotionState directly, so it has no windows and adds nothing to motionCounts.
class RootMotionDisableState : public MotionState {
 public:
  bool isRootRotationDisable = true, isRootMotionYDisable = true, isRootMotionXZDisable = true;
  static std::span<const Member> Fields() {
    static constexpr Member fields[] = {MEMBER(RootMotionDisableState, isRootRotationDisable),
                                        MEMBER(RootMotionDisableState, isRootMotionYDisable),
                                        MEMBER(RootMotionDisableState, isRootMotionXZDisable)};
    return fields;
  }
};

// Empty classes like this one give the registration a type of that name and do nothing when their
// state plays.
class PeaceIdle : public MotionState {};
class CombatReady : public MotionState {};
class TakeOffState : public MotionState {};
class SkillEndGroggyState : public MotionState {};
class RangeAttackSequence : public MotionState {
 public:
  void OnStateEnter(Animator& animator, const StateInfo&, int) override {
    const int index = animator.GetInteger(NameHash("RangeAttackIndex"));
    // Steps from 1 to the count and starts again: with a count of 3, an index of 0 becomes 1, then
    // 2, 3 and 1. With a count of 0 it stays at 1.
    animator.SetInteger(NameHash("RangeAttackIndex"),
                        index < animator.GetInteger(NameHash("RangeAttackCount")) ? index + 1 : 1);
  }
};
class CastingLoop : public MotionState {};

// Bases are registered before the classes that name them as their second argument.
inline void RegisterMotionStates() {
  RegisterBehaviour<MotionState>();
  RegisterBehaviour<ActivationMotionState, MotionState>();
#define X(name) RegisterBehaviour<name, ActivationMotionState>();
  FOR_EACH_COUNTING_STATE(X)
#undef X
  RegisterBehaviour<AttackState, ActivationMotionState>();
  RegisterBehaviour<SkillState, ActivationMotionState>();
  RegisterBehaviour<BehaviourDisableState, ActivationMotionState>();
  RegisterBehaviour<AttackDirectingState, ActivationMotionState>();
  RegisterBehaviour<RootMotionDisableState, MotionState>();
  RegisterBehaviour<PeaceIdle, MotionState>();
  RegisterBehaviour<CombatReady, MotionState>();
  RegisterBehaviour<TakeOffState, MotionState>();
  RegisterBehaviour<SkillEndGroggyState, MotionState>();
  RegisterBehaviour<RangeAttackSequence, MotionState>();
  RegisterBehaviour<CastingLoop, MotionState>();
}
