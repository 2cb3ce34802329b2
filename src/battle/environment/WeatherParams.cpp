/*
 * Describes the weather kinds and their parameters to the engine's type system, mixes two
 * parameter sets, and supplies ready-made looks for levels that lack an entry of their own.
 */
#include "battle/environment/WeatherParams.h"

#include <array>
#include <bit>

using namespace DynamicWeatherSystem;

// The numbers must match the enum.
static constexpr Enumerator weathers[] = {{"None", 0}, {"Rain", 1}, {"Snow", 2}, {"Firefly", 3}};
constinit const Type TypeFor<WeatherParamsType>::type = EnumType<WeatherParamsType>(weathers);

static constexpr Member members[] =
    MEMBERS(DyanmicWeatherParamInfo, m_highLightmapIntensity, m_lowLightmapIntensity, m_skyColor, m_skyFogHeight,
            m_fogColor, m_lowSpecFogColor, m_deltaFogColor, m_fogHeight, m_fogDensity, m_lowspecFogDensity,
            m_lowspecFogDistTweak, m_rampParams, m_thunderTime, m_noiseColor, m_noiseFactor);
constinit const Type DyanmicWeatherParamInfo::type = StructType<DyanmicWeatherParamInfo>(members);

DyanmicWeatherParamInfo DyanmicWeatherParamInfo::GetBlending(float percent, const DyanmicWeatherParamInfo& source,
                                                             const DyanmicWeatherParamInfo& dest) {
  if (percent <= 0) return source;
  if (percent >= 1) return dest;
  // It is made of numbers alone.
  using Numbers = std::array<float, sizeof(DyanmicWeatherParamInfo) / sizeof(float)>;
  // Mixes all fields in one loop by viewing the set as floats: a density going from 0.4 to 0.8 is
  // 0.5 at a share of 0.25. New fields must consist of floats. An `int32_t` would still compile,
  // having the same size, but its bits would be mixed as if they were a float.
  auto blended = std::bit_cast<Numbers>(source);
  const auto goal = std::bit_cast<Numbers>(dest);
  for (std::size_t i = 0; i < blended.size(); ++i) blended[i] = LerpUnclamped(blended[i], goal[i], percent);
  auto set = std::bit_cast<DyanmicWeatherParamInfo>(blended);
  // An interval can't be mixed when 0 means none: a tenth of the way from 0 to 1 would give
  // chances every 0.1 seconds, far more thunder than the goal has.
  set.m_thunderTime = dest.m_thunderTime;
  return set;
}

// Starts from the defaults and sets only what differs, so `None` and unknown values come back as
// plain defaults. Fireflies keep a fog density of 0 and the grey colours.
DyanmicWeatherParamInfo UtilDyanmicWeatherParamInfo::MakeDyanmicWeatherParamInfo(WeatherParamsType type) {
  DyanmicWeatherParamInfo set;
  if (type == WeatherParamsType::Rain) {
    set.m_highLightmapIntensity = set.m_lowLightmapIntensity = -0.7f;
    set.m_fogColor = set.m_lowSpecFogColor = {136 / 255.f, 173 / 255.f, 223 / 255.f, 1};
    set.m_deltaFogColor = Color{0, 0, 1, 1} * 0.7f;
    set.m_fogHeight = 15, set.m_fogDensity = 0.65f, set.m_lowspecFogDensity = 0.4f;
    set.m_rampParams = 0.3f;
    set.m_thunderTime = 1;
  } else if (type == WeatherParamsType::Snow) {
    set.m_highLightmapIntensity = set.m_lowLightmapIntensity = -0.6f;
    set.m_fogColor = set.m_lowSpecFogColor = {199 / 255.f, 199 / 255.f, 199 / 255.f, 1};
    set.m_deltaFogColor = Color{1, 1, 1, 1} * 0.8f;
    set.m_fogHeight = 15, set.m_fogDensity = 0.8f, set.m_lowspecFogDensity = 0.6f;
    set.m_rampParams = 0.2f;
    set.m_noiseColor = {186 / 255.f, 226 / 255.f, 1, 1};
    set.m_noiseFactor = 0.45f;
  } else if (type == WeatherParamsType::Firefly) {
    set.m_fogHeight = 30;
    set.m_rampParams = 0.2f;
  }
  return set;
}
