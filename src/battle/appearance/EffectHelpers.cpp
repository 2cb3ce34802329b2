/*
 * Small helpers that act on their own object or on the camera's picture each frame: one follows a
 * target, one passes its rotation to particles, and one flashes the exposure and lets it fade.
 */
#include "battle/appearance/EffectHelpers.h"

#include "battle/camera/PlayerCamera.h"
#include "battle/environment/HDROutput.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "core/Global.h"
#include "engine/Time.h"
#include "engine/graphics/ParticleSystem.h"

#include <numbers>

ComponentParts fxBone::Parts() {
  static constexpr Member fields[] = MEMBERS(fxBone, target, offset, X, Y, Z);
  return {fields};
}

void fxBone::LateUpdate() {
  if (!target) return;
  const Vector3 there = target->Position() + offset;
  // With an axis off, the offset itself is the world coordinate: for a target at height 3 and an
  // offset of 0.5, Y gives 3.5 when on and 0.5 when off.
  Host()->SetPosition({X ? there.x : offset.x, Y ? there.y : offset.y, Z ? there.z : offset.z});
}

ComponentParts ParticleSystemController::Parts() {
  static constexpr Member fields[] = MEMBERS(ParticleSystemController, syncStartRotation3D);
  return {fields};
}

void ParticleSystemController::Update() {
  const Ref<ParticleSystem> particles = syncStartRotation3D ? Host()->Get<ParticleSystem>() : nullptr;
  // Turns degrees into radians, 90 into about 1.57.
  if (particles) particles->startRotation3D = ToEuler(Host()->Rotation()) * (std::numbers::pi_v<float> / 180);
}

ComponentParts lightningEffect::Parts() {
  static constexpr Member fields[] = MEMBERS(lightningEffect, duration, lightningSpeed, lightningIntensity);
  return {fields};
}

// 0 is the usual light.
void lightningEffect::UpdateLightning(float intensity) {
  const IngameManager* battle = Global::IsInGame() ? Level::IngameManager() : nullptr;
  const Ref<HDROutput> output = battle && battle->PlayerCamera ? battle->PlayerCamera->HDROutput() : nullptr;
  if (output) output->ExposureRatio = lightningIntensity * intensity + 1;
}

void lightningEffect::OnEnabled() {
  elapsed_ = 0;
  UpdateLightning(intensity_ = 1);
}

// Brings the exposure back to 1 even if the flash is cut short.
void lightningEffect::OnDisabled() { UpdateLightning(intensity_ = 0); }

void lightningEffect::Update() {
  if (elapsed_ > duration) return;
  elapsed_ += Time().unscaledDelta;
  // The end is timed by unscaled time, the fade by scaled time. The frame that passes the duration
  // sets exactly 0, which the fade alone might not reach; later frames return early.
  intensity_ = elapsed_ > duration ? 0 : Lerp(intensity_, 0, Time().delta * lightningSpeed);
  UpdateLightning(intensity_);
}
