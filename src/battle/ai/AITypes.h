#pragma once
#include "base/Members.h"

#include <array>
#include <cstdint>
#include <optional>
#include <string_view>

// What the AI's tables, commands and peers name by number. Some are also written by name.
namespace AI {

// What a skill is good for; a pattern weighs these.
enum class AIUseSkillType : std::int32_t {
  Heal = 0,
  Buff = 1,
  NormalAttack = 2,
  SkillNearAttack = 3,
  SkillFarAttack = 4,
  Taunt = 5,
  Interrupt = 6,
  SkillWideArea = 7,
  Count = 8
};
inline constexpr std::size_t kUseSkillTypes = 8;

// A set of them: a bit each.
using AISkillTypeBitFlag = std::uint32_t;
constexpr AISkillTypeBitFlag BitOf(AIUseSkillType type) { return 1u << static_cast<int>(type); }

enum class AISkillTargetType : std::int32_t { Ally = 0, Enemy = 1 };

// Where somebody stands, seen from the AI's character. The far ones begin behind the phase's near-attack distance.
enum class AIDamageArea : std::int32_t {
  Inside = 0,
  Front = 1,
  FrontFar = 2,
  Left = 3,
  LeftFar = 4,
  Right = 5,
  RightFar = 6,
  Back = 7,
  BackFar = 8,
  Count = 9
};
inline constexpr std::size_t kDamageAreas = 9;

// The same areas for the choice of targets, one higher.
enum class AIEnemyTargetArea : std::int32_t {
  All = 0,
  Inside = 1,
  Front = 2,
  FrontFar = 3,
  Left = 4,
  LeftFar = 5,
  Right = 6,
  RightFar = 7,
  Back = 8,
  BackFar = 9
};

enum class AIEnemyTargetSortingRule : std::int32_t {
  Threat = 0,
  ThreatByDamage = 1,
  ThreatByHeal = 2,
  ThreatBySkill = 3,
  HealthPoint = 4,
  Random = 5,
  Activity = 6,
  Distance = 7,
  Tanker = 8,
  Melee = 9,
  Range = 10,
  Supporter = 11,
  HealthPointRatio = 12
};

enum class AIAllyTargetSortingRule : std::int32_t {
  HealthPoint = 0,
  Random = 1,
  Distance = 2,
  Tanker = 3,
  Melee = 4,
  Range = 5,
  Supporter = 6,
  HealthPointRatio = 7
};

enum class AIThreatType : std::int32_t { All = 0, Damage = 1, Heal = 2, Skill = 3 };
enum class CompanionMode : std::int32_t { Attack = 1, Recall = 2 };

// Why the last step towards an attack position didn't reach it.
enum class TracingError : std::int32_t { None = 0, TooNear = 1, TooFar = 2, InvalidAngle = 3 };

// Of what has been gathered, the parts that a reset clears.
namespace ClearStatisticsFlag {
inline constexpr std::uint32_t ThreatByDamage = 1, ThreatByHeal = 2, ThreatBySkill = 4, Threat = 7;
constexpr std::uint32_t TakenDamageOf(std::size_t area) { return 8u << area; }
inline constexpr std::uint32_t TakenDamage = 4088, TracingTime = 4096, All = 0xFFFFFFFF;
}  // namespace ClearStatisticsFlag

enum class BattleTimeColor : std::int32_t {
  None = 0,
  Default = 1,
  Red = 2,
  Orange = 3,
  Yellow = 4,
  Green = 5,
  Cyan = 6,
  Purple = 7,
  Grey = 8,
  Black = 9,
  White = 10
};

}  // namespace AI

template <>
struct TypeFor<AI::AIThreatType> {
  static const Type type;
};
template <>
struct TypeFor<AI::BattleTimeColor> {
  static const Type type;
};

// The enumerator of that exact name, or none.
template <class E>
std::optional<E> FindEnumerator(std::string_view name) {
  for (const Enumerator& enumerator : TypeFor<E>::type.enumerators) {
    if (enumerator.name == name) return static_cast<E>(enumerator.value);
  }
  return std::nullopt;
}
