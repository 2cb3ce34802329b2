#pragma once
#include "battle/Forward.h"
#include "engine/Object.h"

#include <array>
#include <cstdint>
#include <memory>

// What a character is about, beside what its animator shows: moved by the player, chasing, following. Player control
// and AI ask for a state; a state says when it is over.
namespace Tolvane::FSM {

enum class StateType : std::int32_t {
  None = 0,
  Idle = 1,
  Move = 2,
  InputMove = 3,
  Dead = 4,
  Follow = 5,
  Dodge = 6,
  Trace = 7,
  Attack = 8,
  MovingAttack = 9,
  Max = 10
};

enum class ProcessType : std::int32_t { None = 0, Update = 1, Transition = 2, Completed = 3 };

class State {
 public:
  virtual ~State() = default;

  StateType Type = StateType::None;
  StateType NextStateType = StateType::Idle;  // after `Transition`

  virtual bool CanTransition(StateType /*next*/) const { return true; }
  virtual void Enter(Character& /*owner*/, StateType /*previous*/) {}
  virtual ProcessType Update(Character& /*owner*/, float /*delta*/) { return ProcessType::None; }
  virtual void Exit(Character& /*owner*/, StateType /*next*/) {}
};

class StateManager {
 public:
  StateManager();

  void Init(Character& owner) { owner_ = &owner; }
  const State& Current() const { return *current_; }
  bool CanTransition(StateType type) const { return type != current_->Type && current_->CanTransition(type); }
  void Transition(StateType type) {
    if (CanTransition(type)) ForcedTransition(type);
  }
  // Without asking; also again into the present state. Does nothing for a type without a state.
  void ForcedTransition(StateType type);

  void Update(float delta);
  void LateUpdate(float /*delta*/) {}
  void FixedUpdate(float /*delta*/) {}

 private:
  State* Find(StateType type) const;

  Character* owner_ = nullptr;
  std::array<std::unique_ptr<State>, 9> states_;  // from Idle on
  State* current_ = nullptr;
};

}  // namespace Tolvane::FSM
