#pragma once
#include "battle/Forward.h"
#include "engine/Math.h"
#include "engine/SceneObject.h"

#include <map>
#include <string>
#include <vector>

// One movement to and fro.
struct Oscillator {
  enum class StartOffsetType : std::int32_t { OffsetRandom = 0, OffsetZero = 1 };

  float amplitude = 0;  // metres or degrees
  float frequency = 0;  // radians a second
  StartOffsetType startOffsetType = StartOffsetType::OffsetRandom;
  static const Type type;
};

template <>
struct TypeFor<Oscillator::StartOffsetType> {
  static const Type type;
};

// A way in which the camera can shake: along its own axes, and about those of the world.
struct CameraShakeOscillator {
  std::string shakeOscillatorName;
  float oscillationDuration = 0;  // seconds, of a shake that names no time
  float oscillationBlendInTime = 0.1f, oscillationBlendOutTime = 0.2f;
  Oscillator x, y, z;
  Oscillator pitch, yaw, roll;
  static const Type type;
};

// On the template "CameraShaker", which is part of the program: the ways that shakes ask for by name.
class CameraShaker : public Component {
 public:
  std::vector<CameraShakeOscillator> oscillators;  // the first one of a name counts

  const CameraShakeOscillator* GetShakeOscillator(std::string_view shakeOscillatorName) const;
  static ComponentParts Parts();
};

// A shake that runs. It moves and turns the camera a little from where the view has placed it.
class CameraShake {
 public:
  CameraShake(const CameraShakeOscillator& oscillator, float power, float shakeTime, float maxDistance,
              const Ref<SceneObject>& source);

  // False when it is over.
  bool Advance(float delta, const Vector3& listener, SceneObject& camera);
  float RemainTime() const { return remainTime_; }

 private:
  void ApplyShakeOscillator(float delta, float scale, SceneObject& camera);

  CameraShakeOscillator oscillator_;
  float power_, remainTime_, maxDistance_;
  Ref<SceneObject> source_;
  float elapsedTime_ = 0;
  Vector3 locationPhases_, rotationPhases_;
};

// On effects: shakes the camera of the battle each time that the effect is shown.
class CameraShakeEffect : public Component {
 public:
  float delayTime = 0, positionShakePower = 0.3f, rotationShakePower = 0.3f, shakeTime = 0.3f, maxDistance = 80;

  void OnEnabled() override;
  static ComponentParts Parts();
};
