/*
 * Animator states for attacks, skills, groggy phases, shots in turn and casts. Their enter, update
 * and exit calls turn playback time into calls on the owner's battle module, or into animator
 * parameters that move the state machine on. ActionState does the timing for AttackState and
 * SkillState, which supply the list of times and what to fire. RegisterCombatStates makes the
 * concrete states known.
 */
#include "battle/actions/CharacterBattle.h"
#include "battle/animation/AnimatorHash.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/animation/MotionStates.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/character/Character.h"
#include "battle/hits/AttackCollider.h"
#include "battle/hits/FirePoint.h"
#include "battle/movement/CharacterMovement.h"
#include "engine/Time.h"

#include <algorithm>

// ---- Attacks and skills: they fire at set times

// Each time comes once in a loop; one at which the state was entered comes with its first update.
class ActionState : public ActivationMotionState {
 public:
  void OnStateEnter(Animator& animator, const StateInfo& state, int layer) override {
    ActivationMotionState::OnStateEnter(animator, state, layer);
    // Remembers where playback began, so times before that point don't fire when a state is
    // entered partway through.
    lastTime_ = PlaybackTime(state);
    isEntered_ = true;
  }
  void OnStateUpdate(Animator& animator, const StateInfo& state, int layer) override {
    ActivationMotionState::OnStateUpdate(animator, state, layer);
    // Returning here leaves isEntered_ set, so the first update that has an owner still counts as
    // the first.
    if (!owner_) return;
    const bool isFirst = std::exchange(isEntered_, false);
    // The declarations run in order: last receives the former time, and now then reads the one
    // just stored.
    const float last = std::exchange(lastTime_, PlaybackTime(state)), now = lastTime_;
    for (const ActionActivationInfo& action : std::vector(Actions())) {
      const float at = action.activationTime;
      // A time equal to last already fired in the update before, so it counts only on the first
      // update. Entered at 0, an action at 0 fires once.
      const bool isNew = at > last || (isFirst && at == last);
      // When time has jumped back, what remained of the old loop and what has passed of the new
      // one are both due. From 0.9 to 0.1, actions at 0.95 and 0.05 fire, and one at 0.5 doesn't.
      const bool isDue = now >= last ? isNew && at <= now : isNew || at <= now;  // a loop has begun anew
      // The owner is checked before each action, since firing an earlier one may have taken it
      // away.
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
  bool isEntered_ = false;
};

class AttackState : public ActionState {
 public:
  bool useAttackActivationInfos = false;
  std::vector<ActionActivationInfo> attackActivationInfos;
  static std::span<const Member> Fields() {
    static constexpr Member fields[] = MEMBERS(AttackState, useAttackActivationInfos, attackActivationInfos);
    return fields;
  }

 private:
  // Counts up on becoming active and down on ceasing to be, so the two calls have to stay paired
  // or the character would remain in its attack.
  void OnActiveChanged(bool isActive) override { Count(MotionCount::Attack, isActive); }
  std::vector<ActionActivationInfo> Actions() const override {
    // Without the switch the list is ignored even if it is filled, and the state only counts as an
    // attack.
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
    static constexpr Member fields[] =
        MEMBERS(SkillState, useSkillActivationInfos, skillActivationInfos, activateRandomDodge);
    return fields;
  }

 private:
  void OnActiveChanged(bool isActive) override {
    Count(MotionCount::Skill, isActive);
    // Only on becoming active, so each active window sets off one dodge and its end none.
    if (isActive && activateRandomDodge) owner_->Movement->ActivateRandomDodge();
  }
  std::vector<ActionActivationInfo> Actions() const override {
    return useSkillActivationInfos ? skillActivationInfos : std::vector<ActionActivationInfo>();
  }
  void Fire(const std::string& triggerName) override { owner_->Battle->ActivateSkill(triggerName, 0); }
};

// ---- Being groggy

// The skill that ends here has cost so much strength that its user staggers.
class SkillEndGroggyState : public MotionState {
  // Acts on leaving the state, so the skill's motion isn't cut short by the stagger.
  void OnStateExit(Animator&, const StateInfo&, int) override {
    if (owner_) owner_->Battle->ActivateSkillEndGroggy();
  }
};

struct GroggyRiskStateActivationInfo : StateActivationInfo {
  float groggyDamageIncreaseRatio = 0.5f;
  static const Type type;
};
static constexpr Member riskMembers[] =
    MEMBERS(GroggyRiskStateActivationInfo, startTime, endTime, groggyDamageIncreaseRatio);
constinit const Type GroggyRiskStateActivationInfo::type = StructType<GroggyRiskStateActivationInfo>(riskMembers);

// A motion that leaves its owner open: his groggy gauge loses more, and in some windows of time something else.
class GroggyRiskState : public MotionState {
 public:
  float groggyDamageIncreaseRatio = 1;
  bool useActivationInfos = false;
  std::vector<GroggyRiskStateActivationInfo> activationInfos;
  static std::span<const Member> Fields() {
    static constexpr Member fields[] =
        MEMBERS(GroggyRiskState, groggyDamageIncreaseRatio, useActivationInfos, activationInfos);
    return fields;
  }
  // Set on entering as well as on updates, so that the ratio already holds before the first
  // update. It overwrites the battle module's value and doesn't add to it; leaving puts it back to
  // 0.
  void OnStateEnter(Animator&, const StateInfo& state, int) override { SetRatio(RatioAt(PlaybackTime(state))); }
  void OnStateUpdate(Animator&, const StateInfo& state, int) override { SetRatio(RatioAt(PlaybackTime(state))); }
  void OnStateExit(Animator&, const StateInfo&, int) override { SetRatio(0); }

 private:
  float RatioAt(float time) const {
    if (!useActivationInfos) return groggyDamageIncreaseRatio;
    // Both ends belong to a window, and the first match wins: with windows from 1 to 2 and from 2
    // to 3, time 2 takes the first. Between windows the state's own ratio applies.
    const auto window = std::ranges::find_if(
        activationInfos, [time](const auto& one) { return time >= one.startTime && time <= one.endTime; });
    return window == activationInfos.end() ? groggyDamageIncreaseRatio : window->groggyDamageIncreaseRatio;
  }
  void SetRatio(float ratio) const {
    if (owner_) owner_->Battle->TakeGroggyDamageIncreaseRatioByMotion = ratio;
  }
};

// ---- Shots in turn

class RangeAttackSequence : public MotionState {
  void OnStateEnter(Animator&, const StateInfo&, int) override {
    using namespace AnimatorHash;
    if (!owner_) return;
    CharacterAnimation& animation = *owner_->Animation;
    const std::int32_t present = animation.GetAnimatorInteger(RangeAttackIndex);
    // The index runs from 1 to the count and around: with a count of 3 it goes 1, 2, 3, 1. From 0
    // it becomes 1, also when the count is 0.
    const bool isLast = present >= animation.GetAnimatorInteger(RangeAttackCount);
    animation.SetAnimatorInteger(RangeAttackIndex, isLast ? 1 : present + 1, false);
  }
};

// ---- Casts

// A cast that goes on until it hits, or until its time is up. The state's own animator hears of it.
class HitSuccessJudgment : public MotionState {
 public:
  float delayTime = 0;  // 0 waits for a hit alone
  std::string castingEndTriggerName;
  static std::span<const Member> Fields() {
    static constexpr Member fields[] = MEMBERS(HitSuccessJudgment, delayTime, castingEndTriggerName);
    return fields;
  }
  // A state may be entered again, so the countdown and the end mark start afresh each time.
  void OnStateEnter(Animator&, const StateInfo&, int) override { remaining_ = delayTime, isOver_ = false; }
  void OnStateUpdate(Animator& animator, const StateInfo&, int) override {
    // After the end nothing more is judged, so the trigger is set once for each time the state is
    // entered.
    if (!owner_ || isOver_) return;
    isOver_ = owner_->Battle->HasAttackHitSucceeded();
    // The time counts only while no hit has come. With a delayTime of 1 and frames of 0.4 it goes
    // to 0.6, 0.2 and -0.2, and ends on the third update. A delayTime of 0 never gets in here.
    if (!isOver_ && remaining_ > 0) isOver_ = (remaining_ -= Time().delta) <= 0;
    if (isOver_) animator.SetTrigger(NameHash(castingEndTriggerName));
  }

 private:
  float remaining_ = 0;
  bool isOver_ = false;
};

// Counts down how long the skill wants to be cast.
class CastingLoop : public MotionState {
  void OnStateUpdate(Animator&, const StateInfo&, int) override {
    // A missing owner or parameter reads as 0, which ends the update below without a trigger.
    const float remaining = owner_ ? owner_->Animation->GetAnimatorFloat(AnimatorHash::CastingLoopTime) : 0;
    if (remaining <= 0) return;
    // Compares before subtracting, so the trigger comes in the frame that uses up the rest: 0.03
    // left with a frame of 0.05 triggers and leaves -0.02, and the next update stops at once. The
    // trigger is sent to the others, the countdown isn't. Without authority both writes are
    // ignored, so the time stands still there.
    if (remaining <= Time().delta) owner_->Animation->SetAnimatorTrigger(AnimatorHash::BattleIdle, true);
    owner_->Animation->SetAnimatorFloat(AnimatorHash::CastingLoopTime, remaining - Time().delta, false);
  }
};

// Muzzles stop smoking.
class DisableFireEffects : public MotionState {
  void OnStateEnter(Animator&, const StateInfo&, int) override {
    if (!owner_) return;
    for (const auto& weapon : owner_->Battle->UsingWeaponInfos) {
      // Weapon slots, colliders and fire points may each be empty, so every step down to the
      // points is checked.
      const Ref<AttackCollider> collider = weapon ? weapon->WeaponAttackCollider : nullptr;
      if (!collider) continue;
      for (const auto* points : {&collider->rangeAttackMainFirePoints, &collider->rangeAttackSubFirePoints}) {
        for (const Ref<FirePoint>& point : *points) {
          if (point) point->StopFireEffect();
        }
      }
    }
  }
};

void RegisterCombatStates() {
  // ActionState adds no fields of its own, so its two children name ActivationMotionState as their
  // base here.
  RegisterBehaviour<AttackState, ActivationMotionState>();
  RegisterBehaviour<SkillState, ActivationMotionState>();
  RegisterBehaviour<SkillEndGroggyState, MotionState>();
  RegisterBehaviour<GroggyRiskState, MotionState>();
  RegisterBehaviour<RangeAttackSequence, MotionState>();
  RegisterBehaviour<HitSuccessJudgment, MotionState>();
  RegisterBehaviour<CastingLoop, MotionState>();
  RegisterBehaviour<DisableFireEffects, MotionState>();
}
