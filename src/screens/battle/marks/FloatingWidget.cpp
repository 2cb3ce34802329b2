/*
 * Moves, scales and fades a mark around the place its derived class gives, until its time is over
 * and it goes back to the pool. Initialize has to come before each new use, since it resets what
 * LateUpdate carries from frame to frame.
 */
#include "screens/battle/marks/FloatingWidget.h"

#include "base/Random.h"
#include "core/RecycleObject.h"
#include "engine/Time.h"
#include "engine/widgets/Canvas.h"
#include "screens/battle/scenes/OverScene.h"

#include <algorithm>
#include <cmath>
#include <numbers>

ComponentParts FloatingWidget::Parts() {
  using Self = FloatingWidget;
  static constexpr Member fields[] =
      MEMBERS(Self, lifeTime, randomPositionSize, positionOffset, velocity, acceleration, isRandomDirection,
              randomDirectionMinAngle, randomDirectionMaxAngle, randomStartDistance);
  return {fields, {}};
}

void FloatingWidget::Initialize() {
  age_ = 0;
  drift_ = {};
  velocity_ = velocity;
  acceleration_ = acceleration;
  Host()->Get<Box>()->look.alpha = 0;  // until it has a place
  if (!isRandomDirection) return;
  const float angle =
      SharedRandom().Between(randomDirectionMinAngle, randomDirectionMaxAngle) * std::numbers::pi_v<float> / 180;
  // Sine gives x because the angle counts from straight up: 0 degrees is (0, 1), 30 degrees about
  // (0.5, 0.87).
  const Vector2 direction{std::sin(angle), std::cos(angle)};
  drift_ = direction * randomStartDistance;
  // Only the length of the layout's vector counts here, its direction is replaced.
  velocity_ = direction * std::hypot(velocity.x, velocity.y);
  acceleration_ = direction * std::hypot(acceleration.x, acceleration.y);
}

void FloatingWidget::LateUpdate() {
  const float delta = Time().delta;
  Box& box = *Host()->Get<Box>();
  if (const auto origin = Origin()) {
    const Vector2 moved = (positionOffset + drift_) * PixelsInUnit();
    OverScene::Place(box, *origin + moved);
    Show(box);
  } else {
    box.look.alpha = 0;
  }
  // Age goes on while the mark is hidden, so one without a place ends as well.
  age_ += delta;
  if (age_ > LifeTime()) return GiveBack(Host());
  // Drift uses the new velocity: from 100, with an acceleration of 200, a step of 0.1 seconds
  // gives 120 and then 12 units.
  velocity_ += acceleration_ * delta;
  drift_ += velocity_ * delta;
}

// Large in its first moment, gone in its last third.
void FloatingWidget::Show(Box& box) const {
  const float part = age_ / std::max(LifeTime(), 0.001f);
  // The scale falls from 1.5 to 1 within the first eighth of the lifetime.
  const float scale = 1 + 0.5f * std::max(0.0f, 1 - part * 8);
  Host()->SetLocalScale({scale, scale, 1});
  box.look.alpha = std::clamp((1 - part) * 3, 0.0f, 1.0f);
}
