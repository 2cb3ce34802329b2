#include "engine/Sound.h"

#include "engine/World.h"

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
      if (size >= 2) std::memcpy(clip->samples.data(), content.ReadBytes(size / 2 * 2).data(), size / 2 * 2);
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

ComponentParts AudioSource::Parts() {
  static constexpr Member fields[] = MEMBERS(AudioSource, clip, volume, loop, playOnAwake, spatialBlend);
  return {.fields = fields};
}

void AudioSource::OnEnabled() {
  World::Current().sounds.emplace_back(this);
  if (playOnAwake && clip) Play();
}

void AudioSource::OnDisabled() {
  Stop();
  std::erase(World::Current().sounds, Ref<AudioSource>(this));
}

void AudioSource::Start(const Ref<AudioClip>& sound, float loudness, float delay, bool isOneShot) {
  if (sound && IsActiveAndEnabled())
    sounds_.push_back({++starts_, sound, loudness, Time().sinceStart + delay, isOneShot});
}

void AudioSource::PlayDelayed(float seconds) {
  std::erase_if(sounds_, [](const Sound& sound) { return !sound.isOneShot; });
  Start(clip, 1, seconds, false);
}

void AudioSource::PlayOneShot(const Ref<AudioClip>& shot, float loudness, float delay) {
  Start(shot, loudness, delay, true);
}

void AudioSource::Stop() { sounds_.clear(); }

std::vector<AudioSource::Sound> AudioSource::Heard() const {
  std::vector<Sound> heard = sounds_;
  std::erase_if(heard, [](const Sound& sound) { return !sound.clip || Time().sinceStart < sound.startsAt; });
  return heard;
}

float AudioSource::Gain() const { return volume * (output.mixer ? output.mixer->GainOf(output.name) : 1); }

void AudioSource::Update() {
  std::erase_if(sounds_, [this](const Sound& sound) {
    const bool repeats = loop && !sound.isOneShot;
    return !sound.clip || (!repeats && Time().sinceStart - sound.startsAt > sound.clip->Length());
  });
}

}  // namespace Engine
