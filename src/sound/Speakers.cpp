#include "sound/Speakers.h"

#include "engine/AudioListener.h"
#include "engine/World.h"

#include <AL/al.h>
#include <AL/alc.h>

using Engine::AudioClip;
using Engine::AudioSource;

namespace Sound {

class Speakers::Device {
 public:
  Device() : device_(alcOpenDevice(nullptr)) {
    if (!device_) return;
    context_ = alcCreateContext(device_, nullptr);
    alcMakeContextCurrent(context_);
    alDistanceModel(AL_INVERSE_DISTANCE_CLAMPED);
  }
  ~Device() {
    alcMakeContextCurrent(nullptr);
    if (context_) alcDestroyContext(context_);
    if (device_) alcCloseDevice(device_);
  }
  Device(const Device&) = delete;
  bool Exists() const { return context_; }

 private:
  ALCdevice* device_;
  ALCcontext* context_ = nullptr;
};

struct Speakers::Heard {
  const AudioSource* source;
  AudioSource::Sound sound;
};

struct Speakers::Samples {
  explicit Samples(const Ref<AudioClip>& clip) : clip(clip) {
    alGenBuffers(1, &buffer);
    alBufferData(buffer, clip->channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, clip->samples.data(),
                 static_cast<ALsizei>(clip->samples.size() * sizeof(std::int16_t)), clip->rate);
  }
  ~Samples() { alDeleteBuffers(1, &buffer); }
  Samples(const Samples&) = delete;

  Ref<AudioClip> clip;
  ALuint buffer = 0;
};

struct Speakers::Voice {
  Voice(const Samples& samples, const Heard& heard, const Ref<SceneObject>& ears) {
    alGenSources(1, &voice);
    alSourcei(voice, AL_BUFFER, static_cast<ALint>(samples.buffer));
    alSourcei(voice, AL_LOOPING, heard.source->loop && !heard.sound.isOneShot);
    alSourcei(voice, AL_SOURCE_RELATIVE, AL_TRUE);
    alSourcef(voice, AL_REFERENCE_DISTANCE, kFullVolumeDistance);
    Follow(heard, ears);
    alSourcePlay(voice);
  }
  ~Voice() { alDeleteSources(1, &voice); }
  Voice(const Voice&) = delete;

  void Follow(const Heard& heard, const Ref<SceneObject>& ears) const {
    const AudioSource& source = *heard.source;
    alSourcef(voice, AL_GAIN, source.Gain() * heard.sound.volume);
    const Vector3 place = ears ? ears->ToLocal(source.Host()->Position()) * source.spatialBlend : Vector3(0);
    alSource3f(voice, AL_POSITION, place.x, place.y, -place.z);  // the device looks along -z
  }

  static constexpr float kFullVolumeDistance = 12;  // metres from the camera, which follows a few behind its character
  ALuint voice = 0;
};

Speakers::Speakers() = default;
Speakers::~Speakers() {
  voices_.clear();
  samples_.clear();
}

const Speakers::Samples& Speakers::Hold(const Ref<AudioClip>& clip) {
  return samples_.try_emplace(clip.Id(), clip).first->second;
}

// None where no sound has a place, since looking for them costs more than the sounds.
Ref<SceneObject> Speakers::FindEars(const std::map<SoundId, Heard>& heard) {
  if (std::ranges::none_of(heard, [](const auto& each) { return each.second.source->spatialBlend > 0; })) return {};
  for (const Ref<Engine::AudioListener>& listener : FindAllInScenes<Engine::AudioListener>()) {
    if (listener->IsActiveAndEnabled()) return listener->Host();
  }
  return {};
}

void Speakers::Follow() {
  if (!device_) device_ = std::make_unique<Device>();  // who is never heard needs none
  if (!device_->Exists()) return;
  std::map<SoundId, Heard> heard;
  for (const Ref<AudioSource>& source : Engine::World::Current().sounds) {
    if (!source) continue;
    for (const AudioSource::Sound& sound : source->Heard())
      heard.emplace(SoundId(source.Id(), sound.number), Heard{source.Get(), sound});
  }
  std::erase_if(voices_, [&heard](const auto& each) { return !heard.contains(each.first); });
  std::erase_if(samples_, [](const auto& each) { return !each.second.clip; });
  const Ref<SceneObject> ears = FindEars(heard);
  for (const auto& [id, each] : heard) {
    const auto found = voices_.find(id);
    if (found == voices_.end()) {
      voices_.try_emplace(id, Hold(each.sound.clip), each, ears);
    } else {
      found->second.Follow(each, ears);
    }
  }
}

}  // namespace Sound
