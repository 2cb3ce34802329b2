#pragma once
#include "base/Members.h"

#include <string>

// The places of a body where effects hang.
enum class EffectAnchorType : std::int32_t {
  ROOT = 0,
  HEAD = 1,
  LEFT_HAND = 2,
  RIGHT_HAND = 3,
  LEFT_FOOT = 4,
  RIGHT_FOOT = 5,
  ROOT_BONE = 6,
  CHEST = 7,
  LEFT_HAND_WEAPON = 21,
  RIGHT_HAND_WEAPON = 22,
  LEFT_HAND_SHIELD = 23,
  RIGHT_HAND_SHIELD = 24,
  WEAK_BODY_COLLIDERS = 31,
  VERTICAL_UPWARD_FROM_COUNTER_ANCHOR = 41,
  VERTICAL_GROUND = 42
};
template <>
struct TypeFor<EffectAnchorType> {
  static const Type type;
};

// Where an effect appears: at the one who causes it or at the target, and whether it stays there.
struct EffectInfo {
  bool isTargetBased = false;
  EffectAnchorType effectAnchorType = EffectAnchorType::HEAD;
  bool isPersistentParentAnchor = true;
  EffectAnchorType effectTargetAnchorType = EffectAnchorType::RIGHT_HAND;
  bool isPersistentParentTargetAnchor = true;
  std::string effectResourcePath;
};
