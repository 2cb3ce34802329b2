/*
 * Decides which weather a level shows and carries its look into the environment's fields.
 * `curWeatherType` is the wanted weather and `shownWeather_` the one last handed over; the
 * schedule and outside callers change only the first, and `UpdateWeatehr` reacts to the
 * difference. While the weather component blends, its values are copied into the light and fog
 * fields. Having no weather means going back to the look kept by `SaveOriginalInfo`, which must
 * therefore have run before.
 */
#include "battle/environment/UpdateEnvironment.h"
#include "battle/environment/WeatherRandom.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/LevelSetting.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Sky.h"

#include <algorithm>

using DynamicWeatherSystem::DynamicWeather;
using DynamicWeatherSystem::RandomMath;

// The weather that a level shows, and when it changes.

// A weather begins with the level's own look.
void UpdateEnvironment::ResetWeatherInfo() {
  if (!dynamicWeather) dynamicWeather = Host()->GetBelow<DynamicWeather>();
  if (dynamicWeather) dynamicWeather->m_paramInfo = OriginalWeather();
}

// Restarts the schedule's clock. With the table setting the first wait is only a quarter to half
// of the interval, 7.5 to 15 seconds for 30. An interval of 0 or less leaves the weather fixed.
void UpdateEnvironment::UpdateWeatherInfo(WeatherParamsType type, bool hasTableSetting) {
  curWeatherType = type;
  exchangeTime_ = 0;
  untilExchange_ = weatherExchangeInterval;
  if (!hasTableSetting) return;
  if (weatherExchangeInterval > 0) {
    untilExchange_ =
        static_cast<float>(RandomMath::GetRandomDouble(0.25 * weatherExchangeInterval, 0.5 * weatherExchangeInterval));
  }
  if (!Global::GameManager()) return;
  const int rainfall = Global::GameManager()->GetData<IngameSetting>()->RainfallValue;
  // 1 to 3 are the numbers of rain, snow and fireflies; other values leave the requested type and
  // its schedule in place.
  if (rainfall < 1 || rainfall > 3) return;
  curWeatherType = static_cast<WeatherParamsType>(rainfall);
  // Stops `UpdateSchedule`, so this weather stays until it is set anew.
  untilExchange_ = 0;
}

void UpdateEnvironment::UpdateWeatehr(float delta) {
  if (!dynamicWeather) return;
  const auto level = Global::GameManager() ? Global::GameManager()->GetData<LevelSetting>() : nullptr;
  dynamicWeather->SetPositionInfo(level ? level->groundEffectHeight : 0);
  // Runs before the comparison, so a weather drawn now is handed over in the same update.
  UpdateSchedule(delta);
  if (curWeatherType != shownWeather_) HandOver();
  // Outside a blend the fields are left alone, so that changes made by others, such as a probe,
  // last.
  if (dynamicWeather->IsBlending()) TakeWeather(dynamicWeather->m_paramInfo);
}

// Finds the look in one of three places: the saved one for no weather, the level's entry, or the
// ready-made set. In the last case `duration` is still 10, because `GetWeatherParamInfo` fills it
// in even when it returns false.
void UpdateEnvironment::HandOver() {
  DyanmicWeatherParamInfo weather;
  float duration = 0;
  if (curWeatherType == WeatherParamsType::None) {
    weather = OriginalWeather();
    duration = GetDefaultWeatherBlendedDuration();
  } else if (!GetWeatherParamInfo(curWeatherType, weather, duration)) {
    weather = DynamicWeatherSystem::UtilDyanmicWeatherParamInfo::MakeDyanmicWeatherParamInfo(curWeatherType);
  }
  SetKeyword("WEATHER_RAIN", curWeatherType == WeatherParamsType::Rain);
  dynamicWeather->SetWeatherParam(curWeatherType, weather, duration);
  // Without a duration the look is written here at once and doesn't wait for a blend to bring it.
  if (duration <= 0) TakeWeather(weather);
  shownWeather_ = curWeatherType;
}

