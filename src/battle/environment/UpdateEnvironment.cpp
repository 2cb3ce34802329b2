/*
 * Sends a level's light, fog, wind and sky to the global shader values. `OnStarted` uploads the
 * light, registers the component, saves the level's own look and then asks for the first weather,
 * which needs that saved look. Each `Update` uploads the light only when a field has changed, then
 * runs the weather, then sends wind and fog unconditionally. Fog set by a weather is therefore
 * uploaded in the same update, its light in the next. A probe writes straight into the registered
 * environment's light fields, and gives them back through `RestoreOriginalInfo`.
 */
#include "battle/environment/UpdateEnvironment.h"

#include "core/GameManager.h"
#include "core/Global.h"
#include "engine/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Sky.h"

#include <cmath>
#include <numbers>

static constexpr Member entryMembers[] = MEMBERS(UpdateEnvironment::DyanmicWeatherParamInfoEntry, key, value, duration);
constinit const struct Type UpdateEnvironment::DyanmicWeatherParamInfoEntry::type =
    StructType<UpdateEnvironment::DyanmicWeatherParamInfoEntry>(entryMembers);

ComponentParts UpdateEnvironment::Parts() {
  static constexpr Member fields[] =
      MEMBERS(UpdateEnvironment, lightmapAddIntensity, lowLightmapAddIntensity, lowerColor, lowerIntensity, upperColor,
              upperIntensity, highSpecIntensity, lowSpecIntensity, envRimIntensity, dynamicShadowTransparent,
              lightmapShadowTransparent, FXintensity, EnvCubeTheta, globalFogDensity, lowSpecFogDensity,
              atmosphereHeight, vfColGradBase, vfColGradDelta, lowSpecFogColor, lowspecFogDistTweak, vfRampParams,
              groundLevel, windForce, windVelocity, dynamicWeather, enableRandomWeather, weatherExchangeInterval,
              curWeatherType, weatherParamInfoEntrys);
  return {fields};
}

// ---- Life

void UpdateEnvironment::OnStarted() {
  // The result doesn't matter here. The call fills `applied_`, which `UpdateVariables` reads
  // instead of the fields, so without it the defaults would be uploaded.
  CheckDirty();
  UpdateVariables();
  Register();
  // Must come before the next two calls: `ResetWeatherInfo` builds its weather from `original_`.
  SaveOriginalInfo();
  ResetWeatherInfo();
  UpdateWeatherInfo(WeatherParamsType::None, true);
  RenderState().globals.Set("_ProjectedShadowIntensity", lightmapShadowTransparent);
}

void UpdateEnvironment::Update() {
  if (CheckDirty()) UpdateVariables();
  UpdateWeatehr(Time().delta);
  DoWindUpdate();
  UpdateFog();
}

// The keyword is global, so it is switched off while this is disabled and comes back only if rain
// was the last weather handed over.
void UpdateEnvironment::OnEnabled() { SetKeyword("WEATHER_RAIN", shownWeather_ == WeatherParamsType::Rain); }
void UpdateEnvironment::OnDisabled() { SetKeyword("WEATHER_RAIN", false); }

void UpdateEnvironment::OnDestroyed() {
  RenderState().globals.Set("_ProjectedShadowIntensity", 1.f);
  // `sky_` is the copy made by `currentSkyMaterial`, so it belongs to this component and goes with
  // it.
  Destroy(Ref<Asset>(sky_));
  Unregister();
}

// Others find it with the game manager.
void UpdateEnvironment::Register() {
  if (Global::GameManager()) Global::GameManager()->SetData<UpdateEnvironment>(this);
}

// A newer one stays, with its light and fog.
void UpdateEnvironment::Unregister() {
  if (!Global::GameManager() || Global::GameManager()->GetData<UpdateEnvironment>() != Ref<UpdateEnvironment>(this)) {
    return;
  }
  Global::GameManager()->SetData<UpdateEnvironment>(nullptr);
  for (const char* name :
       {"_LMAdd", "_LMAddLS", "_AmbientInfo", "_LowerColor", "_UpperColor", "_LowerLowSpecColor", "_UpperLowSpecColor",
        "_EnvironmentRimColor", "_FXGlobalIntensity", "_EnvironmentTheta", "_fogInfo", "_windForce", "_windValocity"}) {
    RenderState().globals.Remove(name);
  }
}

// ---- Light, fog and wind

bool UpdateEnvironment::CheckDirty() {
  // Narrows the comparison to the light fields. Changes to fog, wind or weather settings don't
  // count, as those are sent without this check.
  const SceneLighting& wanted = *this;
  if (applied_ == wanted) return false;
  applied_ = wanted;
  return true;
}

