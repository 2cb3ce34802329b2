#include "battle/environment/DynamicWeather.h"
#include "battle/environment/WeatherRandom.h"
#include "engine/graphics/Camera.h"

#include <algorithm>

namespace DynamicWeatherSystem {

static constexpr float kFlashSeconds = 0.25f;

// The camera may have changed, also in the middle of a flash.
void DynamicWeather::FindOutput() {
  if (output_ && output_->IsActiveAndEnabled()) return;
  if (output_ && addedExposure_ > 0) output_->ExposureRatio = 1;
  const Ref<Camera> camera = Camera::Main();
  output_ = camera ? camera->Host()->Get<HDROutput>() : nullptr;
  if (output_ && !output_->IsActiveAndEnabled()) output_ = nullptr;
  if (output_ && addedExposure_ > 0) output_->ExposureRatio = 1 + addedExposure_;
}

// Others turn the exposure too: it is left alone between the flashes.
void DynamicWeather::Flash(float added) {
  if (added == addedExposure_) return;
  addedExposure_ = added;
  if (output_) output_->ExposureRatio = 1 + added;
}

void DynamicWeather::UpdateThunder(float delta) {
  if (m_paramInfo.m_thunderTime == 0) return;
  UpdateMainThunder(delta);
  UpdateSubThunder(delta);
}

// One chance in four, each time.
void DynamicWeather::UpdateMainThunder(float delta) {
  if (!nextThunder_.IsTimer() || !nextThunder_.Update(delta)) return;
  nextThunder_.ResetTimer(0);
  if (RandomMath::GetRandomInt(100) >= 25) return;
  flashes_.SetTimer(kFlashSeconds, 0);
  nextFlash_.SetTimer(kFlashSeconds / static_cast<float>(RandomMath::GetRandomInt(3) + 1), 0);
  if (m_thunderAudioClip && current_ >= 0) PlaySound(m_thunderAudioClip, Host(), nextFlash_.m_duration, false);
  nextThunder_.ClearTimer();
}

// Light and dark follow each other faster and faster, and each light is weaker than the last one.
void DynamicWeather::UpdateSubThunder(float delta) {
  if (!flashes_.IsTimer()) return;
  if (flashes_.Update(delta)) {
    Flash(0);
    nextThunder_.SetTimer(m_paramInfo.m_thunderTime, 0);
    flashes_.ClearTimer();
    nextFlash_.ClearTimer();
    return;
  }
  if (!nextFlash_.IsTimer() || !nextFlash_.Update(delta)) return;
  nextFlash_.SetTimer((flashes_.m_duration - flashes_.m_currentTime) * 0.25f, 0);
  Flash(addedExposure_ > 0 ? 0 : std::max(0.0f, (1 - flashes_.GetPercent()) * 100));
}

}  // namespace DynamicWeatherSystem
