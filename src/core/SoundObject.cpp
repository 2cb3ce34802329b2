/*
 * Sends audio sources to mixer groups, hands the background music over between scenes, and plays
 * random clips. A new BgmSound with the same clip as the present one destroys its own object; with
 * another clip it makes the old one fade out and takes its place as the shared instance. Update
 * then drives either the fade, which ends with the object's destruction, or a passing dip in
 * volume.
 */
#include "core/SoundObject.h"

#include "core/Global.h"
#include "engine/World.h"

static constexpr Enumerator groupTypes[] = {{"Effect", 0}, {"BGM", 1}, {"UI", 2}};
template <>
struct TypeFor<AudioMixerGroupType> {
  static constexpr Type type = EnumType<AudioMixerGroupType>(groupTypes);
};

ComponentParts SoundObject::Parts() {
  static constexpr Member fields[] = MEMBERS(SoundObject, audioMixerGroupType);
  return {.fields = fields};
}

void SoundObject::SetAudioMixerGroup(AudioMixerGroupType mixerGroupType) {
  audioMixerGroupType = mixerGroupType;
  UpdateAudioMixerGroup();
}

void SoundObject::UpdateAudioMixerGroup() {
  const Ref<Engine::AudioSource> source = Host()->Get<Engine::AudioSource>();
  if (source && Global::SoundManager()) source->output = Global::SoundManager()->Group(audioMixerGroupType);
}

ComponentParts BgmSound::Parts() {
  static constexpr Member fields[] = MEMBERS(BgmSound, fadeOutTime);
  return {.fields = fields};
}

void BgmSound::OnCreated() {
  KeepAcrossScenes(Host());
  audioSource_ = Host()->Get<Engine::AudioSource>();
  if (instance_) {
    const Ref<Engine::AudioSource> old = instance_->audioSource_;
    // Two sources without a clip don't count as the same music.
    if (old && audioSource_ && old->clip && old->clip == audioSource_->clip) return Destroy(Host());
    instance_->FadeOut();
  }
  instance_ = this;
}

void BgmSound::FadeOut() {
  isFadingOut_ = true;
  remainFadeOutTime_ = fadeOutTime;
  // The fade starts from the volume of the moment, even in the middle of a dip, which Update then
  // no longer continues.
  if (audioSource_) fadeOutStartVolume_ = audioSource_->volume;
}

void BgmSound::VolumeDown(float volumeDownRatio, float volumeDownTime, float volumeDownInTime,
                          float volumeDownOutTime) {
  // During a dip the source is already lowered, so a second call keeps the remembered volume.
  // Otherwise the music would return only to the lowered level.
  const float startVolume = dip_.remaining > 0 ? dip_.startVolume : audioSource_ ? audioSource_->volume : 1;
  dip_ = {volumeDownRatio,
          volumeDownTime,
          volumeDownInTime,
          volumeDownOutTime,
          volumeDownTime + volumeDownInTime + volumeDownOutTime,
          startVolume};
}

void BgmSound::Update() {
  const float elapsed = Time().unscaledDelta;
  if (isFadingOut_) {
    remainFadeOutTime_ -= elapsed;
    // Leaving here also keeps a fadeOutTime of 0 from reaching the division below.
    if (remainFadeOutTime_ <= 0) return Destroy(Host());
    if (audioSource_) audioSource_->volume = fadeOutStartVolume_ * remainFadeOutTime_ / fadeOutTime;
    return;
  }
  if (dip_.remaining <= 0) return;
  dip_.remaining -= elapsed;
  const float low = dip_.startVolume * dip_.ratio;
  const auto blend = [&](float share) { return dip_.startVolume + (low - dip_.startVolume) * share; };
  // `remaining` counts down through the way there, the hold and the way back. With the default
  // times, a ratio of 0.3 and a start volume of 1 it begins at 1.2: at 1.15 the share is 0.5 and
  // the volume 0.65, from 1.1 to 0.1 it is 0.3, at 0.05 it is 0.65 again, and at 0 the start
  // volume is restored exactly.
  float volume = low;
  if (dip_.remaining <= 0) {
    volume = dip_.startVolume;
  } else if (dip_.remaining < dip_.out) {
    volume = blend(dip_.remaining / dip_.out);
  } else if (dip_.remaining >= dip_.out + dip_.hold) {
    volume = blend((dip_.out + dip_.hold + dip_.in - dip_.remaining) / dip_.in);
  }
  if (audioSource_) audioSource_->volume = volume;
}

ComponentParts RandomSound::Parts() {
  static constexpr Member fields[] = MEMBERS(RandomSound, ramdomAudioClips);
  return {.fields = fields};
}

void RandomSound::PlayRandomSound() {
  if (ramdomAudioClips.empty()) return;
  // Comes after the check for clips, so an object without clips isn't given a source.
  const Ref<Engine::AudioSource> source = Host()->GetOrAdd<Engine::AudioSource>();
  const int count = static_cast<int>(ramdomAudioClips.size());
  source->clip = ramdomAudioClips[static_cast<std::size_t>(Engine::World::Current().sharedRandom.Between(0, count))];
  source->Play();
}
