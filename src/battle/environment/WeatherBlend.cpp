/*
 * Runs numbered changes on timers and uses one of them to mix two weathers. `RegisterBlendInfo`
 * starts a timer, `Update` moves it on and passes its share to `OnUpdate`, and
 * `DyanmicWeatherParam` recomputes `m_blending` from that.
 */
#include "battle/environment/WeatherBlend.h"

#include <utility>

namespace DynamicWeatherSystem {

bool EventTimer::Update(float delta) {
  m_currentTime += delta;
  if (m_currentTime < m_duration) return false;
  // Cut back to the duration so that the last share is exactly 1 and the goal is met without
  // overshooting.
  m_currentTime = m_duration;
  return true;
}

void BaseBlender::Init() {
  m_mapBlendingInfo.clear();
  m_listRemoveBlendingInfo.clear();
}

void BaseBlender::RegisterBlendInfo(int blendIDX, bool blending, float currentTime, float duration) {
  if (duration <= 0) return;
  std::erase(m_listRemoveBlendingInfo, blendIDX);  // a new change outlives the end of the last one
  m_mapBlendingInfo[blendIDX] = {blending, {currentTime, duration}};
}

void BaseBlender::SetBlending(int blendIDX, bool blending) {
  const auto found = m_mapBlendingInfo.find(blendIDX);
  if (found != m_mapBlendingInfo.end()) found->second.m_blending = blending;
}

float BaseBlender::GetPercent(int blendIDX) const {
  const auto found = m_mapBlendingInfo.find(blendIDX);
  return found == m_mapBlendingInfo.end() ? 1 : found->second.m_timer.GetPercent();
}

void BaseBlender::Update(float delta) {
  // Removes what ended in the update before; erasing inside the loop would break its iterator.
  // With duration 1 and steps of 0.6 the shares are 0.6 and 1, and the third update removes the
  // entry.
  for (const int ended : std::exchange(m_listRemoveBlendingInfo, {})) UnregisterBlendInfo(ended);
  for (auto& [index, info] : m_mapBlendingInfo) {
    if (!info.m_blending) continue;
    const bool isOver = info.m_timer.Update(delta);
    // Called before the end is dealt with, so the full share is delivered too.
    OnUpdate(index, delta, info.m_timer.GetPercent());
    if (!isOver) continue;
    info.m_blending = false;
    m_listRemoveBlendingInfo.push_back(index);
  }
}

void DyanmicWeatherParam::SetDyanmicWeatherBlend(const DyanmicWeatherParamInfo& source,
                                                 const DyanmicWeatherParamInfo& dest, float duration) {
  m_blendSource = m_blending = source;
  m_blendDest = dest;
  RegisterBlendInfo(WEATHER_BLENDING_IDX, true, 0, duration);
}

void DyanmicWeatherParam::UpdateWeather(float, float percent) {
  m_blending = DyanmicWeatherParamInfo::GetBlending(percent, m_blendSource, m_blendDest);
}

void DyanmicWeatherParam::OnUpdate(int blendIDX, float time, float percent) {
  if (blendIDX == WEATHER_BLENDING_IDX) UpdateWeather(time, percent);
}

}  // namespace DynamicWeatherSystem
