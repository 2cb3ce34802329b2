#pragma once
#include "battle/environment/DynamicWeather.h"

// The light of a place within a level.
struct ProbeLighting {
  float lowLightmapAddIntensity = 0;                     // below 0 the sun hides, in low quality
  Color lowerColor{1, 1, 1, 1}, upperColor{1, 1, 1, 1};  // of the light that comes from everywhere
  float lowerIntensity = 1, upperIntensity = 1;
  float lowSpecIntensity = 1;  // of both, in low quality
  float envRimIntensity = 0.5f;
  float dynamicShadowTransparent = 0.3f, lightmapShadowTransparent = 0.6f;
  float FXintensity = 1;

  bool operator==(const ProbeLighting&) const = default;
};

// How a level lights its scenery. Shaders have the values of the last check for changes.
struct SceneLighting : ProbeLighting {
  float lightmapAddIntensity = 0, highSpecIntensity = 0;  // as in low quality
  float EnvCubeTheta = 0;                                 // degrees: turns the sky

  bool operator==(const SceneLighting&) const = default;
};

// Fog that lies on the ground and grows thinner upwards.
struct SceneFog {
  float globalFogDensity = 0, lowSpecFogDensity = 0;
  float atmosphereHeight = 1;  // metres in which it loses two thirds
  Color vfColGradBase{0, 0, 0, 1}, vfColGradDelta{0, 0, 0, 1}, lowSpecFogColor{0, 0, 0, 1};
  float lowspecFogDistTweak = 40;
  float vfRampParams = 0;
};

// Light, fog, wind and sky of a level, and its weather. Others may change the fields at any time, and find the present
// one with `GameManager::GetData`.
class UpdateEnvironment : public Component, public SceneLighting, public SceneFog {
 public:
  using WeatherParamsType = DynamicWeatherSystem::WeatherParamsType;
  using DyanmicWeatherParamInfo = DynamicWeatherSystem::DyanmicWeatherParamInfo;

  // What a weather looks like here, and how long it takes to come.
  struct DyanmicWeatherParamInfoEntry {
    WeatherParamsType key = WeatherParamsType::None;
    DyanmicWeatherParamInfo value;
    float duration = 10;
    static const struct Type type;
  };

  float groundLevel = 0;
  float windForce = 0, windVelocity = 0;

  Ref<DynamicWeatherSystem::DynamicWeather> dynamicWeather;  // else that of a child
  bool enableRandomWeather = false;                          // any kind, not only that of the first entry
  float weatherExchangeInterval = 30;
  WeatherParamsType curWeatherType = WeatherParamsType::None;  // that is wanted
  std::vector<DyanmicWeatherParamInfoEntry> weatherParamInfoEntrys;

  // The level's own copy, for whoever paints the sky.
  Ref<Material> currentSkyMaterial();
  void SaveOriginalInfo();
  void RestoreOriginalInfo();

  // The weather from now on. With the settings of the battle, those may fix another one.
  void UpdateWeatherInfo(WeatherParamsType type, bool hasTableSetting);
  bool GetWeatherParamInfo(WeatherParamsType type, DyanmicWeatherParamInfo& set, float& duration) const;
  float GetDefaultWeatherBlendedDuration() const;
  WeatherParamsType GetDefaultWeatherParamType() const;

  static ComponentParts Parts();
  void OnEnabled() override;
  void OnStarted() override;
  void OnDisabled() override;
  void OnDestroyed() override;
  void Update() override;

 private:
  void Register();
  void Unregister();
  bool CheckDirty();
  void UpdateVariables() const;
  void DoWindUpdate() const;
  void UpdateFog() const;

  void ResetWeatherInfo();
  void UpdateWeatehr(float delta);
  void HandOver();
  void UpdateSchedule(float delta);
  DyanmicWeatherParamInfo OriginalWeather() const;
  void TakeWeather(const DyanmicWeatherParamInfo& weather);

  SceneLighting applied_;
  Ref<Material> sky_;
  struct Original {
    SceneLighting lighting;
    SceneFog fog;
    Color skyColor = DyanmicWeatherParamInfo::kGrey;
    float skyFogHeight = 0.6f;
  } original_;

  WeatherParamsType shownWeather_ = WeatherParamsType::None;  // that the weather component was told of
  float untilExchange_ = 30, exchangeTime_ = 0;               // 0: the weather stays
};

// Lights the present level in its own way while it is enabled.
class ProbeEnvironment : public Component, public ProbeLighting {
 public:
  float EnvironmentRotation = 0;  // degrees: turns the sky, and leaves it so
  void SetEnvironmentInfo();

  static ComponentParts Parts();
  void OnEnabled() override { SetEnvironmentInfo(); }
  void OnDisabled() override;
};
