#pragma once
#include "core/SoundManager.h"

// Sends the audio source of its object through the mixer group of its kind.
class SoundObject : public Component {
 public:
  AudioMixerGroupType audioMixerGroupType = AudioMixerGroupType::Effect;

  void SetAudioMixerGroup(AudioMixerGroupType mixerGroupType);
  void UpdateAudioMixerGroup();

  static ComponentParts Parts();
  void OnStarted() override { SetAudioMixerGroup(audioMixerGroupType); }
};

// Background music. It plays on over scene changes, until the next scene's music takes over or is the same.
class BgmSound : public SoundObject {
 public:
  float fadeOutTime = 3;

  static Ref<BgmSound> Instance() { return instance_; }  // that plays now
  Ref<Engine::AudioSource> AudioSource() const { return audioSource_; }
  void FadeOut();
  // Lowers the volume for a while: to that share of it, with the seconds at that level, and of the way there and back.
  void VolumeDown(float volumeDownRatio = 0.3f, float volumeDownTime = 1, float volumeDownInTime = 0.1f,
                  float volumeDownOutTime = 0.1f);

  static ComponentParts Parts();
  void OnCreated() override;
  void OnStarted() override { SetAudioMixerGroup(AudioMixerGroupType::BGM); }
  void Update() override;

 private:
  struct Dip {
    float ratio = 0, hold = 0, in = 0, out = 0;
    float remaining = 0;
    float startVolume = 1;
  };

  static inline Ref<BgmSound> instance_;
  Ref<Engine::AudioSource> audioSource_;
  bool isFadingOut_ = false;
  float remainFadeOutTime_ = 0;
  float fadeOutStartVolume_ = 1;
  Dip dip_;
};

// Plays one of its clips whenever its object appears.
class RandomSound : public Component {
 public:
  std::vector<Ref<Engine::AudioClip>> ramdomAudioClips;

  void PlayRandomSound();
  static ComponentParts Parts();
  void OnEnabled() override { PlayRandomSound(); }
};
