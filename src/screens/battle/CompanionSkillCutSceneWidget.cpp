/*
 * Shows a picture and plays a sound for a character's skill while the battle stands still, then
 * lets the battle go on and removes itself. InitializeWidget fills the picture and sound from the
 * character's row, sets the clocks and calls HoldGame; from then on Update drives everything. Two
 * clocks run side by side: _time counts from the opening, and releaseTime_ counts from the
 * release, resting at kNever while no release is under way. FinalizeWidget undoes the hold, so a
 * widget that is removed early doesn't leave the game stopped.
 */
#include "screens/battle/CompanionSkillCutSceneWidget.h"

#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "core/Global.h"
#include "core/ResourceManager.h"
#include "engine/Time.h"
#include "tables/CharacterTable.h"
#include "ui/UIExtension.h"

ComponentParts CompanionSkillCutSceneWidget::Parts() {
  using Widget = CompanionSkillCutSceneWidget;
  static constexpr Member fields[] = {MEMBER(Widget, CompanionImage), MEMBER(Widget, ReleaseTween),
                                      MEMBER(Widget, CutSceneObject), MEMBER(Widget, LifeTime),
                                      MEMBER(Widget, Release_time),   MEMBER(Widget, _timeStopRange),
                                      MEMBER(Widget, UISound)};
  static constexpr NamedOperation operations[] = {OPERATION(Widget, OnReleaseTime)};
  return {fields, operations};
}

void CompanionSkillCutSceneWidget::InitializeWidget(const Value& tbl_character) {
  using Character = TBL::CharacterTable::Character;
  const auto* const row = tbl_character.Get<Character::Handle>();
  // Without a row the widget goes before HoldGame has run, so the game isn't stopped for nothing.
  if (!row || !*row) return OnRemoveSelf();
  const std::string& picture = (*row)->Display_Skill_Image;
  UIExtension::ImageExtension::SetSprite(CompanionImage, picture);
  SetActive(CompanionImage, !picture.empty());
  SetActive(CutSceneObject, true);
  if (UISound) {
    UISound->audioClip = Global::ResourceManager()->LoadAsset<AudioClip>((*row)->Display_Skill_Image_Sound_Path, false);
    SetEnabled(UISound, true);
  }
  _time = 0;
  releaseTime_ = kNever;
  HoldGame();
  Widget::InitializeWidget(tbl_character);
}

void CompanionSkillCutSceneWidget::HoldGame() {
  const IngameManager* const battle = Level::IngameManager();
  // Without a battle or its camera the time scale stays as it is, and isGameHeld_ stays false, so
  // ResumeGame will have nothing to undo.
  if (!battle || !battle->PlayerCamera) return;
  isGameHeld_ = isDark_ = true;
  Time().scale = 0;
}

void CompanionSkillCutSceneWidget::ResumeGame() {
  // The exchange clears the flag as it reads it. Update calls this in each frame after
  // _timeStopRange, and FinalizeWidget calls it once more, but the speed is restored a single time
  // and later changes of speed are left alone.
  if (std::exchange(isGameHeld_, false) && Level::IngameManager()) Level::IngameManager()->SetTimeToNormalSpeed();
}

void CompanionSkillCutSceneWidget::ResetEffect() {
  if (!std::exchange(isDark_, false)) return;
}

void CompanionSkillCutSceneWidget::Update() {
  // Unscaled time, because HoldGame sets the scale to 0: scaled time would stand still and the
  // widget would neither resume the game nor end.
  const float delta = Time().unscaledDelta;
  if (releaseTime_ != kNever && (releaseTime_ += delta) > Release_time) OnReleseCutSceneHolding();
  _time += delta;
  // With a _timeStopRange of 1 and a LifeTime of 2, the battle moves again in the first frame past
  // 1 second, under the picture, which goes in the first frame past 2.
  if (_time > _timeStopRange) ResumeGame();
  if (_time > LifeTime) OnRemoveSelf();
}

void CompanionSkillCutSceneWidget::OnReleseCutSceneHolding() {
  // Back to kNever, so that Update stops counting and the tween is started once for each release.
  releaseTime_ = kNever;
  ResetEffect();
  if (ReleaseTween) ReleaseTween->PlayForward();
}

void CompanionSkillCutSceneWidget::FinalizeWidget() {
  ResumeGame();
  ResetEffect();
  Widget::FinalizeWidget();
}
