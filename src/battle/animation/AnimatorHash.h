#pragma once
#include "engine/animation/AnimationClip.h"

#include <string>

// The parameters of every character's animator that the rules know by name.
namespace AnimatorHash {
inline constexpr std::int32_t Victory = NameHash("Victory");
inline constexpr std::int32_t BattleIdle = NameHash("BattleIdle");
inline constexpr std::int32_t Die = NameHash("Die");
inline constexpr std::int32_t IsDeathState = NameHash("IsDeathState");
inline constexpr std::int32_t Moribund = NameHash("Moribund");
inline constexpr std::int32_t IsMoribundState = NameHash("IsMoribundState");
inline constexpr std::int32_t IsMoving = NameHash("IsMoving");
inline constexpr std::int32_t IsKnockBackState = NameHash("IsKnockBackState");
inline constexpr std::int32_t IsOnGround = NameHash("IsOnGround");
inline constexpr std::int32_t IsDashSkip = NameHash("IsDashSkip");
inline constexpr std::int32_t ForwardSpeed = NameHash("ForwardSpeed");
inline constexpr std::int32_t RightwardSpeed = NameHash("RightwardSpeed");
inline constexpr std::int32_t TargetAngle = NameHash("TargetAngle");
inline constexpr std::int32_t UpVelocity = NameHash("UpVelocity");
inline constexpr std::int32_t KnockBackSpeed = NameHash("KnockBackSpeed");
inline constexpr std::int32_t LeftFootStep = NameHash("LeftFootStep");
inline constexpr std::int32_t RightFootStep = NameHash("RightFootStep");
inline constexpr std::int32_t LeftHandStep = NameHash("LeftHandStep");
inline constexpr std::int32_t RightHandStep = NameHash("RightHandStep");
inline constexpr std::int32_t Jump = NameHash("Jump");
inline constexpr std::int32_t Dodge = NameHash("Dodge");
inline constexpr std::int32_t IsActive = NameHash("IsActive");
inline constexpr std::int32_t IsPackingMode = NameHash("IsPackingMode");
}  // namespace AnimatorHash

// A trigger by its name and hash. No name has hash 0, and only that means none.
struct TriggerData {
  TriggerData() = default;
  explicit TriggerData(std::string triggerName)
      : name(std::move(triggerName)), hash(name.empty() ? 0 : NameHash(name)) {}

  std::string name;
  std::int32_t hash = 0;
};
