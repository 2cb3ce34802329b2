/*
 * Behaviours that an animator runs while its states play. IdleVariations waits for a drawn time
 * and then fires one of two triggers, with the times, weights and names that its subclasses hand
 * over through Its. WindowState finds out at each entry and update whether its time is on and
 * passes the answer to Switch, which its subclasses turn into movement flags or into looking
 * ahead. The others act at a single moment or keep an animator parameter up to date.
 */
#include "base/Random.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/animation/HeadLook.h"
#include "battle/animation/MotionStates.h"
#include "battle/animation/SimpleLookAt.h"
#include "battle/character/Character.h"
#include "battle/movement/CharacterMovement.h"
#include "engine/Time.h"

#include <algorithm>

// ---- Idle characters now and then play a variation

class IdleVariations : public MotionState {
 public:
  void OnStateEnter(Animator&, const StateInfo&, int) override { remaining_ = NextTime(); }
  void OnStateUpdate(Animator&, const StateInfo&, int) override {
    // The time runs down even without an owner. Once it has run out, the first update after an
    // owner is connected plays a variation at once.
    remaining_ -= Time().delta;
    if (!owner_ || remaining_ > 0) return;
    remaining_ = NextTime();
    const Choice its = Its();
    // The weights needn't add up to 100: with 30 and 10 the draw lies between 0 and 40, and below
    // 30 it means the first trigger, otherwise the second. A first weight of 0 leaves the second
    // alone.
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
  // Holds until the first entry, since the pure Its can't be asked while the base is being
  // constructed.
  float remaining_ = 1;
};

class PeaceIdle : public IdleVariations {
 public:
  float peaceIdleEventCycleMinTime = 3, peaceIdleEventCycleMaxTime = 10;
  float peaceIdleEvent1ChoiceWeight = 50, peaceIdleEvent2ChoiceWeight = 50;
  static std::span<const Member> Fields() {
    static constexpr Member fields[] = MEMBERS(PeaceIdle, peaceIdleEventCycleMinTime, peaceIdleEventCycleMaxTime,
                                               peaceIdleEvent1ChoiceWeight, peaceIdleEvent2ChoiceWeight);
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
    static constexpr Member fields[] = MEMBERS(CombatReady, battleIdleEventCycleMinTime, battleIdleEventCycleMaxTime,
                                               battleIdleEvent1ChoiceWeight, battleIdleEvent2ChoiceWeight);
    return fields;
  }

 private:
  Choice Its() const override {
    return {"BattleIdleEvent1",          "BattleIdleEvent2",           battleIdleEventCycleMinTime,
            battleIdleEventCycleMaxTime, battleIdleEvent1ChoiceWeight, battleIdleEvent2ChoiceWeight};
  }
};

class MonsterIdleState : public StateBehaviour {
 public:
  int TotalIdleMotions = 5;  // one of them is drawn at each entry
  static std::span<const Member> Fields() {
    static constexpr Member fields[] = MEMBERS(MonsterIdleState, TotalIdleMotions);
    return fields;
  }
  void OnStateEnter(Animator& animator, const StateInfo&, int) override {
    const int motion = SharedRandom().Between(0, TotalIdleMotions);
    animator.SetFloat(NameHash("MonsterIdleMotionIndex"), static_cast<float>(motion));
  }
};

// Tells how many motions there are to boast of a hit.
class CeremonyState : public MotionState {
 public:
  int ceremonyMotionCount = 5;
  static std::span<const Member> Fields() {
    static constexpr Member fields[] = MEMBERS(CeremonyState, ceremonyMotionCount);
    return fields;
  }
  // Runs at the start of a life and not at an entry, so the count is known before the state plays
  // in that life. A Character must be connected by then, as owner_ is used unchecked.
  void Initialize() override { owner_->Battle->CeremonyMotionCount = ceremonyMotionCount; }
};

// ---- How a state moves and looks

// Some of a state's time, or all of it.
class WindowState : public MotionState {
 public:
  bool useActivationInfos = false;
  std::vector<StateActivationInfo> activationInfos;
  static std::span<const Member> Fields() {
    static constexpr Member fields[] = MEMBERS(WindowState, useActivationInfos, activationInfos);
    return fields;
  }
  // Switch hears the present answer at each update and not just its changes, so an override must
  // bear the same value many times in a row.
  void OnStateEnter(Animator& animator, const StateInfo& state, int) override { Switch(animator, IsInWindow(state)); }
  void OnStateUpdate(Animator& animator, const StateInfo& state, int) override { Switch(animator, IsInWindow(state)); }
  void OnStateExit(Animator& animator, const StateInfo&, int) override { Switch(animator, false); }

 protected:
  virtual void Switch(Animator& /*animator*/, bool /*isOn*/) {}

