/*
 * Shows one weather at a time around the camera and fades from one to the next. SetWeatherParam()
 * starts a change, and Update() then carries it on frame by frame until the old effect is switched
 * off. The state shared by nearly all methods is a pair of indices into m_particles, current_ and
 * previous_, where -1 means no effect: they differ only while one weather gives way to another.
 * The blender supplies the progress, from which come particle counts, opacity, volume and the
 * wetness and snow given to the shaders.
 */
#include "battle/environment/DynamicWeather.h"

#include "core/SoundObject.h"
#include "engine/Log.h"
#include "engine/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Sky.h"
#include "engine/physics/Collider.h"

#include <algorithm>
#include <cmath>

using DynamicWeatherSystem::DynamicWeather;

static constexpr Member effectMembers[] = MEMBERS(DynamicWeather::ParticleInfo, type, particle, audioClip);
// C++ wants a specialisation declared before its first use, so this stands ahead of Parts(), whose
// list includes the container of these structs.
template <>
struct TypeFor<DynamicWeather::ParticleInfo> {
  static constexpr Type type = StructType<DynamicWeather::ParticleInfo>(effectMembers);
};

namespace DynamicWeatherSystem {

ComponentParts DynamicWeather::Parts() {
  static constexpr Member fields[] = MEMBERS(DynamicWeather, m_particleMaxCount, m_particleCenter, m_particleBox,
                                             m_particles, m_thunderAudioClip, m_isEnableSphereCollider);
  return {fields};
}

void DynamicWeather::Initialize() {
  for (const ParticleInfo& effect : m_particles) SetActive(effect.particle, false);
  SwitchOn(current_);  // it was only switched off for a while
  UpdateBoxCollider();
}

void DynamicWeather::UpdateBoxCollider() {
  const Ref<BoxCollider> box = Host()->GetOrAdd<BoxCollider>();
  box->size = m_particleBox;
  box->center = m_particleCenter;
  box->isTrigger = true;
  box->Changed();
  // Looks among all particle systems below the rain effect for the one tagged as drops, and
  // remembers its object so that FollowCamera() can set its height. Without rain or such a tag,
  // rainDrops_ stays as it was.
  const int rain = FindParticle(WeatherParamsType::Rain);
  if (rain < 0) return;
  const auto drops =
      m_particles[static_cast<std::size_t>(rain)].particle->Host()->GetAllBelow<ParticleSystem>(Visit::All);
  const auto found = std::ranges::find(drops, "DynamicWeatherRainDrop",
                                       [](const Ref<ParticleSystem>& one) { return one->Host()->Tag(); });
  if (found != drops.end()) rainDrops_ = (*found)->Host();
}

void DynamicWeather::OnDisabled() {
  Flash(0);
  // These values belong to the whole renderer, so they would go on wetting the ground after the
  // weather has gone.
  RenderState().globals.Remove("_weatherOnGround");
  SetKeyword("WEATHERED", false);
}

Ref<Light> DynamicWeather::GetCurrentDirectionalLight() {
  constexpr std::uint32_t scenery = 1u << 13;
  // The first directional light whose layer mask has bit 13 (8192) set is taken; with none, the
  // result is null.
  for (const Ref<Light>& light : FindAllInScenes<Light>()) {
    if (light->kind == LightKind::Directional && (light->layers & scenery)) return light;
  }
  return nullptr;
}

// ---- The effects

int DynamicWeather::FindParticle(WeatherParamsType type) const {
  // An index found here has a particle, which the other methods rely on when they use it
  // unchecked. Of two entries with the same type the first wins.
  if (type == WeatherParamsType::None) return -1;
  const auto found = std::ranges::find_if(
      m_particles, [type](const ParticleInfo& effect) { return effect.type == type && effect.particle; });
  return found == m_particles.end() ? -1 : static_cast<int>(found - m_particles.begin());
}

bool DynamicWeather::IsWeatherEffect(WeatherParamsType type) const {
  // During a fade the outgoing weather still counts: from rain to snow this says rain until the
  // fade ends. Coming from no weather, the new one counts at once; going to none, nothing does.
  const int shown = previous_ >= 0 ? previous_ : current_;
  return current_ >= 0 && m_particles[static_cast<std::size_t>(shown)].type == type;
}

bool DynamicWeather::IsWeatherNotEffect() const { return current_ < 0; }

void DynamicWeather::SwitchOn(int effect) {
  if (effect < 0) return;
  const ParticleInfo& info = m_particles[static_cast<std::size_t>(effect)];
  SetActive(info.particle, true);
  if (info.audioClip) PlaySound(info.audioClip, info.particle->Host(), 1, true);
}

void DynamicWeather::SwitchOff(int effect) {
  if (effect >= 0) SetActive(m_particles[static_cast<std::size_t>(effect)].particle, false);
}

void DynamicWeather::Show(int effect, float share) {
  if (effect < 0) return;
  const Ref<SceneObject> host = m_particles[static_cast<std::size_t>(effect)].particle->Host();
  for (const Ref<ParticleSystem>& particles : host->GetAllBelow<ParticleSystem>(Visit::All)) {
    // The count is cut to a whole number: a share of 0.5 of 101 gives 50. Opacity and volume
    // follow the same share, the opacity only where the first material has a _MainColor.
    particles->maxParticles = static_cast<int>(share * static_cast<float>(m_particleMaxCount));
    const Ref<ParticleRenderer> renderer = particles->Host()->Get<ParticleRenderer>();
    const Ref<Material> material =
        renderer && !renderer->sharedMaterials.empty() ? renderer->sharedMaterials[0] : Ref<Material>();
    if (!material || !material->values.Find("_MainColor")) continue;
    Color color = material->values.GetColor("_MainColor");
    color.a = share;
    material->values.SetColor("_MainColor", color);
  }
  if (const Ref<AudioSource> source = host->Get<AudioSource>()) source->volume = share;
}

void DynamicWeather::SetWeatherParam(WeatherParamsType type, const DyanmicWeatherParamInfo& dest, float duration) {
  if (m_particles.empty() || type >= WeatherParamsType::Count) return;
  // At most two effects run together. If rain is giving way to snow when fireflies are ordered,
  // rain stops here and snow becomes the outgoing one.
  if (previous_ != current_) SwitchOff(previous_);  // what was still fading out makes room
  previous_ = current_;
  current_ = FindParticle(type);
  if (current_ != previous_) SwitchOn(current_);
  if (duration > 0) {
    if (current_ != previous_) Show(current_, 0);
    // The blend starts from m_paramInfo, which holds the last mixed values if an earlier fade is
    // cut short, so the parameters don't jump.
    blender_.SetDyanmicWeatherBlend(m_paramInfo, dest, duration);
  } else {
    blender_.Init();
    m_paramInfo = dest;
    // Without a duration both indices become equal at once, and the exchange hands the old one to
    // SwitchOff(), which ignores -1.
    if (current_ != previous_) SwitchOff(std::exchange(previous_, current_));
    Show(current_, 1);
  }
  nextThunder_.SetTimer(dest.m_thunderTime, 0);
  flashes_.ClearTimer();
  nextFlash_.ClearTimer();
  Flash(0);
}

void DynamicWeather::Update() {
  FindOutput();
  FollowCamera();
  UpdateWeather(Time().delta);
  UpdateThunder(Time().delta);
}

// Far from it the effects are seen by nobody.
void DynamicWeather::FollowCamera() {
  const Ref<Camera> camera = Camera::Main();
  const Vector3 eye = camera ? camera->Host()->Position() : Vector3{1000, 1000, 1000};
  // With a box 40 by 60 wide the reach is 15: a camera 10 away on the level leaves the effects
  // where they are, at 15 they jump to 15 above it. With m_isEnableSphereCollider off they follow
  // in every frame.
  const float reach = 0.25f * std::max(m_particleBox.x, m_particleBox.z);
  const Vector3 here = Host()->Position();
  if (std::hypot(eye.x - here.x, eye.z - here.z) >= reach || !m_isEnableSphereCollider) {
    Host()->SetPosition({eye.x, eye.y + reach, eye.z});
  }
  // Done after the move above, it keeps x and z and replaces only the height.
  const auto lay = [this](const Ref<SceneObject>& object) {
    const Vector3 place = object->Position();
    object->SetPosition({place.x, rainDropHeight_, place.z});
  };
  if (rainDrops_) lay(rainDrops_);
  const int fireflies = FindParticle(WeatherParamsType::Firefly);
  if (fireflies >= 0) lay(m_particles[static_cast<std::size_t>(fireflies)].particle->Host());
}

void DynamicWeather::UpdateWeather(float delta) {
  // The blender advances first, so that the values, the shares and the end of the fade below all
  // belong to this frame.
  blender_.Update(delta);
  if (blender_.IsBlending()) {
    m_paramInfo = blender_.BlendingValue();
    const float percent = blender_.GetPercent();
    if (current_ != previous_) {
      Show(current_, percent);
      Show(previous_, 1 - percent);
    }
  } else if (current_ != previous_) {
    SwitchOff(std::exchange(previous_, current_));
  }
  // Read after the indices have settled: 30 percent of the way from rain to snow, wet is 0.7 and
  // snow 0.3; once the fade is over, 0 and 1.
  const float wet = ShareOf(WeatherParamsType::Rain), snow = ShareOf(WeatherParamsType::Snow);
  RenderState().globals.Set("_weatherOnGround", glm::vec4(wet, snow, 0, 0));
  SetKeyword("WEATHERED", wet > 0 || snow > 0);  // the ground is most of the picture: clear days needn't pay for it
}

// How much of a weather there is.
float DynamicWeather::ShareOf(WeatherParamsType type) const {
  const int effect = FindParticle(type);
  if (effect < 0 || (effect != current_ && effect != previous_)) return 0;
  // Equal indices mean full strength, even while the parameters blend within the same weather.
  if (current_ == previous_) return 1;
  return effect == current_ ? blender_.GetPercent() : 1 - blender_.GetPercent();
}

void DynamicWeather::PlaySound(const Ref<AudioClip>& clip, const Ref<SceneObject>& target, float delay, bool loop) {
  if (!clip) return LogError("Can't Find Sound Resource~!!");
  if (!target) return LogError("Can't Find target Object~!!");
  const Ref<AudioSource> source = target->GetOrAdd<AudioSource>();
  target->GetOrAdd<SoundObject>()->SetAudioMixerGroup(AudioMixerGroupType::Effect);
  // A single sound leaves the source's clip and loop setting alone; a loop takes the source over,
  // replacing its clip.
  if (!loop) return source->PlayOneShot(clip, 1, delay);
  source->clip = clip;
  source->loop = true;
  source->playOnAwake = false;
  source->PlayDelayed(delay);
}

}  // namespace DynamicWeatherSystem
