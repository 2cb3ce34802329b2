#include "engine/Sound.h"

#include "engine/Time.h"

#include <AL/al.h>
#include <AL/alc.h>

#include <algorithm>
#include <cmath>

namespace Engine {

std::unique_ptr<AudioClip> AudioClip::FromWave(std::string name, ByteSpan file) {
  auto clip = std::make_unique<AudioClip>(std::move(name));
  ByteReader reader(file);
  if (reader.ReadText(4) != "RIFF") throw DataError("This is no WAVE file.");
  reader.Skip(4);
  if (reader.ReadText(4) != "WAVE") throw DataError("This is no WAVE file.");
  int bits = 0;
  while (reader.Remaining() >= 8) {
    const std::string_view part = reader.ReadText(4);
    const auto size = reader.Read<std::uint32_t>();
    ByteReader content(reader.ReadBytes(size));
    if (size % 2 != 0 && reader.Remaining() > 0) reader.Skip(1);
    if (part == "fmt ") {
      if (content.Read<std::uint16_t>() != 1) throw DataError("Only plain samples can be played.");
      clip->channels = content.Read<std::uint16_t>();
      clip->rate = content.Read<std::int32_t>();
      content.Skip(6);
      bits = content.Read<std::uint16_t>();
    } else if (part == "data") {
      clip->samples.resize(size / 2);
      std::memcpy(clip->samples.data(), content.ReadBytes(size / 2 * 2).data(), size / 2 * 2);
    }
  }
  if (bits != 16 || clip->channels < 1 || clip->channels > 2 || clip->rate < 1 || clip->samples.empty()) {
    throw DataError("A sound needs one or two channels of 16-bit samples.");
  }
  return clip;
}

float AudioMixer::GainOf(std::string_view group) const {
  const auto decibels = [this](std::string_view parameter) {
    const auto found = parameters.find(parameter);
    return found == parameters.end() ? 0 : found->second;
  };
  const auto parameter = groups.find(group);
  const float level = decibels("MasterVolume") + (parameter == groups.end() ? 0 : decibels(parameter->second));
  return level <= -80 ? 0 : std::min(std::pow(10.0f, level / 20), 1.0f);
}

// ---- The device

namespace {

// Opened with the first sound, and closed with the program.
class Speakers {
 public:
  static bool Exist() {
    static const Speakers speakers;
    return speakers.context_;
  }

 private:
  Speakers() : device_(alcOpenDevice(nullptr)) {
    if (!device_) return;
    context_ = alcCreateContext(device_, nullptr);
    alcMakeContextCurrent(context_);
  }
  ~Speakers() {
    alcMakeContextCurrent(nullptr);
    if (context_) alcDestroyContext(context_);
    if (device_) alcCloseDevice(device_);
  }

  ALCdevice* device_;
  ALCcontext* context_ = nullptr;
};

}  // namespace

struct AudioSource::Voice {
  Voice(const AudioClip& clip, bool loop) {
    alGenBuffers(1, &buffer);
    alBufferData(buffer, clip.channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, clip.samples.data(),
                 static_cast<ALsizei>(clip.samples.size() * 2), clip.rate);
    alGenSources(1, &source);
    alSourcei(source, AL_BUFFER, static_cast<ALint>(buffer));
    alSourcei(source, AL_LOOPING, loop);
    alSourcei(source, AL_SOURCE_RELATIVE, AL_TRUE);
  }
  ~Voice() {
    alDeleteSources(1, &source);
    alDeleteBuffers(1, &buffer);
  }
  Voice(const Voice&) = delete;

  ALuint buffer = 0;
  ALuint source = 0;
};

ComponentParts AudioSource::Parts() {
  static constexpr Member fields[] = {MEMBER(AudioSource, clip), MEMBER(AudioSource, volume), MEMBER(AudioSource, loop),
                                      MEMBER(AudioSource, playOnAwake), MEMBER(AudioSource, spatialBlend)};
  return {.fields = fields};
}

AudioSource::AudioSource() = default;
AudioSource::~AudioSource() = default;

void AudioSource::OnEnabled() {
  if (playOnAwake && clip) Play();
}

void AudioSource::PlayDelayed(float seconds) {
  Stop();
  if (!clip || !IsActiveAndEnabled()) return;
  isPlaying_ = true;
  startsAt_ = Time().sinceStart + seconds;
  if (Speakers::Exist()) voice_ = std::make_unique<Voice>(*clip, loop);
  Update();
}

void AudioSource::Stop() {
  isPlaying_ = false;
  voice_.reset();
}

float AudioSource::Gain() const { return volume * (output.mixer ? output.mixer->GainOf(output.name) : 1); }

void AudioSource::Update() {
  if (!isPlaying_ || Time().sinceStart < startsAt_) return;
  if (!clip || (!loop && Time().sinceStart - startsAt_ > clip->Length())) return Stop();
  if (!voice_) return;
  alSourcef(voice_->source, AL_GAIN, Gain());
  ALint state = 0;
  alGetSourcei(voice_->source, AL_SOURCE_STATE, &state);
  if (state == AL_INITIAL) alSourcePlay(voice_->source);
}

}  // namespace Engine
