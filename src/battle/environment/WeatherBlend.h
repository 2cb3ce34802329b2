#pragma once
#include "battle/environment/WeatherParams.h"

#include <map>
#include <vector>

namespace DynamicWeatherSystem {

struct EventTimer {
  float m_currentTime = 0, m_duration = 0;  // a duration of 0: it doesn't run

  void SetTimer(float duration, float currentTime) { m_duration = duration, m_currentTime = currentTime; }
  void ClearTimer() { SetTimer(0, 0); }
  void ResetTimer(float currentTime) { m_currentTime = currentTime; }
  bool IsTimer() const { return m_duration != 0; }
  float GetPercent() const { return IsTimer() ? m_currentTime / m_duration : 0; }
  // True once the time is over.
  bool Update(float delta);
};

// Changes that run for a time, by a number. One that has reached its end is there for one more update: whoever looks
// after the update still sees it at its full.
class BaseBlender {
 public:
  virtual ~BaseBlender() = default;

  void Init();
  bool IsBlending(int blendIDX) const { return m_mapBlendingInfo.contains(blendIDX); }
  void RegisterBlendInfo(int blendIDX, bool blending, float currentTime, float duration);
  void UnregisterBlendInfo(int blendIDX) { m_mapBlendingInfo.erase(blendIDX); }
  void SetBlending(int blendIDX, bool blending);
  float GetPercent(int blendIDX) const;  // 1 when nothing runs
  void Update(float delta);

 protected:
  virtual void OnUpdate(int blendIDX, float time, float percent) = 0;

 private:
  struct BlendingInfo {
    bool m_blending = false;
    EventTimer m_timer;
  };
  std::map<int, BlendingInfo> m_mapBlendingInfo;
  std::vector<int> m_listRemoveBlendingInfo;
};

// One weather turning into another.
class DyanmicWeatherParam : public BaseBlender {
 public:
  static constexpr int WEATHER_BLENDING_IDX = 1;

  DyanmicWeatherParam() = default;
  DyanmicWeatherParam(const DyanmicWeatherParamInfo& source, const DyanmicWeatherParamInfo& dest, float duration) {
    SetDyanmicWeatherBlend(source, dest, duration);
  }
  void SetDyanmicWeatherBlend(const DyanmicWeatherParamInfo& source, const DyanmicWeatherParamInfo& dest,
                              float duration);
  const DyanmicWeatherParamInfo& BlendingValue() const { return m_blending; }
  bool IsBlending() const { return BaseBlender::IsBlending(WEATHER_BLENDING_IDX); }
  float GetPercent() const { return BaseBlender::GetPercent(WEATHER_BLENDING_IDX); }
  void UpdateWeather(float delta, float percent);

 protected:
  void OnUpdate(int blendIDX, float time, float percent) override;

 private:
  DyanmicWeatherParamInfo m_blendSource, m_blendDest, m_blending;
};

}  // namespace DynamicWeatherSystem
