/*
 * Shows a companion's picture and sound while game time stands still and the battle's exposure is
 * halved. InitializeWidget starts the hold; Update then gives time back after _timeStopRange and
 * closes the widget after LifeTime. The animation's call starts a second count, which ends in
 * normal exposure and the release tween. FinalizeWidget restores both speed and exposure, so an
 * early close leaves neither behind.
 */
#include "screens/battle/scenes/CompanionSkillCutSceneWidget.h"

#include "battle/camera/PlayerCamera.h"
#include "battle/environment/HDROutput.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "core/Global.h"
#include "core/ResourceManager.h"
#include "engine/Time.h"
#include "tables/CharacterTable.h"

ComponentParts CompanionSkillCutSceneWidget::Parts() {
  using Widget = CompanionSkillCutSceneWidget;
  static constexpr Member fields[] =
      MEMBERS(Widget, CompanionImage, ReleaseTween, CutSceneObject, LifeTime, Release_time, _timeStopRange, UISound);
  static constexpr NamedOperation operations[] = {OPERATION(Widget, OnReleaseTime)};
  return {fields, operations};
}

void CompanionSkillCutSceneWidget::InitializeWidget(const Value& tbl_character) {
  using Character = TBL::CharacterTable::Character;
  const auto* const row = tbl_character.Get<Character::Handle>();
  // Without a character row it closes before the game is held, so there is nothing to resume.
  if (!row || !*row) return OnRemoveSelf();
  const auto picture = Global::ResourceManager()->LoadAsset<Texture>((*row)->Display_Skill_Image, false);
  if (CompanionImage) CompanionImage->texture = picture;
  SetActive(CompanionImage, static_cast<bool>(picture));
  SetActive(CutSceneObject, true);
  if (UISound) {
    UISound->audioClip = Global::ResourceManager()->LoadAsset<AudioClip>((*row)->Display_Skill_Image_Sound_Path, false);
    SetEnabled(UISound, false);  // it is heard when it comes on
    SetEnabled(UISound, true);
  }
  _time = 0;
  releaseTime_ = kNever;
  HoldGame();
  Widget::InitializeWidget(tbl_character);
}

void CompanionSkillCutSceneWidget::HoldGame() {
  const IngameManager* const battle = Level::IngameManager();
  if (!battle || !battle->PlayerCamera) return;
  isGameHeld_ = true;
  Time().scale = 0;
  Expose(0.5f);
}

void CompanionSkillCutSceneWidget::ResumeGame() {
  // Update calls this in every frame past _timeStopRange. The flag lets one call through for each
  // hold, so a speed set by others afterwards isn't overwritten.
  if (std::exchange(isGameHeld_, false) && Level::IngameManager()) Level::IngameManager()->SetTimeToNormalSpeed();
}

void CompanionSkillCutSceneWidget::Expose(float ratio) {
  const IngameManager* const battle = Level::IngameManager();
  const Ref<::HDROutput> output = battle && battle->PlayerCamera ? battle->PlayerCamera->HDROutput() : nullptr;
  if (output) output->ExposureRatio = ratio;
}

void CompanionSkillCutSceneWidget::Update() {
  const float delta = Time().unscaledDelta;
  // kNever keeps this count asleep until OnReleaseTime sets it to 0. With the default times the
  // call must come within about the first 0.1 seconds, since the widget closes at 0.3.
  if (releaseTime_ != kNever && (releaseTime_ += delta) > Release_time) OnReleseCutSceneHolding();
  _time += delta;
  if (_time > _timeStopRange) ResumeGame();
  if (_time > LifeTime) OnRemoveSelf();
}

void CompanionSkillCutSceneWidget::OnReleseCutSceneHolding() {
  releaseTime_ = kNever;
  ResetEffect();
  if (ReleaseTween) ReleaseTween->PlayForward();
}

void CompanionSkillCutSceneWidget::FinalizeWidget() {
  ResumeGame();
  ResetEffect();
  Widget::FinalizeWidget();
}
