/*
 * Plays the interface's sounds, each on an object of its own that is destroyed once the clip has
 * ended. UISound ties a clip to a button, a touch or the appearance of its object and hands it to
 * PlayUISound.
 */
#include "ui/controls/UISound.h"

#include "core/Global.h"
#include "ui/PageManager.h"

void PlayUISound(const Ref<AudioClip>& clip, std::string_view whose) {
  if (!clip) return;
  // Lies below the page manager's root and not below the asker, whose end would cut the sound off.
  const Ref<SceneObject> object =
      SceneObject::Create(fmt::format("{}'s {}", whose, clip->Name()), Global::PageManager()->RootObject());
  object->Add<UISoundObject>()->Play(clip);
}

void UISoundObject::Play(const Ref<AudioClip>& clip) {
  // Without a source Update would never destroy the object, so it goes at once.
  if (!clip) return Destroy(Host());
  soundSource_ = Host()->Add<AudioSource>();
  SetAudioMixerGroup(AudioMixerGroupType::UI);
  soundSource_->clip = clip;
  soundSource_->Play();
}

void UISoundObject::Update() {
  if (soundSource_ && !soundSource_->IsPlaying()) Destroy(Host());
}

ComponentParts UISound::Parts() {
  static constexpr Member fields[] = MEMBERS(UISound, audioClip, IsPlayAwake);
  static constexpr NamedOperation operations[] = {OPERATION(UISound, PlaySound)};
  return {fields, operations};
}

void UISound::OnEnabled() {
  if (IsPlayAwake) PlaySound();
}

void UISound::OnStarted() {
  if (IsPlayAwake || Host()->Get<Toggle>()) return;
  if (const Ref<Button> button = Host()->Get<Button>()) return button->onClick.Add({this, &UISound::PlaySound});
  // PlaySound finds this added button later too, so locking it silences the sound.
  Host()->Add<Button>()->onPress.Add({this, &UISound::PlaySound});
}

void UISound::PlaySound() {
  const Ref<Button> button = Host()->Get<Button>();
  // A locked button makes no sound; an object without a button always does.
  if (!button || button->interactable) PlayUISound(audioClip, Host()->Name());
}