// Squares each colour channel before scaling it, and puts the intensity in w in place of the
// colour's alpha. A channel of 0.5 at intensity 2 gives 0.25 * 2 = 0.5. The high and low quality
// colours differ only in the last factor, so a `highSpecIntensity` of 0 makes the first pair
// black.
void UpdateEnvironment::UpdateVariables() const {
  const SceneLighting& light = applied_;
  const auto squared = [](const Color& color, float intensity) {
    return glm::vec4(color.r * color.r, color.g * color.g, color.b * color.b, 1) * intensity;
  };
  const glm::vec4 lower = squared(light.lowerColor, light.lowerIntensity),
                  upper = squared(light.upperColor, light.upperIntensity);
  ShaderValues& globals = RenderState().globals;
  globals.Set("_LMAdd", light.lightmapAddIntensity);
  globals.Set("_LMAddLS", light.lowLightmapAddIntensity);
  // The upper intensity comes first here, in x, and the lower one in y.
  globals.Set("_AmbientInfo", glm::vec4(light.upperIntensity, light.lowerIntensity, light.dynamicShadowTransparent,
                                        light.lightmapShadowTransparent));
  globals.Set("_LowerColor", lower * light.highSpecIntensity);
  globals.Set("_UpperColor", upper * light.highSpecIntensity);
  globals.Set("_LowerLowSpecColor", lower * light.lowSpecIntensity);
  globals.Set("_UpperLowSpecColor", upper * light.lowSpecIntensity);
  globals.Set("_EnvironmentRimColor", upper * light.lowSpecIntensity * light.envRimIntensity * 0.2f);
  globals.Set("_FXGlobalIntensity", light.FXintensity);
  globals.Set("_EnvironmentTheta", light.EnvCubeTheta * (std::numbers::pi_v<float> / 180));
}

void UpdateEnvironment::DoWindUpdate() const {
  RenderState().globals.Set("_windForce", windForce);
  RenderState().globals.Set("_windValocity", windVelocity);
}

void UpdateEnvironment::UpdateFog() const {
  const Ref<Camera> camera = Camera::Main();
  // Without a main camera the eye counts as being at height 0. The lower limit keeps the divisions
  // below finite for a weather whose fog height is 0.
  const float eye = camera ? camera->Host()->Position().y : 0, height = std::max(atmosphereHeight, 0.01f);
  ShaderValues& globals = RenderState().globals;
  // x is the density at the camera's height. With density 100, ground 0, height 10 and the eye at
  // 10 it is 0.01 * e^-1 / ln 2, about 0.0053; below the ground the exponent turns positive and
  // the fog thickens. Dividing by ln 2 turns an exponent of e into one of 2. The ramp is squared,
  // so 0.3 is sent as 0.09.
  globals.Set("_fogInfo", glm::vec4(globalFogDensity * 0.0001f * std::exp(-(eye - groundLevel) / height) /
                                        std::numbers::ln2_v<float>,
                                    1 / height, vfRampParams * vfRampParams, lowSpecFogDensity * 0.01f));
  globals.SetColor("_vfColGradBase", vfColGradBase);
  globals.SetColor("_vfColGradDelta", vfColGradDelta);
  globals.SetColor("_fogColor_lowSpec", lowSpecFogColor);
  globals.Set("_fotDistTweak_lowSpec", lowspecFogDistTweak);
}

// ---- The sky, and the way back

Ref<Material> UpdateEnvironment::currentSkyMaterial() {
  // The first call copies the scene's sky material and puts the copy in its place, so later tints
  // don't alter the shared one. Later calls return that same copy.
  if (!sky_) SetSkyMaterial(sky_ = CopyMaterial(SkyMaterial()));
  return sky_;
}

// Each assignment takes only the matching base part of this component. Calling it again replaces
// the saved look with whatever the fields hold then, values from a weather or a probe included.
void UpdateEnvironment::SaveOriginalInfo() {
  original_.lighting = *this;
  original_.fog = *this;
  original_.skyColor = currentSkyMaterial()->values.GetColor("_Tint");
  original_.skyFogHeight = currentSkyMaterial()->values.Get("_FogHeight", original_.skyFogHeight);
}

// Only fields and sky are written, and `applied_` is left alone, so the next `CheckDirty` sees the
// difference and uploads the light. Wind and the wanted weather stay as they are.
void UpdateEnvironment::RestoreOriginalInfo() {
  static_cast<SceneLighting&>(*this) = original_.lighting;
  static_cast<SceneFog&>(*this) = original_.fog;
  currentSkyMaterial()->values.SetColor("_Tint", original_.skyColor);
  currentSkyMaterial()->values.Set("_FogHeight", original_.skyFogHeight);
}

// ---- Another light for a while

ComponentParts ProbeEnvironment::Parts() {
  static constexpr Member fields[] =
      MEMBERS(ProbeEnvironment, lowLightmapAddIntensity, lowerColor, lowerIntensity, upperColor, upperIntensity,
              lowSpecIntensity, envRimIntensity, dynamicShadowTransparent, lightmapShadowTransparent, FXintensity,
              EnvironmentRotation);
  return {fields};
}

// Looked up for each use and not kept, because the registered environment can be replaced or
// cleared.
static Ref<UpdateEnvironment> CurrentEnvironment() {
  return Global::GameManager() ? Global::GameManager()->GetData<UpdateEnvironment>() : nullptr;
}

// Overwrites just the `ProbeLighting` part of the level, so `lightmapAddIntensity`,
// `highSpecIntensity` and `EnvCubeTheta` keep the level's values. The shaders follow at the
// level's next check, but the rotation is sent at once, even without a level: 90 degrees as pi /
// 2.
void ProbeEnvironment::SetEnvironmentInfo() {
  RenderState().globals.Set("_EnvironmentRotation", EnvironmentRotation * (std::numbers::pi_v<float> / 180));
  if (const Ref<UpdateEnvironment> level = CurrentEnvironment()) static_cast<ProbeLighting&>(*level) = *this;
}

// Brings back what `SaveOriginalInfo` stored, fog and sky too, and not what the fields held when
// the probe was enabled.
void ProbeEnvironment::OnDisabled() {
  if (const Ref<UpdateEnvironment> level = CurrentEnvironment()) level->RestoreOriginalInfo();
}
