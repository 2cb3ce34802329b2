/*
 * Keeps four volumes, writes them as parameters into the current audio mixer, and plays the
 * interface sounds that the settings list. At the start the default mixer becomes current before
 * the stored volumes are read, so these reach a mixer at once; then the sound sources are
 * registered and sent to the Ui group. A change of mixer carries the volumes over and has the
 * sound objects in the scenes fetch their groups again. Loading, saving, delayed playing and
 * stopping first ask a hotfix slot, which can replace them.
 */
#include "core/SoundManager.h"

#include "core/HotFix.h"
#include "core/SettingsFile.h"
#include "core/SoundObject.h"
#include "engine/Log.h"
#include "engine/World.h"

#include <algorithm>

static SettingsFile Volumes(const SoundManagerSetting& setting) {
  return {"SoundSettingInfo", setting.soundSettingInfoFileVersion};
}
// The mixer gets each volume less this value: 80 becomes 0, 50 becomes -30 and 0 becomes -80.
static constexpr float kFullVolume = 80;

// In the order of the volumes.
static constexpr const char* groupNames[] = {"Master", "BGM", "Effect", "UI"};
// Indexed by Volume, like the group names; another order would send a volume to the wrong
// parameter.
static constexpr const char* parameterNames[] = {"MasterVolume", "BgmVolume", "EffectVolume", "UiVolume"};

static constexpr Enumerator soundNames[] = {{"None", 0}, {"Click", 1}, {"Tab1", 2},      {"Tab2", 3}, {"Tab3", 4},
                                            {"In", 5},   {"Slide", 6}, {"GameStart", 7}, {"Win", 8},  {"Lose", 9}};
template <>
struct TypeFor<Soundindex> {
  static constexpr Type type = EnumType<Soundindex>(soundNames);
};
static constexpr Member soundMembers[] = MEMBERS(SoundInfo, soundindex, soundSource);
constinit const Type SoundInfo::type = StructType<SoundInfo>(soundMembers);

ComponentParts SoundManagerSetting::Parts() {
  static constexpr Member fields[] = MEMBERS(SoundManagerSetting, soundInfos, soundSettingInfoFileVersion);
  return {.fields = fields};
}

void SoundManager::OnAppStart(const Ref<ManagerSetting>& managerSetting) {
  GlobalManager::OnAppStart(managerSetting);
  defaultAudioMixer = CreateAsset<Engine::AudioMixer>("Default");
  for (std::size_t i = 0; i < Count; ++i) defaultAudioMixer->groups.emplace(groupNames[i], parameterNames[i]);
  SetCurrentAudioMixer(defaultAudioMixer);
  try {
    LoadSoundSettingInfo();
  } catch (const std::exception& error) {  // the client starts without the player's volumes
    Engine::LogError(error.what());
  }
  for (const SoundInfo& info : setting_->soundInfos) {
    // The first source for a sound stays: emplace refuses a second one with the same index, which
    // then doesn't get the Ui output either.
    if (!info.soundSource || !soundInfoMap_.emplace(info.soundindex, info.soundSource).second) continue;
    info.soundSource->output = groups_[Ui];
  }
  Engine::World::Current().pointers.OnSound.Add({setting_, [this](std::string_view name) { PlayTouch(name); }});
}

void SoundManager::PlayTouch(std::string_view name) {
  const std::string path = fmt::format("Sounds/{}", name);
  const Ref<Engine::Object> builtIn = Engine::FindBuiltIn(path);
  // A built-in sound goes before one from the content, and an empty name isn't looked for in the
  // content at all.
  const auto clip = AssetAs<Engine::AudioClip>(builtIn || name.empty() ? builtIn : Engine::FindContent(path));
  const Ref<Engine::AudioSource> source = soundInfoMap_[Soundindex::Click];
  // Falls back to the ordinary click when no clip has that name. PlayOneShot needs the Click
  // source as well, so without it the same way is taken.
  if (!clip || !source) return Play(Soundindex::Click);
  source->PlayOneShot(clip);
}

void SoundManager::SetCurrentAudioMixer(const Ref<Engine::AudioMixer>& mixer) {
  if (mixer == currentAudioMixer_) return;
  currentAudioMixer_ = mixer;
  // Null is allowed: the groups and volumes stay as they were, and SetVolume only remembers values
  // until the next mixer comes.
  if (!mixer) return;
  for (std::size_t i = 0; i < Count; ++i) {
    // A group that this mixer lacks keeps its former entry, but its volume is written to the mixer
    // all the same.
    if (mixer->groups.contains(groupNames[i])) groups_[i] = {mixer, groupNames[i]};
    SetVolume(static_cast<Volume>(i), volumes_[i]);
  }
  for (const Ref<SoundObject>& sound : FindAllInScenes<SoundObject>()) sound->UpdateAudioMixerGroup();
}

const Engine::AudioMixerGroup& SoundManager::Group(AudioMixerGroupType type) const {
  if (type == AudioMixerGroupType::BGM) return groups_[Bgm];
  return groups_[type == AudioMixerGroupType::UI ? Ui : Effect];
}

void SoundManager::SetVolume(Volume which, float volume) {
  // Remembered even without a mixer, because SetCurrentAudioMixer applies the values from here.
  volumes_[which] = volume;
  if (currentAudioMixer_) currentAudioMixer_->parameters[parameterNames[which]] = volume - kFullVolume;
}

HOTFIX_SLOT(SoundManager, 0, LoadSoundSettingInfo)
void SoundManager::LoadSoundSettingInfo() {
  if (slot0LoadSoundSettingInfo) return slot0LoadSoundSettingInfo.Call<void>(this);
  // Also where there is no file yet: the one that a save writes must not undo the next save.
  if (std::exchange(hasLoadedSoundSettingInfo_, true)) return;
  const auto stored = Volumes(*setting_).Read();
  if (!stored) return;
  // A line that is missing or isn't a number gives 0. Numbers outside the range are limited, so 95
  // becomes 80.
  const auto volume = [&stored](std::size_t line) { return std::clamp(stored.At(line, 0.0f), 0.0f, kFullVolume); };
  // The order of effect, background music and interface must match the write in
  // SaveSoundSettingInfo. The master volume isn't stored, since it follows the focus of the app.
  SetEffectVolume(volume(0));
  SetBgmVolume(volume(1));
  SetUiVolume(volume(2));
}

HOTFIX_SLOT(SoundManager, 0, SaveSoundSettingInfo)
void SoundManager::SaveSoundSettingInfo() {
  if (slot0SaveSoundSettingInfo) return slot0SaveSoundSettingInfo.Call<void>(this);
  // The flag is set before the file is read, so after one load, even a failed one, this call
  // leaves the volumes alone.
  LoadSoundSettingInfo();
  Volumes(*setting_).Write(EffectVolume(), BgmVolume(), UiVolume());
}

HOTFIX_SLOT(SoundManager, 0, PlayDelayed)
void SoundManager::PlayDelayed(Soundindex soundindex, float delayTime) {
  if (slot0PlayDelayed) return slot0PlayDelayed.Call<void>(this, soundindex, delayTime);
  // The look-up adds an empty entry for a sound that isn't listed, which then counts as having no
  // source.
  if (const Ref<Engine::AudioSource> source = soundInfoMap_[soundindex]) source->PlayDelayed(delayTime);
}

HOTFIX_SLOT(SoundManager, 0, Stop)
void SoundManager::Stop(Soundindex soundindex) {
  if (slot0Stop) return slot0Stop.Call<void>(this, soundindex);
  if (const Ref<Engine::AudioSource> source = soundInfoMap_[soundindex]) source->Stop();
}