// One chance in four each time, to and from no weather at all.
void UpdateEnvironment::UpdateSchedule(float delta) {
  if (untilExchange_ <= 0) return;
  exchangeTime_ += delta;
  if (exchangeTime_ < untilExchange_) return;
  exchangeTime_ = 0;
  // Drawn before the chance is taken, so a failed try also starts a new wait. An interval of 30
  // gives waits of 30 to 60 seconds, and with one try in four succeeding a change comes after
  // about three minutes on average.
  untilExchange_ = weatherExchangeInterval + static_cast<float>(RandomMath::GetRandomDouble(30));
  if (RandomMath::GetRandomInt(4) != 0) return;
  if (curWeatherType != WeatherParamsType::None) {
    curWeatherType = WeatherParamsType::None;
  } else {
    // The draw runs from 0 to 3 and 0 is `None`, so even a successful try can leave the level
    // without weather.
    curWeatherType = enableRandomWeather ? static_cast<WeatherParamsType>(RandomMath::GetRandomInt(4))
                                         : GetDefaultWeatherParamType();
  }
}

// ---- Light and fog as a weather has them, and back

UpdateEnvironment::DyanmicWeatherParamInfo UpdateEnvironment::OriginalWeather() const {
  // Thunder and noise keep their defaults, so going back to the level's own look also ends the
  // thunder.
  DyanmicWeatherParamInfo weather;
  weather.m_highLightmapIntensity = original_.lighting.lightmapAddIntensity;
  weather.m_lowLightmapIntensity = original_.lighting.lowLightmapAddIntensity;
  weather.m_skyColor = original_.skyColor;
  weather.m_skyFogHeight = original_.skyFogHeight;
  weather.m_fogColor = original_.fog.vfColGradBase;
  weather.m_lowSpecFogColor = original_.fog.lowSpecFogColor;
  weather.m_deltaFogColor = original_.fog.vfColGradDelta;
  weather.m_fogHeight = original_.fog.atmosphereHeight;
  weather.m_fogDensity = original_.fog.globalFogDensity;
  weather.m_lowspecFogDensity = original_.fog.lowSpecFogDensity;
  weather.m_lowspecFogDistTweak = original_.fog.lowspecFogDistTweak;
  weather.m_rampParams = original_.fog.vfRampParams;
  return weather;
}

// The counterpart of `OriginalWeather` for light and fog. A field added here must be added there
// as well, or it won't return when the weather ends.
void UpdateEnvironment::TakeWeather(const DyanmicWeatherParamInfo& weather) {
  lightmapAddIntensity = weather.m_highLightmapIntensity;
  lowLightmapAddIntensity = weather.m_lowLightmapIntensity;
  vfColGradBase = weather.m_fogColor;
  lowSpecFogColor = weather.m_lowSpecFogColor;
  vfColGradDelta = weather.m_deltaFogColor;
  atmosphereHeight = weather.m_fogHeight;
  globalFogDensity = weather.m_fogDensity;
  lowSpecFogDensity = weather.m_lowspecFogDensity;
  lowspecFogDistTweak = weather.m_lowspecFogDistTweak;
  vfRampParams = weather.m_rampParams;
}

// ---- The level's weathers

bool UpdateEnvironment::GetWeatherParamInfo(WeatherParamsType type, DyanmicWeatherParamInfo& set,
                                            float& duration) const {
  // If a kind is listed twice, the first entry counts.
  const auto entry = std::ranges::find(weatherParamInfoEntrys, type, &DyanmicWeatherParamInfoEntry::key);
  const bool isKnown = entry != weatherParamInfoEntrys.end();
  set = isKnown ? entry->value : DyanmicWeatherParamInfo();
  duration = isKnown ? entry->duration : 10;
  return isKnown;
}

// Used when any weather clears: the first entry's time applies, whichever weather is ending.
float UpdateEnvironment::GetDefaultWeatherBlendedDuration() const {
  return weatherParamInfoEntrys.empty() ? 10 : weatherParamInfoEntrys.front().duration;
}

UpdateEnvironment::WeatherParamsType UpdateEnvironment::GetDefaultWeatherParamType() const {
  return weatherParamInfoEntrys.empty() ? WeatherParamsType::None : weatherParamInfoEntrys.front().key;
}
