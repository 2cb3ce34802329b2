/*
 * Gives the kinds of buffs fixed 32-bit numbers. Every value is written out, so moving or
 * inserting a line renumbers nothing. A new kind needs a number of its own, since the compiler
 * accepts two names for one value. A number cast to this type can also lie outside the list.
 */
#pragma once
#include <cstdint>

namespace Tolvane::NewBuff {

// What the tables call a buff's kind. 17, 21, 32 and 36 don't exist.
enum class BuffType : std::int32_t {
  AttackPowerVariationRatio = 0,
  DefensivePowerVariationRatio = 1,
  MovingSpeedVariationRatio = 2,
  AttackSpeedVariationRatio = 3,
  MaxHpVariation = 4,
  MaxHpVariationRatio = 5,
  CriticalRatePlus = 6,
  CriticalDamageIncreaseRatio = 7,
  WeakPoint = 8,
  Stun = 9,
  Provoke = 10,
  AggroVariation = 11,
  Berserk = 12,
  ReactionImmune = 13,
  DamageImmune = 14,
  DebuffImmune = 15,
  Immune = 16,
  DamageAbsorption = 18,
  DamageReflect = 19,
  KnockBackPower = 20,
  MorphCharacter = 22,
  UseLimitlessSkill = 23,
  ReplaceSkill = 24,
  Damage = 25,
  Heal = 26,
  RangeAttackDistanceVariation_Ratio = 27,
  RootMotionVariation_Ratio = 28,
  Revive = 29,
  Counter = 30,
  TemporaryRevive = 31,
  Cure = 33,
  AddBuff = 34,
  Bloodsucking = 35,
  Bind = 37,
  VictimDamage = 38,
  TargetSupport = 39,
  KnockBackResist = 40,
  Injury = 41,
  Blind = 42,
  Silent = 43,
  SniperMode = 44,
  AttackerDamage = 45,
  AttackerDamageByHp = 46,
  DamageAggroRatio = 47
};

}  // namespace Tolvane::NewBuff
