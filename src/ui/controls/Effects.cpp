/*
 * Visual effects for the object they lie on or those below it: tweens played as a group, a glow
 * and a blinking picture that follow a wave, and gauges whose colour or sprite depends on their
 * fill. The waves add up the frame time in Update, while the gauges remember the last fill and act
 * only when it changes. The tween group gathers its list at the first Play or Stop, and its other
 * methods rely on that.
 */
#include "ui/controls/Effects.h"

#include "engine/graphics/Renderer.h"
#include "ui/UIExtension.h"

#include <algorithm>
#include <cmath>
#include <numbers>

ComponentParts TweensController::Parts() {
  static constexpr Member fields[] = MEMBERS(TweensController, reversePlayOnStart, deactiveOnStart);
  return {fields, {}};
}

const std::vector<Ref<WidgetTween>>& TweensController::Tweens() {
  // Searched again as long as nothing is found. Once filled, the list is kept, so tweens added
  // later aren't played.
  if (tweens_.empty()) tweens_ = Host()->GetAllBelow<WidgetTween>();
  return tweens_;
}

void TweensController::Play(bool forward) {
  for (const Ref<WidgetTween>& tween : Tweens()) {
    if (tween) tween->Play(forward ? 1 : -1);
  }
}

void TweensController::Stop() {
  for (const Ref<WidgetTween>& tween : Tweens()) {
    if (tween) tween->Stop();
  }
}

void TweensController::Show(bool show) {
  if (show) SetActive(Host(), true);
  Play(show);
  // Play has just filled tweens_, so it can be read directly. When hiding, an object whose tweens
  // take no time is switched off here at once; with a longer tween this method leaves it active.
  const bool takesTime =
      std::ranges::any_of(tweens_, [](const Ref<WidgetTween>& tween) { return tween && tween->duration > 0; });
  if (!show && !takesTime) SetActive(Host(), false);
}

// Works on the list as gathered, so Play, Show or Stop has to come first. The action replaces the
// earlier listeners of each tween and is called for each one that finishes: three tweens, three
// calls.
void TweensController::SetFinishedEvent(const Callback<>& finished) {
  for (const Ref<WidgetTween>& tween : tweens_) {
    if (!tween) continue;
    tween->onFinished.RemoveAll();
    tween->onFinished.Add(finished);
  }
}

bool TweensController::IsPlaying() const {
  return std::ranges::any_of(tweens_, [](const Ref<WidgetTween>& tween) { return tween && tween->IsPlaying(); });
}

void TweensController::OnStarted() {
  if (deactiveOnStart) {
    // A filled list means that Play or Stop came before the start, and hiding the object now would
    // undo that.
    if (!tweens_.empty()) return;
    Stop();
    SetActive(Host(), false);
  } else if (reversePlayOnStart) {
    Play(false);
  }
}

ComponentParts UIAnimationTrigger::Parts() {
  static constexpr NamedOperation operations[] = {OPERATION(UIAnimationTrigger, OnTrigger)};
  return {{}, operations};
}

// ---- Blinking

ComponentParts BlinkGlow::Parts() {
  static constexpr Member fields[] = MEMBERS(BlinkGlow, startColor, endColor, timeoffset);
  return {fields, {}};
}

void BlinkGlow::Update() {
  elapsedTime_ += Time().delta;
  SetGlowColor();
}

void BlinkGlow::SetGlowColor() {
  const Ref<Renderer> renderer = Host()->Get<Renderer>();
  if (!renderer) return;
  // Maps the sine from -1..1 to 0..1. With no offset the glow begins halfway between the colours,
  // reaches endColor after 0.5 seconds and startColor after 1.5.
  const float share = std::sin(elapsedTime_ * std::numbers::pi_v<float> + timeoffset) / 2 + 0.5f;
  renderer->values.SetColor("_GlowColor", Lerp(startColor, endColor, share));
}

ComponentParts BlinkingImageWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(BlinkingImageWidget, blinkingCycleTime);
  return {fields, {}};
}

