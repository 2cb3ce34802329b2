/*
 * Turns the fingers on a stick into an offset from a pivot. Pointer events keep the list of
 * fingers, and Update reads where they are now. The first finger steers and the second only serves
 * the pinch. StickOffset is the finger's own offset plus an inertia, which grows while the finger
 * is at the screen's edge, if the layout wants that, and fades otherwise.
 */
#include "screens/battle/control/TouchStickWidget.h"

#include "engine/Input.h"
#include "engine/World.h"
#include "engine/widgets/Box.h"

#include <algorithm>
#include <cmath>

ComponentParts TouchStickWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(TouchStickWidget, touchStickBase, touchStick, _useScreenBoundInertiaOffset, _screenBoundThreshold,
              _screenBoundInertiaSpeed, _scrrenBoundInertiaRestoreSpeed);
  return {fields, {}};
}

void TouchStickWidget::OnPointer(const PointerEvent& event) {
  if (event.kind == PointerKind::Down) {
    Press(event);
  } else {
    // Any other kind of event counts as a lift; movement is read in Follow.
    LiftFinger(event.finger);
  }
}

void TouchStickWidget::Press(const PointerEvent& event) {
  fingers_.push_back({event.finger, event.position});
  // Only the first finger sets the pivot and raises onPressed; later ones just join the list.
  if (fingers_.size() > 1) return;
  IsPressingTouchStick = true;
  pivot_ = StickTouchPosition = event.position;
  ownOffset_ = {};
  ShowImages();
  onPressed();
}

// Where a second finger is left it takes over, without a jump.
void TouchStickWidget::LiftFinger(std::int64_t id) {
  const auto lifted = std::ranges::find(fingers_, id, &Finger::id);
  if (lifted == fingers_.end()) return;
  const bool wasFirst = lifted == fingers_.begin();
  fingers_.erase(lifted);
  if (fingers_.empty()) return OnReleasedTouchStick();
  if (!wasFirst) return;
  StickTouchPosition = fingers_[0].position;
  // With an offset of (30, 0) and the remaining finger at (400, 200), the pivot goes to (370,
  // 200), so the offset stays as it was.
  pivot_ = StickTouchPosition - ownOffset_;
}

void TouchStickWidget::OnReleasedTouchStick() {
  fingers_.clear();
  // The controls also call this on sticks that nobody holds, so onReleased goes out only if the
  // stick was pressed.
  if (!std::exchange(IsPressingTouchStick, false)) return;
  ownOffset_ = {};
  StickOffset = inertia_;
  ShowImages();
  onReleased();
}

void TouchStickWidget::ResetStickBasePositionToStick(float resetRatio) {
  // A ratio of 0.5 brings the pivot halfway to the finger, and 1 all the way.
  if (IsPressingTouchStick) pivot_ = pivot_ + (StickTouchPosition - pivot_) * resetRatio;
  ShowImages();
}

void TouchStickWidget::Update() {
  const Vector2 before = StickOffset;
  // Follow comes first because the pinch and the edge test use the position it sets.
  if (IsPressingTouchStick) Follow();
  UpdatePinch();
  // PushAtEdge does the pushing as well as the test, so it must come last: it may run only for a
  // held stick with the option on.
  if (!IsPressingTouchStick || !_useScreenBoundInertiaOffset || !PushAtEdge()) {
    const float length = std::hypot(inertia_.x, inertia_.y), step = _scrrenBoundInertiaRestoreSpeed * Time().delta;
    // Shortens the inertia but keeps its direction: a length of 5 and a step of 2 leave three
    // fifths. Ending at zero once the step covers the rest avoids overshooting and a division by
    // zero.
    inertia_ = length <= step ? Vector2{} : inertia_ * ((length - step) / length);
  }
  StickOffset = ownOffset_ + inertia_;
  StickOffsetDelta = StickOffset - before;
}

void TouchStickWidget::Follow() {
  for (const Engine::Touch& touch : Engine::Inputs().touches) {
    const auto finger = std::ranges::find(fingers_, touch.finger, &Finger::id);
    if (finger != fingers_.end()) finger->position = touch.position;
  }
  // The list can't be empty here, since lifting the last finger ends the press.
  const bool hasMoved = !(StickTouchPosition == fingers_[0].position);
  StickTouchPosition = fingers_[0].position;
  ownOffset_ = StickTouchPosition - pivot_;
  if (hasMoved) ShowImages();
}

void TouchStickWidget::UpdatePinch() {
  const bool wasPinch = std::exchange(IsTwoTouchState, fingers_.size() > 1);
  TwoTouchDistanceDelta = 0;
  if (!IsTwoTouchState) return;
  SecondStickTouchPosition = fingers_[1].position;
  const Vector2 apart = SecondStickTouchPosition - StickTouchPosition;
  const float before = std::exchange(TwoTouchDistance, std::hypot(apart.x, apart.y));
  // The first frame of a pinch has no earlier distance to compare with and reports 0. After that,
  // going from 200 to 230 gives 30.
  if (wasPinch) TwoTouchDistanceDelta = TwoTouchDistance - before;
}

// False where the finger isn't at an edge.
bool TouchStickWidget::PushAtEdge() {
  const Engine::Device& device = ThisDevice();
  const auto push = [this](float place, int size) {
    // On a width of 1920 with a threshold of 50, a place below 50 pushes by -1 and one above 1870
    // by 1.
    if (place < _screenBoundThreshold) return -1.0f;
    return place > static_cast<float>(size) - _screenBoundThreshold ? 1.0f : 0.0f;
  };
  const Vector2 pushed{push(StickTouchPosition.x, device.screenWidth), push(StickTouchPosition.y, device.screenHeight)};
  inertia_ += pushed * (_screenBoundInertiaSpeed * Time().delta);
  return pushed.x != 0 || pushed.y != 0;
}

void TouchStickWidget::ShowImages() const {
  const auto move = [this](const Ref<Image>& image, Vector2 place) {
    const Ref<Box> box = image ? image->Host()->Get<Box>() : nullptr;
    if (!box) return;
    // The offset is cleared before the middle is measured, so the new one counts from the layout's
    // place and not from last time's. A released stick stays at that place.
    box->offset = {0, 0};
    if (!IsPressingTouchStick) return;
    const glm::vec2 middle = box->ScreenPosition() + box->Size() / 2.f;
    const Vector2 goal = ToUnits(place);
    box->offset = glm::vec2(goal.x, goal.y) - middle;
  };
  move(touchStickBase, pivot_);
  move(touchStick, StickTouchPosition);
}
