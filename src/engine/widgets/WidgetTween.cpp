/*
 * Runs a widget's alpha, offset or scale between two values: `Play` picks the direction, `Update`
 * advances the progress `way_` from frame to frame, and `Show` turns it into a value on the
 * object.
 */
#include "engine/widgets/WidgetTween.h"

#include "engine/Time.h"
#include "engine/widgets/Box.h"

#include <algorithm>

namespace Engine {

ComponentParts WidgetTween::Parts() {
  static constexpr Member fields[] = MEMBERS(WidgetTween, what, from, to, duration, delay, playOnAwake);
  static constexpr NamedOperation operations[] = {OPERATION(WidgetTween, PlayForward),
                                                  OPERATION(WidgetTween, PlayBackward), OPERATION(WidgetTween, Stop)};
  return {fields, operations};
}

void WidgetTween::OnEnabled() {
  if (!playOnAwake) return;
  ResetToBeginning();
  Play();
}

void WidgetTween::Play(int direction) {
  direction_ = direction < 0 ? -1 : 1;
  waited_ = 0;
  Show();
}

void WidgetTween::ResetToBeginning() {
  way_ = 0;
  Show();
}

void WidgetTween::Update() {
  if (direction_ == 0) return;
  waited_ += Time().unscaledDelta;
  if (waited_ < delay) return;
  // A duration of 0 or less gives a step of 1, so the tween arrives in one update.
  const float step = duration > 0 ? Time().unscaledDelta / duration : 1;
  way_ = std::clamp(way_ + step * static_cast<float>(direction_), 0.f, 1.f);
  Show();
  if (way_ != (direction_ > 0 ? 1.f : 0.f)) return;
  // Cleared before the event, so that a listener may call `Play` again and have it last.
  direction_ = 0;
  onFinished();
}

void WidgetTween::Show() const {
  const Ref<Box> box = Host()->Get<Box>();
  if (!box) return;
  // Slow at both ends: a `way_` of 0.25 gives 0.15625, and 0.5 gives 0.5.
  const float eased = way_ * way_ * (3 - 2 * way_);
  const Vector2 now = from + (to - from) * eased;
  switch (what) {
    case What::Alpha:
      box->look.alpha = now.x;
      break;
    case What::Offset:
      box->offset = {now.x, -now.y};
      break;
    case What::Scale:
      Host()->SetLocalScale({now.x, now.x, 1});
      break;
  }
}

}  // namespace Engine
