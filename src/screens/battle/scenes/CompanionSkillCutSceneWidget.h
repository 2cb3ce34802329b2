#pragma once
#include "engine/widgets/WidgetTween.h"
#include "ui/Widget.h"
#include "ui/controls/UISound.h"

// A companion's great skill: its picture and voice, over a battle that holds its breath for a moment. It counts in real
// time, since it stops the game's.
class CompanionSkillCutSceneWidget : public Widget {
 public:
  Ref<RawImage> CompanionImage;
  Ref<WidgetTween> ReleaseTween;
  Ref<SceneObject> CutSceneObject;
  float LifeTime = 0.3f;         // seconds until it closes
  float Release_time = 0.2f;     // from the animation's call to the end of the hold
  float _timeStopRange = 0.05f;  // for which the game stands still
  Ref<::UISound> UISound;

  void InitializeWidget(const Value& tbl_character) override;
  void FinalizeWidget() override;
  void Update() override;
  void OnReleaseTime() { releaseTime_ = 0; }  // called by its animation
  void OnReleseCutSceneHolding();
  static ComponentParts Parts();

 private:
  void HoldGame();
  void ResumeGame();
  static void Expose(float ratio);  // the battle's picture
  static void ResetEffect() { Expose(1); }

  static constexpr float kNever = -1;
  float _time = 0, releaseTime_ = kNever;
  bool isGameHeld_ = false;
};