void BlinkingImageWidget::OnStarted() {
  // StartBlinking may have been called before this, and its blinking must go on.
  if (!isBlinking_) Stop();
}

void BlinkingImageWidget::StartBlinking(float sustainTime) {
  // A delayed stop that is still waiting would otherwise end the new blinking.
  stopping_.Stop();
  sustainTime_ = sustainTime;
  elapsedTime_ = 0;
  // When it blinks already, only the times start anew.
  if (std::exchange(isBlinking_, true)) return;
  SetAlpha(0);
  SetActive(Host(), true);
}

void BlinkingImageWidget::StopBlinking(float delayTime) {
  if (!Host()->IsActiveInScene()) return Stop();
  stopping_ = CallLater(this, delayTime, [this] { Stop(); });
}

void BlinkingImageWidget::Stop() {
  isBlinking_ = false;
  SetAlpha(0);
  SetActive(Host(), false);
}

void BlinkingImageWidget::SetAlpha(float alpha) { Host()->GetOrAdd<CanvasGroup>()->alpha = alpha; }

void BlinkingImageWidget::Update() {
  if (!isBlinking_) return;
  elapsedTime_ += Time().delta;
  const float turns = elapsedTime_ / std::max(0.01f, blinkingCycleTime);
  // Begins and ends each turn at 0: with a cycle of 0.5 seconds the alpha is 1 after 0.25 and 0
  // again after 0.5. The lower bound on the cycle above prevents a division by zero.
  SetAlpha((1 - std::cos(2 * std::numbers::pi_v<float> * turns)) / 2);
  if (sustainTime_ > 0 && elapsedTime_ > sustainTime_) Stop();
}

// ---- Gauges

namespace {

// The value for how full the image beside the component is now; null while that hasn't changed.
template <class Value, class Info>
const Value* NewValue(const Ref<Image>& image, float& known, const std::vector<Info>& infos, Value Info::* value,
                      const Value& usual) {
  // The exchange stores the current fill in known, which the loop then reads. Callers start with
  // -1, outside the usual fill of 0 to 1, so the first call yields a value.
  if (!image || std::exchange(known, image->fillAmount) == image->fillAmount) return nullptr;
  for (const Info& info : infos) {
    // Both ends belong to the range. With ranges 0 to 0.3 and 0.3 to 0.6 in this order, a fill of
    // exactly 0.3 takes the first.
    if (info.filledAmountMin <= known && known <= info.filledAmountMax) return &(info.*value);
  }
  return &usual;
}

}  // namespace

static constexpr Member colorMembers[] = MEMBERS(FilledColorInfo, filledAmountMin, filledAmountMax, filledColor);
constinit const Type FilledColorInfo::type = StructType<FilledColorInfo>(colorMembers);
static constexpr Member spriteMembers[] = MEMBERS(FilledSpriteInfo, filledAmountMin, filledAmountMax, filledSprite);
constinit const Type FilledSpriteInfo::type = StructType<FilledSpriteInfo>(spriteMembers);

ComponentParts FilledImageColorControl::Parts() {
  static constexpr Member fields[] = MEMBERS(FilledImageColorControl, defaultFilledColor, filledColorInfos);
  return {fields, {}};
}

void FilledImageColorControl::Update() {
  const Ref<Image> image = Host()->Get<Image>();
  const Color* const color =
      NewValue(image, filledAmount_, filledColorInfos, &FilledColorInfo::filledColor, defaultFilledColor);
  if (color) UIExtension::SetColor(image, *color);
}

ComponentParts FilledImageSpriteControl::Parts() {
  static constexpr Member fields[] = MEMBERS(FilledImageSpriteControl, defaultFilledSprite, filledSpriteInfos);
  return {fields, {}};
}

void FilledImageSpriteControl::Update() {
  const Ref<Image> image = Host()->Get<Image>();
  const std::string* const sprite =
      NewValue(image, filledAmount_, filledSpriteInfos, &FilledSpriteInfo::filledSprite, defaultFilledSprite);
  if (sprite) SetIcon(image, *sprite);
}
