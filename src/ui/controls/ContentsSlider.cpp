/*
 * Opens and closes sliding panels and keeps a stack of those that are open. Play and Close begin
 * the movement; OnOpen and OnClose finish it, at the end of the animation or at once when there is
 * none. When a panel has fully opened, the module hides the others, and when the top one starts to
 * close, the one below is shown again.
 */
#include "ui/controls/ContentsSlider.h"

#include "ui/Display.h"
#include "ui/controls/UISound.h"

ComponentParts ContentsSlider::Parts() {
  static constexpr Member fields[] = MEMBERS(ContentsSlider, ContentsSliderAnimator, _audioClips, CloseButton);
  static constexpr NamedOperation operations[] = {OPERATION(ContentsSlider, OnOpen),
                                                  OPERATION(ContentsSlider, OnClose)};
  return {fields, operations};
}

bool ContentsSlider::HasAnimation() const { return ContentsSliderAnimator && ContentsSliderAnimator->IsInitialized(); }

void ContentsSlider::Play(Callback<> OnOpenAction) {
  if (OnOpenAction) onOpenAction_ = std::move(OnOpenAction);
  // A panel that is already visible isn't pushed onto the stack a second time and plays no sound;
  // only the action runs.
  if (isActive_) return OnOpen();
  SetVisible(true);
  if (module_) module_->Opens(this);
  if (!_audioClips.empty()) PlayUISound(_audioClips[0], Host()->Name());
  if (!HasAnimation()) return OnOpen();
  ContentsSliderAnimator->SetTrigger(NameHash("Open"));
}

void ContentsSlider::OnOpen() {
  // The panel may have been hidden while it was still opening; a late end of its animation must
  // not hide the others then.
  if (module_ && isActive_) module_->ShowOnly(this);
  // The member is emptied before the call, so the action runs once and may itself store a new one
  // through Play.
  std::exchange(onOpenAction_, nullptr)();
}

void ContentsSlider::Close(Callback<> OnCloseAction) {
  if (OnCloseAction) onCloseAction_ = std::move(OnCloseAction);
  if (module_) module_->Closes(this);
  if (_audioClips.size() > 1) PlayUISound(_audioClips[1], Host()->Name());
  if (!HasAnimation()) return OnClose();
  ContentsSliderAnimator->SetTrigger(NameHash("Close"));
}

void ContentsSlider::OnClose() {
  SetVisible(false);
  std::exchange(onCloseAction_, nullptr)();
}

void ContentsSlider::SetVisible(bool Show) {
  if (std::exchange(isActive_, Show) == Show) return;
  Display(Host(), true, Show);
  SetActive(CloseButton, Show);
}

ComponentParts ContentsSliderUIModule::Parts() {
  static constexpr Member fields[] = MEMBERS(ContentsSliderUIModule, _defaultSlider);
  return {fields, {}};
}

void ContentsSliderUIModule::OnCreated() {
  sliders_ = Host()->GetAllBelow<ContentsSlider>(Engine::Visit::All);
  for (const Ref<ContentsSlider>& slider : sliders_) slider->module_ = this;
}

void ContentsSliderUIModule::OnEnterModule() {
  MonoUIModule::OnEnterModule();
  if (_defaultSlider) _defaultSlider->Play();
}

void ContentsSliderUIModule::OnExitModule() {
  // No panel equals null, so this hides them all. Their close actions don't run.
  ShowOnly(nullptr);
  open_.clear();
  MonoUIModule::OnExitModule();
}

void ContentsSliderUIModule::Opens(const Ref<ContentsSlider>& slider) { open_.push_back(slider); }

void ContentsSliderUIModule::ShowOnly(const Ref<ContentsSlider>& slider) {
  for (const Ref<ContentsSlider>& each : sliders_) {
    if (each && each != slider) each->SetVisible(false);
  }
}

// The one below it can be seen while it goes.
void ContentsSliderUIModule::Closes(const Ref<ContentsSlider>& slider) {
  // With A and then B opened, closing B pops it and shows A. A second call for B finds A on top
  // and changes nothing.
  if (open_.empty() || open_.back() != slider) return;
  open_.pop_back();
  if (!open_.empty() && open_.back()) open_.back()->SetVisible(true);
}
