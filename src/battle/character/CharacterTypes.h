/*
 * Declares the character enums with fixed numbers and a 32-bit size, and gives each a type
 * description that can be found through TypeFor.
 */
#pragma once
#include "base/Members.h"

#include <cstdint>

enum class CharacterTeam : std::int32_t { BlueTeam = 0, RedTeam = 1, Count = 2 };
enum class CharacterClass : std::int32_t { Monster = 0, Tanker = 1, Melee = 2, Range = 3, Supporter = 4 };
/* Starts at 1, so a zeroed value matches none of these kinds. */
enum class MonsterType : std::int32_t { Bit = 1, Sub = 2, Boss = 3, Raid = 4 };
enum class HitEffectScale : std::int32_t { Default = 0, BigMonster = 1, SmallMonster = 2 };

template <>
struct TypeFor<CharacterTeam> {
  static const Type type;
};
template <>
struct TypeFor<CharacterClass> {
  static const Type type;
};
template <>
struct TypeFor<MonsterType> {
  static const Type type;
};
template <>
struct TypeFor<HitEffectScale> {
  static const Type type;
};
