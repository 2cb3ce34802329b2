#include "sound/Speakers.h"

#include "engine/AudioListener.h"
#include "engine/World.h"

#include <AL/al.h>
#include <AL/alc.h>

using Engine::AudioClip;
using Engine::AudioDecoder;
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

static void GiveSamples(ALuint buffer, const AudioClip& clip, std::span<const std::int16_t> samples) {
  alBufferData(buffer, clip.channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, samples.data(),
               static_cast<ALsizei>(samples.size_bytes()), clip.rate);
}

// A short clip, decoded once for all who play it.
struct Speakers::Samples {
  explicit Samples(const Ref<AudioClip>& clip) : clip(clip) {
    std::vector<std::int16_t> samples(static_cast<std::size_t>(clip->frames * clip->channels));
    AudioDecoder(*clip).Read(samples);
    alGenBuffers(1, &buffer);
    GiveSamples(buffer, *clip, samples);
  }
  ~Samples() { alDeleteBuffers(1, &buffer); }
  Samples(const Samples&) = delete;

  static constexpr double kLongest = 5;  // seconds

  Ref<AudioClip> clip;
  ALuint buffer = 0;
};

// A long clip, decoded while it plays: a piece a frame, until there is enough for a frame that takes long. It goes
// after its voice.
class Speakers::Stream {
 public:
  Stream(const AudioClip& clip, bool loops) : clip_(clip), loops_(loops), decoder_(clip), free_(kPieces) {
    alGenBuffers(kPieces, free_.data());
    std::ranges::copy(free_, buffers_.begin());
  }
  ~Stream() { alDeleteBuffers(kPieces, buffers_.data()); }
  Stream(const Stream&) = delete;

  void Feed(ALuint voice) {
    ALint played = 0;
    alGetSourcei(voice, AL_BUFFERS_PROCESSED, &played);
    for (; played > 0; --played) alSourceUnqueueBuffers(voice, 1, &free_.emplace_back());
    if (free_.empty() || hasEnded_) return;
    std::vector<std::int16_t> piece(static_cast<std::size_t>(clip_.rate / kPiecesPerSecond * clip_.channels));
    std::size_t size = decoder_.Read(piece);
    if (size < piece.size() && loops_) {  // on without a gap
      decoder_.Restart();
      size += decoder_.Read(std::span(piece).subspan(size));
    }
    hasEnded_ = size < piece.size();
    GiveSamples(free_.back(), clip_, std::span(piece).first(size));
    alSourceQueueBuffers(voice, 1, &free_.back());
    free_.pop_back();
    ALint state = 0;
    alGetSourcei(voice, AL_SOURCE_STATE, &state);
    if (state != AL_PLAYING) alSourcePlay(voice);  // at first, and where a frame took too long after all
  }

 private:
  static constexpr int kPieces = 16, kPiecesPerSecond = 4;

  const AudioClip& clip_;
  bool loops_, hasEnded_ = false;
  AudioDecoder decoder_;
  std::array<ALuint, kPieces> buffers_{};
  std::vector<ALuint> free_;
};

struct Speakers::Voice {
  // With samples, or with what has to be decoded for this voice alone.
  Voice(const Samples* samples, const Heard& heard, const Ref<SceneObject>& ears, float share) : share(share) {
    alGenSources(1, &voice);
    alSourcei(voice, AL_SOURCE_RELATIVE, AL_TRUE);
    alSourcef(voice, AL_REFERENCE_DISTANCE, kFullVolumeDistance);
    const bool loops = heard.source->loop && !heard.sound.isOneShot;
    if (samples) {
      alSourcei(voice, AL_BUFFER, static_cast<ALint>(samples->buffer));
      alSourcei(voice, AL_LOOPING, loops);
    } else {
      stream = std::make_unique<Stream>(*heard.sound.clip, loops);
    }
    Follow(heard, ears);
    if (samples) alSourcePlay(voice);
  }
  ~Voice() { alDeleteSources(1, &voice); }
  Voice(const Voice&) = delete;

  void Follow(const Heard& heard, const Ref<SceneObject>& ears) const {
    const AudioSource& source = *heard.source;
    alSourcef(voice, AL_GAIN, source.Gain() * heard.sound.volume * share);
    const Vector3 place = ears ? ears->ToLocal(source.Host()->Position()) * source.spatialBlend : Vector3(0);
    alSource3f(voice, AL_POSITION, place.x, place.y, -place.z);  // the device looks along -z
    if (stream) stream->Feed(voice);
  }

  static constexpr float kFullVolumeDistance = 12;  // metres from the camera, which follows a few behind its character
  float share;                                      // of its loudness
  ALuint voice = 0;
  std::unique_ptr<Stream> stream;
};

Speakers::Speakers() = default;
Speakers::~Speakers() {
  voices_.clear();
  samples_.clear();
}

// None for a long clip.
const Speakers::Samples* Speakers::Hold(const Ref<AudioClip>& clip) {
  return clip->Length() > Samples::kLongest ? nullptr : &samples_.try_emplace(clip.Id(), clip).first->second;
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
  std::map<Engine::ObjectId, int> begins;  // a clip that begins four times at once is no louder than one
  for (const auto& [id, each] : heard) {
    if (!voices_.contains(id)) ++begins[each.sound.clip.Id()];
  }
  for (const auto& [id, each] : heard) {
    const auto found = voices_.find(id);
    if (found == voices_.end()) {
      const float share = 1.0f / static_cast<float>(begins[each.sound.clip.Id()]);
      voices_.try_emplace(id, Hold(each.sound.clip), each, ears, share);
    } else {
      found->second.Follow(each, ears);
    }
  }
}

}  // namespace Sound
