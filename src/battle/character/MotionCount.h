#pragma once
#include <cstdint>

// What the animation that plays allows, forbids or means. Several states of an animator may say the same at once, so
// each is a count: `Character::Is(MotionCount::Attack)` while it is above 0. Only animator states raise and lower them,
// and `Character::ResetMotionStates` sets all to 0, in this order.
enum class MotionCount : std::uint8_t {
  // for the battle module
  Attack,
  AttackDisable,
  Groggy,
  DamageImmune,
  DownIdle,
  KnockBack,
  Hit,
  Skill,
  SkillDisable,
  WeaponSheath,
  WeaponSubAnchor,
  ShieldGuard,
  ShieldCounter,
  Reload,
  EventTargetView,
  Idle,
  DisableRotation,
  // for the movement module
  IkEnable,
  Unmovable,
  ForceMove,
  GravityFree,
  LockFootDisable,
  TargetDisable,
  SpeedEffectDisable,
  StandUp,
  Down,
  ForceRotatingToTarget,
  AttackDirecting,
  WeaponAimingDisable,
  // for the animation and part modules, and for the character itself
  LookAtEnable,
  SimpleIkDisable,
  Braking,
  CharacterControllerDisable,
  Count
};
