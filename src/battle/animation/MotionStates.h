#pragma once
#include "battle/character/CharacterBase.h"
#include "battle/character/MotionCount.h"
#include "engine/animation/StateBehaviour.h"

#include <limits>
#include <string>
#include <vector>

// What the states of a character's animator tell the character: that it is in an attack, can't be targeted, may be hit.
// A controller names them beside its states (`"do": ["DownState"]`). Most only raise a count while they are active:
// those are rows of the table in MotionStates.cpp.

// A time within one loop of a state, in seconds of its clip.
struct StateActivationInfo {
  float startTime = 0, endTime = 1;
  std::string conditionFloatParamName;  // it only counts while this parameter lies between the two bounds
  float conditionFloatParamMin = 0, conditionFloatParamMax = 1;
  static const Type type;
};

// When an attack or a skill is let off, in seconds since the loop began.
struct ActionActivationInfo {
  std::string triggerName;
  float activationTime = 0;
  static const Type type;
};

// Knows the character whose animator plays it.
class MotionState : public StateBehaviour, public CharacterHanlder {
 public:
  void OnConnectHandler(CharacterBase& owner) override;
  void OnDisconnectHandler() override { owner_ = nullptr; }
  // At the beginning of each of the character's lives, after all its counts have been set to 0.
  virtual void Initialize() {}

 protected:
  // Seconds since the present loop began.
  static float PlaybackTime(const StateInfo& state);

  Ref<Character> owner_;
};

// Is active while the state plays, or in some windows of its time.
class ActivationMotionState : public MotionState {
 public:
  bool useActivationInfos = false;
  std::vector<StateActivationInfo> activationInfos;
  static std::span<const Member> Fields();

  void Initialize() override { isActive_ = false, openStates_ = 0; }
  void OnStateEnter(Animator& animator, const StateInfo& state, int layer) override;
  void OnStateUpdate(Animator& animator, const StateInfo& state, int layer) override;
  void OnStateExit(Animator& animator, const StateInfo& state, int layer) override;

  bool IsActive() const { return isActive_; }

 protected:
  virtual void UpdateActivation(const StateInfo& state);
  virtual bool HeedsConditions() const { return true; }  // of its windows
  void UpdateActivationInfos(float playbackTime);
  virtual void OnActiveChanged(bool /*isActive*/) {}  // only with an owner
  void Count(MotionCount count, bool isActive) const;

 private:
  void SetActive(bool isActive);

  bool isActive_ = false;
  int openStates_ = 0;  // entered and not yet left: a state that leads to itself is entered again first
};

// For a machine with states inside: hears once that its animator has come in and once that it has left, whichever way.
class StateMachineBehaviorBase : public MotionState {
 public:
  void OnStateEnter(Animator& animator, const StateInfo& state, int layer) override;
  void OnStateExit(Animator& animator, const StateInfo& state, int layer) override;
  void OnMachineEnter(Animator& animator, std::int32_t path) override;
  void OnMachineExit(Animator& animator, std::int32_t path) override;

 protected:
  // The path is that of the last transition which led to the machine itself, and not into one of its states.
  virtual void OnStateMachineEnterQH(Animator& /*animator*/, int /*stateMachinePathHash*/) {}
  virtual void OnStateMachineExitQH(Animator& /*animator*/, int /*stateMachinePathHash*/) {}

 private:
  void Enter(Animator& animator);
  void Leave(Animator& animator);

  bool isEntered_ = false;
  int openStates_ = 0;
  std::int32_t path_ = std::numeric_limits<std::int32_t>::min();
};

void RegisterMotionStates();  // all of them
void RegisterCombatStates();
void RegisterIdleStates();
