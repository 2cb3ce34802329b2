/*
 * Widens the camera's vertical angle on narrow screens, each frame anew from the angle kept at the
 * start, so that the widening never adds up.
 */
#include "ui/ScreenCamera.h"

#include "engine/World.h"

#include <cmath>
#include <numbers>

void ScreenCamera::OnStarted() { lens_ = Host()->Get<Camera>()->fieldOfView; }

void ScreenCamera::LateUpdate() {
  constexpr float kHalf = std::numbers::pi_v<float> / 360;  // of an angle in degrees, in radians
  const Device& device = ThisDevice();
  // 1920 by 1080 gives 1; 1024 by 768 gives 1.33, by which the tangent of half the angle grows.
  const float wide = static_cast<float>(device.screenHeight) / static_cast<float>(device.screenWidth) * 16 / 9;
  Host()->Get<Camera>()->fieldOfView = std::atan(std::tan(lens_ * kHalf) * std::max(1.f, wide)) / kHalf;
}
