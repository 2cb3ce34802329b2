#pragma once
#include "engine/Math.h"

namespace DynamicWeatherSystem {

enum class WeatherParamsType : std::int32_t { None = 0, Rain = 1, Snow = 2, Firefly = 3, Count = 4 };

// What a weather does to the light and the air of a place. Sky and noise only travel with it.
struct DyanmicWeatherParamInfo {
  static constexpr Color kGrey{0.5f, 0.5f, 0.5f, 1};

  float m_highLightmapIntensity = 0, m_lowLightmapIntensity = 0;
  Color m_skyColor = kGrey;
  float m_skyFogHeight = 0.6f;
  Color m_fogColor = kGrey, m_lowSpecFogColor = kGrey, m_deltaFogColor = kGrey;
  float m_fogHeight = 0, m_fogDensity = 0;
  float m_lowspecFogDensity = 0, m_lowspecFogDistTweak = 40;
  float m_rampParams = 0;
  float m_thunderTime = 0;  // seconds between chances of thunder; 0 is none
  Color m_noiseColor = kGrey;
  float m_noiseFactor = 0;

  void ResetParamInfo() { *this = {}; }

  // From `source` at 0 to `dest` at 1. Thunder is that of `dest` as soon as the change is under way.
  static DyanmicWeatherParamInfo GetBlending(float percent, const DyanmicWeatherParamInfo& source,
                                             const DyanmicWeatherParamInfo& dest);
  // For numbers, vectors and colours. Below 0 it leads away from `dest`.
  template <class T>
  static T GetBlending(float percent, const T& source, const T& dest) {
    return LerpUnclamped(source, dest, std::min(percent, 1.0f));
  }

  static const Type type;
};

struct UtilDyanmicWeatherParamInfo {
  // The usual values of a weather, for places that have none of their own.
  static DyanmicWeatherParamInfo MakeDyanmicWeatherParamInfo(WeatherParamsType type);
};

}  // namespace DynamicWeatherSystem

template <>
struct TypeFor<DynamicWeatherSystem::WeatherParamsType> {
  static const Type type;
};
