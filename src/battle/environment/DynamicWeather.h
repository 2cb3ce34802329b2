#pragma once
#include "battle/environment/HDROutput.h"
#include "battle/environment/WeatherBlend.h"
#include "engine/Sound.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/ParticleRenderer.h"
#include "engine/graphics/ParticleSystem.h"

namespace DynamicWeatherSystem {

// Shows the weather of a level: what falls around the camera, its sound, and thunder, which overexposes the picture. It
// only shows: UpdateEnvironment decides on the weather, and takes light and fog from here while one turns into another.
class DynamicWeather : public Component {
 public:
  // An effect, and the sound that belongs to it.
  struct ParticleInfo {
    WeatherParamsType type = WeatherParamsType::None;
    Ref<ParticleSystem> particle;
    Ref<AudioClip> audioClip;
  };

  int m_particleMaxCount = 5000;
  Vector3 m_particleCenter{0, 25, 0}, m_particleBox{20, 1, 20};
  std::vector<ParticleInfo> m_particles;
  Ref<AudioClip> m_thunderAudioClip;
  bool m_isEnableSphereCollider = true;  // off: it stays with the camera in every frame

  // The present light and fog.
  DyanmicWeatherParamInfo m_paramInfo;

  // Changes the weather within so many seconds; 0 is at once. The weather that is there already goes on.
  void SetWeatherParam(WeatherParamsType type, const DyanmicWeatherParamInfo& dest, float duration);
  void SetWeatherParamWithType(WeatherParamsType type, float duration) {
    SetWeatherParam(type, UtilDyanmicWeatherParamInfo::MakeDyanmicWeatherParamInfo(type), duration);
  }
  // Where drops reach the ground, and fireflies fly.
  void SetPositionInfo(float rainDropHeight) { rainDropHeight_ = rainDropHeight; }
  bool IsBlending() const { return blender_.IsBlending(); }
  float GetWeatherBlenderPercent() const { return blender_.GetPercent(); }
  bool IsWeatherEffect(WeatherParamsType type) const;
  bool IsWeatherNotEffect() const;
  static Ref<Light> GetCurrentDirectionalLight();  // of those that light the scenery

  void Initialize();
  void UpdateBoxCollider();

  static ComponentParts Parts();
  void OnEnabled() override { Initialize(); }
  void OnDisabled() override;
  void Update() override;

 private:
  // Places in the list of effects; -1 is none.
  int FindParticle(WeatherParamsType type) const;
  void SwitchOn(int effect);
  void SwitchOff(int effect);
  void Show(int effect, float share);  // fewer particles, fainter, and more quietly
  float ShareOf(WeatherParamsType type) const;
  static void PlaySound(const Ref<AudioClip>& clip, const Ref<SceneObject>& target, float delay, bool loop);

  void FollowCamera();
  void UpdateWeather(float delta);
  void UpdateThunder(float delta);
  void UpdateMainThunder(float delta);
  void UpdateSubThunder(float delta);
  void FindOutput();
  void Flash(float added);

  int current_ = -1, previous_ = -1;  // which fades out, unless they are the same
  DyanmicWeatherParam blender_;
  Ref<SceneObject> rainDrops_;
  float rainDropHeight_ = 1000;

  EventTimer nextThunder_, flashes_, nextFlash_;
  float addedExposure_ = 0;  // while it flashes
  Ref<HDROutput> output_;
};

}  // namespace DynamicWeatherSystem
