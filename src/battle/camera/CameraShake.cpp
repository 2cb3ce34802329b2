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

static constexpr Member oscillatorMembers[] = {MEMBER(Oscillator, amplitude), MEMBER(Oscillator, frequency),
                                               MEMBER(Oscillator, startOffsetType)};
constinit const Type Oscillator::type = StructType<Oscillator>(oscillatorMembers);

static constexpr Member shakeMembers[] = {
    MEMBER(CameraShakeOscillator, name),        MEMBER(CameraShakeOscillator, duration),
    MEMBER(CameraShakeOscillator, blendInTime), MEMBER(CameraShakeOscillator, blendOutTime),
    MEMBER(CameraShakeOscillator, x),           MEMBER(CameraShakeOscillator, y),
    MEMBER(CameraShakeOscillator, z),           MEMBER(CameraShakeOscillator, pitch),
    MEMBER(CameraShakeOscillator, yaw),         MEMBER(CameraShakeOscillator, roll)};
constinit const Type CameraShakeOscillator::type = StructType<CameraShakeOscillator>(shakeMembers);

ComponentParts CameraShaker::Parts() {
  static constexpr Member fields[] = {MEMBER(CameraShaker, oscillators)};
  return {.fields = fields};
}

const CameraShakeOscillator* CameraShaker::Find(std::string_view name) const {
  const auto found = std::ranges::find(oscillators, name, &CameraShakeOscillator::name);
  return found == oscillators.end() ? nullptr : &*found;
}

CameraShake::CameraShake(const CameraShakeOscillator& oscillator, float power, float shakeTime, float maxDistance,
                         const Ref<SceneObject>& source)
    : oscillator_(oscillator),
      power_(power),
      remainTime_(shakeTime > 0 ? shakeTime : oscillator.duration),
      maxDistance_(maxDistance),
      source_(source) {
  if (oscillator.duration <= 0) return;
  const auto start = [](const Oscillator& part) {
    if (part.startOffsetType == Oscillator::StartOffsetType::OffsetZero) return 0.0f;
    return SharedRandom().Between(0.0f, 1.0f) * 2 * std::numbers::pi_v<float>;
  };
  locationPhases_ = {start(oscillator.x), start(oscillator.y), start(oscillator.z)};
  rotationPhases_ = {start(oscillator.pitch), start(oscillator.yaw), start(oscillator.roll)};
}

bool CameraShake::Advance(float delta, const Vector3& listener, SceneObject& camera) {
  remainTime_ -= delta;
  if (remainTime_ <= 0) return false;
  elapsedTime_ += delta;
  const float distance = source_ ? Distance(source_->Position(), listener) : 0;
  const float nearness = maxDistance_ > 0 ? 1 - Clamp01(distance / maxDistance_) : 1;
  // It comes and goes gently.
  const float in = oscillator_.duration > 0 && oscillator_.blendInTime > 0 ? elapsedTime_ / oscillator_.blendInTime : 1;
  const float out = oscillator_.blendOutTime > 0 ? remainTime_ / oscillator_.blendOutTime : 1;
  const float scale = std::min({in, out, 1.0f}) * nearness * power_;
  if (scale > 0) Apply(delta, scale, camera);
  return true;
}

static float Swing(const Oscillator& oscillator, float& phase, float delta) {
  if (oscillator.amplitude == 0) return 0;
  phase += oscillator.frequency * delta;
  return oscillator.amplitude * std::sin(phase);
}

void CameraShake::Apply(float delta, float scale, SceneObject& camera) {
  const CameraShakeOscillator& by = oscillator_;
  const Vector3 offset{Swing(by.x, locationPhases_.x, delta), Swing(by.y, locationPhases_.y, delta),
                       Swing(by.z, locationPhases_.z, delta)};
  const Vector3 angles{Swing(by.pitch, rotationPhases_.x, delta), Swing(by.yaw, rotationPhases_.y, delta),
                       Swing(by.roll, rotationPhases_.z, delta)};
  camera.SetPosition(camera.Position() + camera.Rotation() * (offset * scale));
  camera.SetRotation(FromEuler(angles * scale) * camera.Rotation());
}

ComponentParts CameraShakeEffect::Parts() {
  static constexpr Member fields[] = {MEMBER(CameraShakeEffect, delayTime),
                                      MEMBER(CameraShakeEffect, positionShakePower),
                                      MEMBER(CameraShakeEffect, rotationShakePower),
                                      MEMBER(CameraShakeEffect, shakeTime), MEMBER(CameraShakeEffect, maxDistance)};
  return {.fields = fields};
}

void CameraShakeEffect::OnEnabled() {
  const IngameManager* battle = Level::IngameManager();
  if (!Global::IsInGame() || !battle || battle->IsPreloading() || !battle->PlayerCamera) return;
  battle->PlayerCamera->AddShake("hit", delayTime, positionShakePower, rotationShakePower, shakeTime, maxDistance,
                                 Host());
}