 private:
  // Both ends belong to the window. A state of 2 seconds at normalizedTime 1.25 is 0.5 seconds
  // into its second loop, so a window from 0.4 to 0.6 is open. With useActivationInfos and an
  // empty list it is never on. Unlike ActivationMotionState, this heeds neither a window's
  // parameter condition nor the speeds.
  bool IsInWindow(const StateInfo& state) const {
    const float time = PlaybackTime(state);
    return !useActivationInfos || std::ranges::any_of(activationInfos, [time](const StateActivationInfo& window) {
      return time >= window.startTime && time <= window.endTime;
    });
  }
};

// The character doesn't follow the way of the clip.
class RootMotionDisableState : public WindowState {
 public:
  bool isRootRotationDisable = true, isRootMotionYDisable = true, isRootMotionXZDisable = true;
  static std::span<const Member> Fields() {
    static constexpr Member fields[] =
        MEMBERS(RootMotionDisableState, isRootRotationDisable, isRootMotionYDisable, isRootMotionXZDisable);
    return fields;
  }

 private:
  void Switch(Animator&, bool isOn) override {
    if (!owner_) return;
    CharacterMovement& movement = *owner_->Movement;
    // These are plain flags and not counts, so the last write holds. When one such state is left
    // while another still plays, the exit clears them and the other's next update sets its own
    // again.
    movement.IsRootRotationDisableState = isOn && isRootRotationDisable;
    movement.IsRootMotionYDisableState = isOn && isRootMotionYDisable;
    movement.IsRootMotionXZDisableState = isOn && isRootMotionXZDisable;
  }
};

// The model looks straight ahead. Where it is a character's, that decides when it looks around again.
class NCLookAtDisableState : public WindowState {
  void Switch(Animator& animator, bool isOn) override {
    // Acts on changes alone. isOn_ starts as false, so a state whose window never opens doesn't
    // switch the looking on when it is left.
    if (std::exchange(isOn_, isOn) == isOn) return;
    if (!isOn && owner_) return owner_->Animation->UpdateLookAtEnableState(true);
    const SceneObject& model = *animator.Host();
    // Reached when the state turns on, and also when it ends on a model without an owner.
    if (const Ref<HeadLook> look = model.Get<HeadLook>()) isOn ? look->DisableHeadLook() : look->EnableHeadLook(false);
    if (const auto look = model.Get<HeadLookMonster>()) isOn ? look->DisableHeadLook() : look->EnableHeadLook();
    for (const Ref<SimpleLookAt>& look : model.GetAllBelow<SimpleLookAt>()) look->SetEnableLookAtTarget(!isOn);
  }
  bool isOn_ = false;
};

// Writes the parameter by which the controller sets a state's speed.
class SpeedMultiplierController : public MotionState {
 public:
  std::string speedMultiplierParameterName;
  float defaultStateSpeedMultiplier = 1, attackMotionStateSpeedMultiplier = 1;
  static std::span<const Member> Fields() {
    static constexpr Member fields[] = MEMBERS(SpeedMultiplierController, speedMultiplierParameterName,
                                               defaultStateSpeedMultiplier, attackMotionStateSpeedMultiplier);
    return fields;
  }
  void OnStateEnter(Animator& animator, const StateInfo& state, int layer) override {
    // Starts from the speed that the state reports, so the entry writes the parameter just when it
    // differs: with 1 reported and 1 wanted nothing is written, with 1.5 wanted it is written
    // once.
    present_ = state.speedMultiplier;
    OnStateUpdate(animator, state, layer);
  }
  void OnStateUpdate(Animator& animator, const StateInfo&, int) override {
    // Asked again at each update, so an attack that begins or ends while the state plays changes
    // the speed. Without an owner the default holds.
    const bool isAttack = owner_ && owner_->Is(MotionCount::Attack);
    const float wanted = isAttack ? attackMotionStateSpeedMultiplier : defaultStateSpeedMultiplier;
    if (std::exchange(present_, wanted) == wanted || speedMultiplierParameterName.empty()) return;
    animator.SetFloat(NameHash(speedMultiplierParameterName), wanted);
  }

 private:
  float present_ = 1;
};

// Acts at the entry alone, so further loops of the same stay don't take off again.
class TakeOffState : public MotionState {
  void OnStateEnter(Animator&, const StateInfo&, int) override {
    if (owner_) owner_->Movement->TakeOff(0, 0);
  }
};

// The second type is the nearest registered base: IdleVariations isn't registered, so its
// subclasses name MotionState. RegisterMotionStates calls this after it has registered MotionState
// itself.
void RegisterIdleStates() {
  RegisterBehaviour<PeaceIdle, MotionState>();
  RegisterBehaviour<CombatReady, MotionState>();
  RegisterBehaviour<MonsterIdleState>();
  RegisterBehaviour<CeremonyState, MotionState>();
  RegisterBehaviour<WindowState, MotionState>();
  RegisterBehaviour<RootMotionDisableState, WindowState>();
  RegisterBehaviour<NCLookAtDisableState, WindowState>();
  RegisterBehaviour<SpeedMultiplierController, MotionState>();
  RegisterBehaviour<TakeOffState, MotionState>();
}
