/*
 * Shakes the camera with sine waves along three axes and about three angles. An effect asks the
 * battle's camera for a shake by name when it is enabled, CameraShaker looks up settings by name,
 * and a CameraShake runs one of them until Advance returns false. Each step adds to the camera's
 * present position and rotation, so the view must place the camera anew before each frame's
 * shakes, or the offsets pile up.
 */
#include "battle/camera/CameraShake.h"

#include "battle/camera/PlayerCamera.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "core/Global.h"
#include "engine/World.h"

#include <cmath>
#include <numbers>

static constexpr Enumerator startOffsets[] = {{"OffsetRandom", 0}, {"OffsetZero", 1}};
constinit const Type TypeFor<Oscillator::StartOffsetType>::type = EnumType<Oscillator::StartOffsetType>(startOffsets);

static constexpr Member oscillatorMembers[] = MEMBERS(Oscillator, amplitude, frequency, startOffsetType);
constinit const Type Oscillator::type = StructType<Oscillator>(oscillatorMembers);

// A new field of the struct must be listed here too, or its type description won't know it.
static constexpr Member shakeMembers[] =
    MEMBERS(CameraShakeOscillator, shakeOscillatorName, oscillationDuration, oscillationBlendInTime,
            oscillationBlendOutTime, x, y, z, pitch, yaw, roll);
constinit const Type CameraShakeOscillator::type = StructType<CameraShakeOscillator>(shakeMembers);

ComponentParts CameraShaker::Parts() {
  static constexpr Member fields[] = MEMBERS(CameraShaker, oscillators);
  return {.fields = fields};
}

// Null for an unknown name. The pointer leads into the vector, so it holds only until the vector
// changes.
const CameraShakeOscillator* CameraShaker::GetShakeOscillator(std::string_view shakeOscillatorName) const {
  const auto found = std::ranges::find(oscillators, shakeOscillatorName, &CameraShakeOscillator::shakeOscillatorName);
  return found == oscillators.end() ? nullptr : &*found;
}

// Keeps its own copy of the settings, so theirs may go away while the shake runs. A shakeTime of
// zero or less takes the duration from the settings.
CameraShake::CameraShake(const CameraShakeOscillator& oscillator, float power, float shakeTime, float maxDistance,
                         const Ref<SceneObject>& source)
    : oscillator_(oscillator),
      power_(power),
      remainTime_(shakeTime > 0 ? shakeTime : oscillator.oscillationDuration),
      maxDistance_(maxDistance),
      source_(source) {
  // Without a duration no phases are drawn, and Advance leaves out the blending in.
  if (oscillator.oscillationDuration <= 0) return;
  const auto start = [](const Oscillator& part) {
    if (part.startOffsetType == Oscillator::StartOffsetType::OffsetZero) return 0.0f;
    // Anywhere in a full turn, from 0 to 2 pi, so that the axes and repeated shakes don't swing in
    // step.
    return SharedRandom().Between(0.0f, 1.0f) * 2 * std::numbers::pi_v<float>;
  };
  locationPhases_ = {start(oscillator.x), start(oscillator.y), start(oscillator.z)};
  rotationPhases_ = {start(oscillator.pitch), start(oscillator.yaw), start(oscillator.roll)};
}

bool CameraShake::Advance(float delta, const Vector3& listener, SceneObject& camera) {
  remainTime_ -= delta;
  // The step that uses up the remaining time moves nothing.
  if (remainTime_ <= 0) return false;
  elapsedTime_ += delta;
  const float distance = source_ ? Distance(source_->Position(), listener) : 0;
  // Falls off in a straight line: with a maximum of 80, a distance of 20 gives 0.75, and 80 or
  // more gives 0. A maximum of zero or less means full strength everywhere, and so does a missing
  // source, whose distance counts as 0.
  const float nearness = maxDistance_ > 0 ? 1 - Clamp01(distance / maxDistance_) : 1;
  // It comes and goes gently.
  const float in = oscillator_.oscillationDuration > 0 && oscillator_.oscillationBlendInTime > 0
                       ? elapsedTime_ / oscillator_.oscillationBlendInTime
                       : 1;
  const float out = oscillator_.oscillationBlendOutTime > 0 ? remainTime_ / oscillator_.oscillationBlendOutTime : 1;
  // The smallest factor wins: blending in over 0.1 seconds and out over 0.2, a shake that is 0.05
  // seconds old with 0.25 left has 0.5 and 1.25, so it runs at half strength.
  const float scale = std::min({in, out, 1.0f}) * nearness * power_;
  // Out of range the waves stand still too, as their phases only advance in this call.
  if (scale > 0) ApplyShakeOscillator(delta, scale, camera);
  return true;
}

static float UpdateShakeOscillator(const Oscillator& oscillator, float& phase, float delta) {
  if (oscillator.amplitude == 0) return 0;
  // The phase adds up from step to step: from 0, a frequency of 10 and a step of 0.05 seconds give
  // 0.5 radians, and an amplitude of 0.5 then gives about 0.24.
  phase += oscillator.frequency * delta;
  return oscillator.amplitude * std::sin(phase);
}

void CameraShake::ApplyShakeOscillator(float delta, float scale, SceneObject& camera) {
  const CameraShakeOscillator& by = oscillator_;
  const Vector3 offset{UpdateShakeOscillator(by.x, locationPhases_.x, delta),
                       UpdateShakeOscillator(by.y, locationPhases_.y, delta),
                       UpdateShakeOscillator(by.z, locationPhases_.z, delta)};
  const Vector3 angles{UpdateShakeOscillator(by.pitch, rotationPhases_.x, delta),
                       UpdateShakeOscillator(by.yaw, rotationPhases_.y, delta),
                       UpdateShakeOscillator(by.roll, rotationPhases_.z, delta)};
  // The position comes first, while the rotation is still the one before this shake; the other way
  // round, the offset would follow axes already turned.
  camera.SetPosition(camera.Position() + camera.Rotation() * (offset * scale));
  camera.SetRotation(FromEuler(angles * scale) * camera.Rotation());
}

ComponentParts CameraShakeEffect::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CameraShakeEffect, delayTime, positionShakePower, rotationShakePower, shakeTime, maxDistance);
  return {.fields = fields};
}

void CameraShakeEffect::OnEnabled() {
  const IngameManager* battle = Level::IngameManager();
  // Effects can also be enabled outside a battle or while one preloads; they shake nothing then.
  if (!Global::IsInGame() || !battle || battle->IsPreloading() || !battle->PlayerCamera) return;
  // The host goes along as the source from which the distance is measured.
  battle->PlayerCamera->AddShake("hit", delayTime, positionShakePower, rotationShakePower, shakeTime, maxDistance,
                                 Host());
}
