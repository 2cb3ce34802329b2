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
}  // namespace AnimatorHash

// A trigger by its name and hash. No name has hash 0, and only that means none.
struct TriggerData {
  TriggerData() = default;
  explicit TriggerData(std::string triggerName)
      : name(std::move(triggerName)), hash(name.empty() ? 0 : NameHash(name)) {}

  std::string name;
  std::int32_t hash = 0;
};
