#pragma once
#include "engine/Math.h"
#include "engine/widgets/WidgetTween.h"
#include "ui/Widget.h"

// Plays all tweens below its object together: forward to show it, backward to hide it.
class TweensController : public Component {
 public:
  bool reversePlayOnStart = true;  // puts everything at its beginning
  bool deactiveOnStart = false;    // unless it was played before

  void Play(bool forward);
  void Stop();
  void Show(bool show);
  void SetFinishedEvent(const Callback<>& finished);  // of every tween
  bool IsPlaying() const;

  void OnStarted() override;
  static ComponentParts Parts();

 private:
  const std::vector<Ref<WidgetTween>>& Tweens();
  std::vector<Ref<WidgetTween>> tweens_;
};

// Passes the named events of its object's animation on.
class UIAnimationTrigger : public Component {
 public:
  void RegAction(Callback<const std::string&> action) { action_ = std::move(action); }
  void OnTrigger(const std::string& triggerName) { action_(triggerName); }
  static ComponentParts Parts();

 private:
  Callback<const std::string&> action_;
};

// Lets the model beside it glow from one colour to the other and back, every two seconds.
class BlinkGlow : public Component {
 public:
  Color startColor{1, 1, 1, 1}, endColor{1, 1, 1, 1};  // white is no glow
  float timeoffset = 0;                                // of the turn of 2 pi

  void SetGlowColor();
  void OnStarted() override { SetGlowColor(); }
  void Update() override;
  static ComponentParts Parts();

 private:
  float elapsedTime_ = 0;
};

// A picture that blinks for a while: an alarm.
class BlinkingImageWidget : public Widget {
 public:
  float blinkingCycleTime = 0.5f;

  void StartBlinking(float sustainTime = 0);  // 0 blinks until it is stopped
  void StopBlinking(float delayTime = 0);
  void OnStarted() override;
  void Update() override;
  static ComponentParts Parts();

 private:
  void Stop();
  void SetAlpha(float alpha);

  bool isBlinking_ = false;
  float sustainTime_ = 0, elapsedTime_ = 0;
  Task stopping_;
};

// The colour of a gauge follows how full it is: the first range that fits counts.
struct FilledColorInfo {
  float filledAmountMin = 0, filledAmountMax = 0.3f;
  Color filledColor{1, 0, 0, 1};
  static const Type type;
};
class FilledImageColorControl : public Component {
 public:
  Color defaultFilledColor{0, 1, 0, 1};
  std::vector<FilledColorInfo> filledColorInfos;

  void OnStarted() override { Update(); }
  void Update() override;
  static ComponentParts Parts();

 private:
  float filledAmount_ = -1;
};

// The same with pictures.
struct FilledSpriteInfo {
  float filledAmountMin = 0, filledAmountMax = 0.3f;
  std::string filledSprite;
  static const Type type;
};
class FilledImageSpriteControl : public Component {
 public:
  std::string defaultFilledSprite;
  std::vector<FilledSpriteInfo> filledSpriteInfos;

  void OnStarted() override { Update(); }
  void Update() override;
  static ComponentParts Parts();

 private:
  float filledAmount_ = -1;
};
