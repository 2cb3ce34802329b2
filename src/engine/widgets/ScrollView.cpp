/*
 * Moves the scroll position of the Box on the same host, which has to be there. While a finger
 * drags, OnPointer sets the position and measures the speed; afterwards Update lets the content
 * glide on, or brings it back from beyond an end. isDragged_ keeps the two apart. Both end in
 * MoveTo, as SetPosition does, so that one place stores the position and reports it.
 */
#include "engine/widgets/ScrollView.h"

#include "engine/World.h"
#include "engine/widgets/Box.h"
#include "engine/widgets/Canvas.h"

#include <algorithm>
#include <cmath>

namespace Engine {

// Applied as a power of the time passed, so the frame rate doesn't matter: 1000 units a second
// become 135 after one second, in however many steps.
static constexpr float kSlowing = 0.135f;  // what is left of the speed after a second
static constexpr float kPull = 12;         // how fast content comes back from beyond its end
static constexpr float kSlowest = 5, kMost = 6000;

ComponentParts ScrollView::Parts() {
  static constexpr Member fields[] = MEMBERS(ScrollView, horizontal, vertical, inertia);
  return {fields, {}};
}

PointerKinds ScrollView::Handles() const {
  return PointerKind::Down | PointerKind::DragBegin | static_cast<PointerKinds>(PointerKind::Drag) |
         static_cast<PointerKinds>(PointerKind::DragEnd);
}

bool ScrollView::TakesDrag(Vector2 way) const {
  const Vector2 range = Range();
  // The longer direction decides, and up or down where both are equal. A way of (30, 10) is
  // refused when nothing can scroll sideways, even if there is room below.
  return (std::abs(way.x) > std::abs(way.y) ? range.x : range.y) > 0;
}

Vector2 ScrollView::Position() const {
  const glm::vec2& scroll = Host()->Get<Box>()->scroll;
  return {scroll.x, scroll.y};
}

Vector2 ScrollView::ViewSize() const {
  const glm::vec2 size = Host()->Get<Box>()->InnerSize();
  return {size.x, size.y};
}

Vector2 ScrollView::ContentSize() const {
  const glm::vec2 size = Host()->Get<Box>()->ContentSize();
  return {size.x, size.y};
}

Vector2 ScrollView::Range() const {
  const Vector2 view = ViewSize(), content = ContentSize();
  // The farthest position on each axis: content of 800 in a view of 300 gives 500. It is 0 where
  // the axis is off or all fits.
  return {horizontal ? std::max(0.f, content.x - view.x) : 0, vertical ? std::max(0.f, content.y - view.y) : 0};
}

Vector2 ScrollView::Fraction() const {
  const Vector2 range = Range(), position = Position();
  // Beyond an end this leaves 0 to 1: position -20 in a range of 500 gives -0.04.
  return {range.x > 0 ? position.x / range.x : 1, range.y > 0 ? position.y / range.y : 1};
}

void ScrollView::SetFraction(Vector2 fraction) {
  const Vector2 range = Range();
  SetPosition({range.x * fraction.x, range.y * fraction.y});
}

void ScrollView::SetPosition(Vector2 position) {
  velocity = {};
  const Vector2 range = Range();
  MoveTo({std::clamp(position.x, 0.f, range.x), std::clamp(position.y, 0.f, range.y)});
}

void ScrollView::MoveTo(Vector2 position) {
  Box& box = *Host()->Get<Box>();
  // Without this, Update would report a change in each frame in which the content rests.
  if (box.scroll == glm::vec2(position.x, position.y)) return;
  box.scroll = {position.x, position.y};
  box.scrolledAt = Time().sinceStart;
  onValueChanged(Fraction());
}

void ScrollView::OnPointer(const PointerEvent& event) {
  switch (event.kind) {
    case PointerKind::Down:
      // A finger laid on gliding content stops it.
      velocity = {};
      break;
    case PointerKind::DragBegin:
      isDragged_ = true;
      break;
    case PointerKind::DragEnd:
      isDragged_ = false;
      break;
    case PointerKind::Drag: {
      const Vector2 by = event.delta * (1 / PixelsInUnit()), position = Position(), range = Range();
      // Beyond an end the content follows half as far.
      const auto follow = [](float place, float way, float end) {
        // The whole step is halved if it would end outside: from 10 by -30 leads to -5, not to
        // -20.
        return place + way * (place + way < 0 || place + way > end ? 0.5f : 1.f);
      };
      // The signs differ because the finger's y grows upwards while the position grows towards the
      // content's end: a finger going up scrolls on, one going right scrolls back.
      const Vector2 to{horizontal ? follow(position.x, -by.x, range.x) : position.x,
                       vertical ? follow(position.y, by.y, range.y) : position.y};
      if (const float seconds = Time().unscaledDelta; seconds > 0) {
        const Vector2 speed = (to - position) * (1 / seconds);
        // Smooths uneven frames: a steady 1000 gives 600, then 840, then 936.
        velocity =
            velocity * 0.4f + Vector2{std::clamp(speed.x, -kMost, kMost), std::clamp(speed.y, -kMost, kMost)} * 0.6f;
      }
      // Comes after the velocity is set, so a listener that calls SetPosition does end the
      // movement.
      MoveTo(to);
      break;
    }
    default:
      break;
  }
}

void ScrollView::Update() {
  if (isDragged_) return;
  const Vector2 position = Position(), range = Range();
  const float seconds = Time().unscaledDelta;
  const auto step = [&](float place, float& speed, float end) {
    const float nearest = std::clamp(place, 0.f, end);
    // Beyond an end the speed is dropped and the distance shrinks: at 60 frames a second about 18
    // percent a frame, from 40 to 32.7. Below half a unit it jumps to the end, or it would never
    // quite arrive.
    if (place != nearest) {
      speed = 0;
      const float left = (place - nearest) * std::exp(-kPull * seconds);
      return std::abs(left) < 0.5f ? nearest : nearest + left;
    }
    if (speed == 0) return place;
    speed = inertia ? speed * std::pow(kSlowing, seconds) : 0;
    if (std::abs(speed) < kSlowest) speed = 0;
    // May lead past an end; the next frame then pulls it back.
    return place + speed * seconds;
  };
  Vector2 to = position;
  to.x = step(position.x, velocity.x, range.x);
  to.y = step(position.y, velocity.y, range.y);
  MoveTo(to);
}

}  // namespace Engine
