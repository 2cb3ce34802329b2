/*
 * Runs one state at a time for a character: Update lets the present state work and, by its answer,
 * keeps it, goes to the state it names, or falls back to Idle. Requests from outside pass through
 * CanTransition, while the states' own endings use ForcedTransition and so ask nobody. The states
 * hold little themselves and hand the work to the player's controller, the AI, the battle or the
 * movement. Init must have given the owner before the first Update or change.
 */
#include "battle/character/StateManager.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/ai/AIController.h"
#include "battle/character/Character.h"
#include "battle/control/PlayerController.h"
#include "battle/movement/CharacterMovement.h"

namespace Tolvane::FSM {

namespace {

ProcessType CompletedWhen(bool condition) { return condition ? ProcessType::Completed : ProcessType::None; }

// After a change the character goes on turning to its target for a moment.
void HoldRotation(Character& owner) { owner.Movement->SetForceRotatingToTargetRemainTime(0.5f); }

struct IdleState : State {
  void Enter(Character& owner, StateType) override { owner.Movement->StopMoving(); }
};

struct MoveState : State {
  void Enter(Character& owner, StateType) override { owner.Movement->ResetColliderHit(); }
};

struct InputMoveState : State {
  void Enter(Character& owner, StateType) override { controller_ = owner.Host()->Get<PlayerController>(); }
  ProcessType Update(Character&, float) override {
    // The controller does the moving inside this call and answers true when there is no more input
    // to follow; without a controller the state ends at once.
    return CompletedWhen(!controller_ || controller_->UpdateInputMoveState());
  }

 private:
  Ref<PlayerController> controller_;
};

// It refuses every request, and is over at once.
struct DeadState : State {
  bool CanTransition(StateType) const override { return false; }
  ProcessType Update(Character&, float) override { return ProcessType::Completed; }
};

// A companion behind its leader. Too close to him it steps aside, which nobody else may ask of it.
struct FollowState : MoveState {
  bool CanTransition(StateType next) const override { return next != StateType::Dodge; }
  ProcessType Update(Character& owner, float) override {
    if (!owner.AiController) return ProcessType::Completed;
    if (!owner.AiController->UpdateFollowState()) return ProcessType::None;
    if (!owner.AiController->CheckDogeBoss()) return ProcessType::Completed;
    // The change that follows is forced, so the refusal of Dodge in CanTransition doesn't stop it.
    NextStateType = StateType::Dodge;
    return ProcessType::Transition;
  }
  void Exit(Character& owner, StateType) override {
    // A running skill may go on after following ends; anything else is stopped.
    if (!owner.Is(MotionCount::Skill)) owner.Battle->StopAllActions();
    HoldRotation(owner);
  }
};

struct DodgeState : State {
  // Follow can't cut the step aside short; it has to wait until UpdateDodgeBoss reports the end.
  bool CanTransition(StateType next) const override { return next != StateType::Follow; }
  ProcessType Update(Character& owner, float) override {
    return CompletedWhen(!owner.AiController || owner.AiController->UpdateDodgeBoss());
  }
  void Exit(Character& owner, StateType) override { HoldRotation(owner); }
};

struct TraceState : State {
  ProcessType Update(Character& owner, float delta) override {
    const Ref<AI::AIController> ai = owner.AiController;
    // Without a target there is still something to chase while the AI is forced to move to its
    // leader.
    if (!ai || (!ai->TargetCharacter() && !ai->IsForceMoveToLeader)) return ProcessType::Completed;
    ai->UpdateTargetInfo(nullptr, true);
    ai->enemyChaseElapsedTime += delta;
    return CompletedWhen(ai->UpdateTraceState());
  }
  void Exit(Character& owner, StateType) override {
    if (owner.AiController) owner.AiController->OnTraceEnd();
  }
};

// Shoots while it moves, until another state is asked for.
struct MovingAttackState : InputMoveState {
  void Enter(Character& owner, StateType previous) override {
    InputMoveState::Enter(owner, previous);
    owner.Battle->RunAttack("RangeAttack", true);
  }
  ProcessType Update(Character& owner, float delta) override {
    // The end of input only stops the feet. The answer stays None, so the shooting goes on until
    // another state is asked for, and Exit then stops the attack.
    if (InputMoveState::Update(owner, delta) == ProcessType::Completed) owner.Movement->StopMoving();
    return ProcessType::None;
  }
  void Exit(Character& owner, StateType) override { owner.Battle->StopAttack("RangeAttack"); }
};

}  // namespace

StateManager::StateManager()
    : states_{std::make_unique<IdleState>(),  std::make_unique<MoveState>(),   std::make_unique<InputMoveState>(),
              std::make_unique<DeadState>(),  std::make_unique<FollowState>(), std::make_unique<DodgeState>(),
              std::make_unique<TraceState>(), std::make_unique<State>(),       std::make_unique<MovingAttackState>()} {
  // The list must stand in the order of StateType, as its places give the types: place 0 becomes
  // Idle, place 8 MovingAttack. Attack is a plain State, which does nothing and never ends by
  // itself.
  for (std::size_t i = 0; i < states_.size(); ++i) states_[i]->Type = static_cast<StateType>(i + 1);
  current_ = states_[0].get();
}

State* StateManager::Find(StateType type) const {
  // None gives 0 - 1, which wraps to the largest size and fails the test below, as does Max with
  // 9; both find no state.
  const auto place = static_cast<std::size_t>(type) - 1;
  return place < states_.size() ? states_[place].get() : nullptr;
}

void StateManager::ForcedTransition(StateType type) {
  State* next = Find(type);
  if (!next) return;
  const StateType previous = current_->Type;
  // Exit still runs with the old state as the present one and Enter with the new one. A change
  // into the same state runs both as well.
  current_->Exit(*owner_, type);
  current_ = next;
  current_->Enter(*owner_, previous);
}

void StateManager::Update(float delta) {
  switch (current_->Update(*owner_, delta)) {
    case ProcessType::Transition:
      ForcedTransition(current_->NextStateType);
      break;
    case ProcessType::Completed:
      ForcedTransition(StateType::Idle);
      break;
    default:
      break;
  }
}

}  // namespace Tolvane::FSM
