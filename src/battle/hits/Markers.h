/*
 * Declares the labels that templates put on places of a body, each holding at most one value that
 * tells places of the same kind apart. Their shared base switches them off at the start.
 */
#pragma once
#include "battle/appearance/EffectInfo.h"
#include "engine/ComponentType.h"

#include <string>

// Templates mark places of a body with these. They only carry their value, and get no updates.
class DummyBase : public Component {
 public:
  // A marker that overrides this has to call it as well, or it stays enabled.
  void OnStarted() override { SetEnabled(this, false); }
};

enum class PersistentEffectType : std::int32_t {
  None = 0,
  Death = 1,
  Revive = 2,
  Stun = 3,
  Provoke = 4,
  SkillUsing = 5,
  DeathHide = 6
};
// Summon anchor n has the value 10 + n, so SummonAnchor3 is 13.
enum class TransformAnchorType : std::int32_t {
  ViewTarget = 0,
  Aim = 1,
  CameraAnimation = 2,
  SummonAnchor0 = 10,
  SummonAnchor1 = 11,
  SummonAnchor2 = 12,
  SummonAnchor3 = 13,
  SummonAnchor4 = 14
};

class EffectAnchor : public DummyBase {
 public:
  EffectAnchorType effectAnchorType = EffectAnchorType::HEAD;
  static ComponentParts Parts();
};
class PersistentEffect : public DummyBase {
 public:
  PersistentEffectType persistentEffectType = PersistentEffectType::None;
  static ComponentParts Parts();
};
class TransformAnchor : public DummyBase {
 public:
  TransformAnchorType transformAnchorType = TransformAnchorType::ViewTarget;
  static ComponentParts Parts();
};
class WeaponAnchor : public DummyBase {
 public:
  std::string anchorName;
  static ComponentParts Parts();
};
class BrakingTrailEffect : public DummyBase {};
