#pragma once
#include "engine/animation/AnimationClip.h"

#include <array>
#include <string>

// The parameters of characters' animators that the rules know by name, each as its hash: `AnimatorHash::Victory`.
// clang-format off
#define FOR_EACH_ANIMATOR_NAME(X) \
  X(NoCutScene) X(SkipCutScene) X(MoveSpeedMultiplier) X(IsActive) X(PeaceIdle) X(PeaceIdleEvent1) \
  X(PeaceIdleEvent2) X(PeaceIdleIndex) X(IsPackingMode) X(Select) X(Victory) X(Stun) X(BattleIdle) \
  X(BattleIdleEvent1) X(BattleIdleEvent2) X(Die) X(IsDeathState) X(Moribund) X(IsMoribundState) \
  X(IsStunState) X(HasAttackHitSucceeded) X(DownIdleEnd) X(IsDownState) X(IsGroggyLoopState) X(Revive) \
  X(ReviveEnd) X(KnockBack) X(FlyBack) X(UpBack) X(DownBack) X(KnockDown) X(IsKnockBackState) \
  X(KnockBackSpeed) X(Hit) X(IsMoving) X(ForwardSpeed) X(RightwardSpeed) X(LeftFootStep) X(RightFootStep) \
  X(LeftHandStep) X(RightHandStep) X(Jump) X(Dodge) X(TargetAngle) X(IsOnGround) X(UpVelocity) X(Run) \
  X(SkillEnd) X(IsNeedHitCeremony) X(HitCeremonyAniID) X(IsDashSkip) X(CastingLoopTime) X(HitOnAction) \
  X(RangeAttackCount) X(RangeAttackIndex) X(ShieldGuardHitOn) X(ShieldCounter) X(Idle) \
  X(IsPreventIdleState)
// clang-format on

namespace AnimatorHash {
#define DECLARE(Name) inline constexpr std::int32_t Name = NameHash(#Name);
FOR_EACH_ANIMATOR_NAME(DECLARE)
#undef DECLARE

// Sent to other players again and again, and never.
inline constexpr std::array PeriodicSyncParams = {ForwardSpeed, RightwardSpeed,   IsDeathState, IsMoribundState,
                                                  IsStunState,  IsKnockBackState, IsDownState,  IsGroggyLoopState};
inline constexpr std::array NoSyncParams = {LeftFootStep, RightFootStep, LeftHandStep, RightHandStep};
}  // namespace AnimatorHash

// A trigger by its name and hash. No name has hash 0, and only that means none.
struct TriggerData {
  TriggerData() = default;
  explicit TriggerData(std::string triggerName)
      : name(std::move(triggerName)), hash(name.empty() ? 0 : NameHash(name)) {}

  std::string name;
  std::int32_t hash = 0;
};
