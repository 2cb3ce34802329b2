#pragma once
#include "battle/character/CharacterBase.h"
#include "battle/character/MotionCount.h"
#include "engine/animation/StateBehaviour.h"

#include <string>
#include <vector>

// On the states of a character's animator: what it may do while they play. The texts of the controllers name them.
class MotionState : public StateBehaviour, public CharacterHanlder {
 public:
  // When the character's counts begin anew.
  virtual void Initialize(Character& owner);
  void OnConnectHandler(CharacterBase& owner) override;
  void OnDisconnectHandler() override { owner_ = nullptr; }
  void OnStateEnter(Animator& animator, const StateInfo& state, int layer) override;

 protected:
  const Ref<Character>& Owner() const { return owner_; }

 private:
  Ref<Character> owner_;
};

// A part of a state's time, in seconds of the present loop.
struct StateActivationInfo {
  float startTime = 0, endTime = 1;
  std::string conditionFloatParamName;  // counts only while this parameter lies within the bounds
  float conditionFloatParamMin = 0, conditionFloatParamMax = 1;
  static const Type type;
};

// Raises a count of the character as long as the state plays, or during parts of it.
class ActivationMotionState : public MotionState {
 public:
  bool useActivationInfos = false;
  std::vector<StateActivationInfo> activationInfos;

  void Initialize(Character& owner) override;
  void OnStateEnter(Animator& animator, const StateInfo& state, int layer) override;
  void OnStateUpdate(Animator& animator, const StateInfo& state, int layer) override;
  void OnStateExit(Animator& animator, const StateInfo& state, int layer) override;
  static std::span<const Member> Fields();

 protected:
  virtual void Changed(Character& /*owner*/, int /*by*/) {}
  void SetIsActive(bool isActive);

 private:
  void UpdateActivation(const Animator& animator, const StateInfo& state);

  bool isActive_ = false;
  int activeStateCount_ = 0;  // a fade enters the new state before it leaves the old one
};

void RegisterMotionStates();
