/*
 * Plays the arrival of a summoned companion with a copy of his model. InitializeWidget makes the
 * copy and starts Present, which waits for the music or a touch, then starts flash, effect and
 * greeting side by side and reveals the stars one by one. isHurried_ carries a touch into that
 * wait, and isOver_ tells OnTouch when a touch may close the widget.
 */
#include "screens/companions/CompanionSummonEventWidget.h"

#include "battle/animation/CharacterAnimation.h"
#include "battle/character/Character.h"
#include "core/Global.h"
#include "core/ResourceManager.h"
#include "engine/widgets/Canvas.h"
#include "player/CompanionMangementUtility.h"
#include "protocol/Companions.h"
#include "tables/CharacterTable.h"
#include "ui/UIManager.h"
#include "ui/controls/UISound.h"

#include <algorithm>

ComponentParts CompanionSummonEventWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(CompanionSummonEventWidget, _slotTransform, _evolutionImage, _nameText,
                                             _rays, _arrived, _endText, _flash);
  static constexpr NamedOperation operations[] = {OPERATION(CompanionSummonEventWidget, OnTouch)};
  return {fields, operations};
}

void CompanionSummonEventWidget::InitializeWidget(const Value& character) {
  Widget::InitializeWidget(character);
  // Stays true on the early returns below, so that a touch can still close a widget that has
  // nothing to play.
  isOver_ = true;  // unless there is somebody to wait for
  const auto* const model = character.Get<Ref<Character>>();
  if (!model || !*model) return;
  const int id = (*model)->characterTableIDX;
  const auto row = TBL::CharacterTable::Character::Find(id);
  SetText(_nameText, row ? row->Name : "");
  // Drops the copy of an earlier call, which would otherwise be left behind when copy_ is
  // overwritten.
  Destroy(copy_);
  copy_ = Instantiate((*model)->Host());
  if (!copy_) return;
  SetActive(copy_, false);
  if (const auto copy = copy_->Get<Character>()) copy->ResourcePath = (*model)->ResourcePath;
  // Both flags are reset before Present starts, because it reads isHurried_ and sets isOver_ at
  // its end.
  isHurried_ = isOver_ = false;
  StartCustomCoroutine(Present(id));
}

void CompanionSummonEventWidget::FinalizeWidget() {
  Destroy(copy_);
  Destroy(effect_);
  Widget::FinalizeWidget();
}

void CompanionSummonEventWidget::OnTouch() {
  if (isOver_) return OnRemoveSelf();
  // Cuts short the opening wait and nothing else; the stars keep their pace, and touches during
  // them don't close the widget.
  isHurried_ = true;
}

Task CompanionSummonEventWidget::Present(int characterid) {
  constexpr double kMusicRises = 2;  // seconds
  constexpr float kBetweenStars = 0.18f;
  constexpr int kMostStars = 20;
  for (const auto& part : {_rays, _arrived, _endText, _flash}) SetActive(part, false);
  const double end = Time().now + kMusicRises;
  if (const Ref<BgmSound> music = BgmSound::Instance()) music->VolumeDown(0, 5, 0.3f, 1);  // the layout plays this one
  StartTask(this, ShowEffect("Effects/SeaLight"));
  co_await Until([this, end] { return isHurried_ || Time().now >= end; });

  StartTask(this, Flash());
  for (const auto& part : {_rays, _arrived}) SetActive(part, true);
  if (_slotTransform) _slotTransform->Init(copy_, characterid);
  StartTask(this, ShowEffect("Effects/Summoned"));
  StartTask(this, Greet(characterid));
  const auto companion = CompanionMangementUtility::Owned(characterid);
  // No record gives no stars, and a grade beyond 20 is cut to 20.
  const int grade = companion ? std::clamp<int>(companion->evolution_grade, 0, kMostStars) : 0;
  const auto stars = Global::UIManager()->GetListElementArray(_evolutionImage, grade);
  // All are hidden first, so that they can appear in turn. Five stars take about 0.9 seconds, and
  // the end text follows a second later.
  for (const auto& star : stars) SetActive(star, false);
  for (const auto& star : stars) {
    co_await Seconds(kBetweenStars);
    SetActive(star, true);
  }
  co_await Seconds(1);
  SetActive(_endText, true);
  isOver_ = true;
}

// Once he stands there.
Task CompanionSummonEventWidget::Greet(int characterid) {
  // A missing copy also ends the wait, which could otherwise go on for good; copy_ is then checked
  // again after the extra frame.
  co_await Until([this] { return !copy_ || copy_->IsActiveInScene(); });
  co_await NextFrame();
  const Ref<Character> copy = copy_ ? copy_->Get<Character>() : nullptr;
  if (!copy) co_return;
  if (copy->Animation) copy->Animation->SetAnimatorTrigger(NameHash("Summon"), false);
  const std::string voice = TBL::CharacterTable::Character::Find(characterid)->Display_Skill_Image_Sound_Path;
  const Ref<AudioClip> clip = co_await Load<AudioClip>(voice, this);
  if (clip) PlayUISound(clip, copy->Host()->Name());
}

// In the place of the one before it.
Task CompanionSummonEventWidget::ShowEffect(std::string path) {
  const Ref<SceneObject> effect = co_await Load<SceneObject>(std::move(path), this);
  // The old effect goes only once loading has ended, so there is no gap while the next one loads.
  // It goes even if that load fails.
  Destroy(effect_);
  const Ref<Camera> camera = _slotTransform ? _slotTransform->_Camera : nullptr;
  if (!effect || !camera) co_return;
  effect_ = Instantiate(effect, camera->Host()->Parent());
  SetActive(effect_, true);
}

Task CompanionSummonEventWidget::Flash() {
  constexpr float kSeconds = 0.8f;
  if (!_flash) co_return;
  const Ref<CanvasGroup> group = _flash->GetOrAdd<CanvasGroup>();
  SetActive(_flash, true);
  // Counts down by frame time, so the fade takes the same time at different frame rates. With 0.6
  // of the 0.8 seconds left, alpha is 0.75.
  for (float left = kSeconds; left > 0; left -= Time().delta) {
    group->alpha = left / kSeconds;
    co_await NextFrame();
  }
  SetActive(_flash, false);
}
