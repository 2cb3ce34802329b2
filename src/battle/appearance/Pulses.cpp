/*
 * Moves alpha, scale, position and rotation a little on each frame. The one-time fade works out
 * its phase from the time since it was enabled. The repeating pulses share the clock and the wave
 * of SwitchedPulse and apply the wave to a value remembered at the start, so errors don't add up.
 * The spins instead turn the present rotation a step further each time.
 */
#include "battle/appearance/Pulses.h"

#include "engine/Time.h"
#include "engine/widgets/Box.h"

#include <algorithm>
#include <cmath>
#include <numbers>

static constexpr Enumerator axes[] = {{"X", 0}, {"Y", 1}, {"Z", 2}};
constinit const Type TypeFor<RotationAxis>::type = EnumType<RotationAxis>(axes);

// ---- Widgets

ComponentParts AlphaFadeInFadeOutEffect::Parts() {
  static constexpr Member fields[] =
      MEMBERS(AlphaFadeInFadeOutEffect, minAlpha, maxAlpha, fadeInTime, maxSustainTime, fadeOutTime);
  return {fields};
}

static void SetBoxAlpha(const Component& of, float alpha) {
  if (const Ref<Box> box = of.Host()->Get<Box>()) box->look.alpha = alpha;
}

void AlphaFadeInFadeOutEffect::OnEnabled() {
  // Without an image there is nothing to fade, so the object is switched off at once.
  if (!Host()->Get<Image>()) return SetActive(Host(), false);
  elapsed_ = 0;
  SetBoxAlpha(*this, minAlpha);
}

void AlphaFadeInFadeOutEffect::Update() {
  if (!Host()->Get<Image>()) return SetActive(Host(), false);
  elapsed_ += Time().delta;
  // With the default times the limits are 0.3, 0.4 and 1 second; at 0.7 the part is 1 - 0.3 / 0.6
  // = 0.5. The comparisons are strict, so a phase of length 0 is never entered and never divides
  // by zero.
  const float full = fadeInTime, fading = full + maxSustainTime, over = fading + fadeOutTime;
  const float part = elapsed_ < full     ? elapsed_ / fadeInTime
                     : elapsed_ < fading ? 1
                     : elapsed_ < over   ? 1 - (elapsed_ - fading) / fadeOutTime
                                         : 0;
  SetBoxAlpha(*this, Lerp(minAlpha, maxAlpha, part));
  // Comes after the alpha is set, so the image ends at minAlpha.
  if (elapsed_ >= over) SetActive(Host(), false);
}

// ---- Pulses

ComponentParts SwitchedPulse::Parts() {
  static constexpr Member fields[] = MEMBERS(SwitchedPulse, vibrationCycleTime, isActiveOnStart);
  return {fields};
}

float SwitchedPulse::Wave(float delta) {
  elapsed_ += delta;
  // A cosine turned over: with a cycle of 1 second it gives 0.5 at 0.25, 1 at 0.5 and 0 again at
  // 1. The lower limit of 0.01 keeps a cycle of 0 from dividing by zero.
  return 0.5f - 0.5f * std::cos(2 * std::numbers::pi_v<float> * elapsed_ / std::max(0.01f, vibrationCycleTime));
}

ComponentParts AlphaVibrationEffect::Parts() {
  static constexpr Member fields[] = MEMBERS(AlphaVibrationEffect, minAlpha, maxAlpha);
  return {fields};
}

void AlphaVibrationEffect::OnStarted() {
  const Ref<Box> box = Host()->Get<Box>();
  if (!box || (!Host()->Get<Image>() && !Host()->Get<Text>())) return;
  // Must be read before Activate, which writes InitialAlpha back to the box.
  InitialAlpha = box->look.alpha;
  if (isActiveOnStart) Activate();
}

// The pulse goes on where it was switched off.
void AlphaVibrationEffect::Switch(bool isActive) {
  isActive_ = isActive;
  SetAlpha(InitialAlpha);
}

void AlphaVibrationEffect::SetAlpha(float alpha) { SetBoxAlpha(*this, alpha); }

void AlphaVibrationEffect::Update() {
  if (isActive_) SetAlpha(Lerp(minAlpha, maxAlpha, Wave(Time().delta)));
}

ComponentParts ScaleVibrationEffect::Parts() {
  static constexpr Member fields[] = MEMBERS(ScaleVibrationEffect, fixScaleZ, minScaleRatio, maxScaleRatio);
  return {fields};
}

void ScaleVibrationEffect::OnStarted() {
  // Must be read before Activate, which sets the object to InitialScale.
  InitialScale = Host()->LocalScale();
  if (isActiveOnStart) Activate();
}

void ScaleVibrationEffect::Switch(bool isActive) {
  isActive_ = isActive;
  // Each switch begins a new cycle, so the first frames are near minScaleRatio.
  elapsed_ = 0;
  Host()->SetLocalScale(InitialScale);
}

void ScaleVibrationEffect::Update() {
  if (!isActive_) return;
  // The ratio applies to each axis of InitialScale: halfway between 1 and 1.2, a scale of 2
  // becomes 2.2.
  Vector3 scale = Multiply(Lerp(minScaleRatio, maxScaleRatio, Wave(Time().unscaledDelta)), InitialScale);
  if (fixScaleZ) scale.z = InitialScale.z;
  Host()->SetLocalScale(scale);
}

ComponentParts PositionVibrationEffect::Parts() {
  static constexpr Member fields[] = MEMBERS(PositionVibrationEffect, vibrationDirection, vibrationLength);
  return {fields};
}

void PositionVibrationEffect::Update() {
  // The wave runs from 0 to 1, so the object swings to one side of its start only, at most
  // vibrationLength times the direction.
  Host()->SetLocalPosition(start_ + vibrationDirection * (vibrationLength * Wave(Time().unscaledDelta)));
}

// ---- Spins

ComponentParts RotationEffect::Parts() {
  static constexpr Member fields[] = MEMBERS(RotationEffect, rotationAxis, rotationSpeed, StopRotationIfHit);
  return {fields};
}

void RotationEffect::Update() {
  const Vector3 axis{rotationAxis == ::RotationAxis::X ? 1.f : 0, rotationAxis == ::RotationAxis::Y ? 1.f : 0,
                     rotationAxis == ::RotationAxis::Z ? 1.f : 0};
  // Multiplied on the right, so it turns about its own axis. At 100 degrees a second, a frame of
  // 0.02 seconds adds 2 degrees.
  Host()->SetLocalRotation(Host()->LocalRotation() * FromAngleAxis(rotationSpeed * Time().delta, axis));
}

ComponentParts Rotator::Parts() {
  static constexpr Member fields[] = MEMBERS(Rotator, rotOffset);
  return {fields};
}

void Rotator::Update() {
  if (!isAble_) return;
  // With 90 degrees a second, a frame of 0.02 seconds turns it by 1.8 degrees, or 5.4 with the
  // booster.
  const Vector3 step = rotOffset * ((hasBooster_ ? 3 : 1) * Time().delta);
  Host()->SetLocalRotation(Host()->LocalRotation() * FromEuler(step));
}
