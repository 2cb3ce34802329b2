#pragma once
#include "core/SoundObject.h"
#include "engine/widgets/Toggle.h"

// Plays a clip once with the volume of the interface, over the end of whoever asks.
void PlayUISound(const Ref<AudioClip>& clip, std::string_view whose);

// Plays one clip and destroys its object.
class UISoundObject : public SoundObject {
 public:
  void Play(const Ref<AudioClip>& clip);
  void OnStarted() override { SetAudioMixerGroup(AudioMixerGroupType::UI); }
  void Update() override;

 private:
  Ref<AudioSource> soundSource_;
};

// The sound of a click on the button beside it, or of a touch on an object without one; toggles are silent. With
// `IsPlayAwake` it is heard whenever the object appears instead.
class UISound : public Component {
 public:
  Ref<AudioClip> audioClip;
  bool IsPlayAwake = false;

  void PlaySound();
  void OnEnabled() override;
  void OnStarted() override;
  static ComponentParts Parts();
};
