#pragma once
#include "engine/Math.h"
#include "engine/SceneObject.h"

// Small movements by which effects and widgets live: they fade, swell, swing and spin. Scale and place go on during a
// pause, the others don't.

// Fades an image in and out again, and switches its object off.
class AlphaFadeInFadeOutEffect : public Component {
 public:
  float minAlpha = 0, maxAlpha = 1;
  float fadeInTime = 0.3f, maxSustainTime = 0.1f, fadeOutTime = 0.6f;

  static ComponentParts Parts();
  void OnEnabled() override;
  void Update() override;

 private:
  float elapsed_ = 0;
};

// What begins by itself or when it is told.
class SwitchedPulse : public Component {
 public:
  float vibrationCycleTime = 1;
  bool isActiveOnStart = true;

  static ComponentParts Parts();

 protected:
  // 0 at the beginning of a cycle, 1 in its middle.
  float Wave(float delta);

  bool isActive_ = false;
  float elapsed_ = 0;
};

class AlphaVibrationEffect : public SwitchedPulse {
 public:
  float minAlpha = 0, maxAlpha = 1;
  float InitialAlpha = 1;

  void Activate() { Switch(true); }
  void Deactivate() { Switch(false); }
  void SetAlpha(float alpha);

  static ComponentParts Parts();
  void OnStarted() override;
  void Update() override;

 private:
  void Switch(bool isActive);
};

class ScaleVibrationEffect : public SwitchedPulse {
 public:
  bool fixScaleZ = false;
  Vector3 minScaleRatio{1, 1, 1}, maxScaleRatio{1.2f, 1.2f, 1.2f};
  Vector3 InitialScale{1, 1, 1};  // may be set at any time

  void Activate() { Switch(true); }
  void Deactivate() { Switch(false); }

  static ComponentParts Parts();
  void OnStarted() override;
  void Update() override;

 private:
  void Switch(bool isActive);
};

class PositionVibrationEffect : public SwitchedPulse {
 public:
  Vector3 vibrationDirection{0, 1, 0};
  float vibrationLength = 1;

  static ComponentParts Parts();
  void OnStarted() override { start_ = Host()->LocalPosition(); }
  void Update() override;

 private:
  Vector3 start_;
};

enum class RotationAxis : std::int32_t { X = 0, Y = 1, Z = 2 };
template <>
struct TypeFor<RotationAxis> {
  static const Type type;
};

class RotationEffect : public Component {
 public:
  ::RotationAxis rotationAxis = ::RotationAxis::Y;
  float rotationSpeed = 100;      // degrees a second
  bool StopRotationIfHit = true;  // a shot that hits lies still

  static ComponentParts Parts();
  void Update() override;
};

// A spin that a shot switches on, and speeds up while it waits.
class Rotator : public Component {
 public:
  Vector3 rotOffset;  // degrees a second about each of its own axes

  bool Able() const { return isAble_; }
  void SetAble(bool isAble) { isAble_ = isAble, hasBooster_ &= isAble; }
  void SetBooster(bool hasBooster) { hasBooster_ = hasBooster; }

  static ComponentParts Parts();
  void Update() override;

 private:
  bool isAble_ = false, hasBooster_ = false;
};
