#pragma once
#include "core/ManagerBase.h"
#include "engine/Sound.h"

#include <map>

enum class Soundindex : std::int32_t { None, Click, Tab1, Tab2, Tab3, In, Slide, GameStart, Win, Lose };
enum class AudioMixerGroupType : std::int32_t { Effect, BGM, UI };

struct SoundInfo {
  Soundindex soundindex = Soundindex::None;
  Ref<Engine::AudioSource> soundSource;
  static const Type type;
};

class SoundManagerSetting : public ManagerSetting {
 public:
  std::vector<SoundInfo> soundInfos;
  int soundSettingInfoFileVersion = 16081401;  // another one in the stored file makes it worthless

  static ComponentParts Parts();
};

// The volumes that the player chose, and the sounds of the interface. A volume of 80 is full, 0 is silence.
class SoundManager : public GlobalManager<SoundManagerSetting> {
 public:
  void OnAppStart(const Ref<ManagerSetting>& managerSetting) override;
  void OnAppFocus(bool focused) override { SetMasterVolume(focused ? 80 : 0); }

  // A scene's mixer while it runs, else `defaultAudioMixer`.
  Ref<Engine::AudioMixer> defaultAudioMixer;
  const Ref<Engine::AudioMixer>& CurrentAudioMixer() const { return currentAudioMixer_; }
  void SetCurrentAudioMixer(const Ref<Engine::AudioMixer>& mixer);
  const Engine::AudioMixerGroup& Group(AudioMixerGroupType type) const;

  float MasterVolume() const { return volumes_[Master]; }
  float EffectVolume() const { return volumes_[Effect]; }
  float BgmVolume() const { return volumes_[Bgm]; }
  float UiVolume() const { return volumes_[Ui]; }
  void SetMasterVolume(float volume) { SetVolume(Master, volume); }
  void SetEffectVolume(float volume) { SetVolume(Effect, volume); }
  void SetBgmVolume(float volume) { SetVolume(Bgm, volume); }
  void SetUiVolume(float volume) { SetVolume(Ui, volume); }

  void LoadSoundSettingInfo();
  void SaveSoundSettingInfo();

  // A sound that the settings don't name is no fault.
  void Play(Soundindex soundindex) { PlayDelayed(soundindex, 0); }
  void PlayDelayed(Soundindex soundindex, float delayTime);
  void Stop(Soundindex soundindex);

 private:
  enum Volume { Master, Bgm, Effect, Ui, Count };
  void SetVolume(Volume which, float volume);
  void PlayTouch(std::string_view name);  // a click, where there is no sound of that name

  Ref<Engine::AudioMixer> currentAudioMixer_;
  std::array<Engine::AudioMixerGroup, Count> groups_;
  std::array<float, Count> volumes_{80, 80, 80, 80};
  std::map<Soundindex, Ref<Engine::AudioSource>> soundInfoMap_;
  bool hasLoadedSoundSettingInfo_ = false;
};
