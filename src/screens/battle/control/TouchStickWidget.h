#pragma once
#include "battle/level/BattleWidgets.h"
#include "engine/ComponentType.h"
#include "engine/widgets/Box.h"

#include <vector>

// A stick on the screen. Its base jumps to the finger that comes down on its area, and the knob stays under that
// finger; how far the two are apart, whoever reads the stick learns from `StickOffset`, which has no limit. A second
// finger on the same area gives a pinch.
class TouchStickWidget : public Component, public TouchStick, public PointerHandler {
 public:
  // From its layout. A stick that covers the screen has neither.
  Ref<Image> touchStickBase, touchStick;

  // A finger that rests at the screen's edge goes on pushing. Pixels, and pixels a second.
  bool _useScreenBoundInertiaOffset = true;
  float _screenBoundThreshold = 30, _screenBoundInertiaSpeed = 150, _scrrenBoundInertiaRestoreSpeed = 200;

  Event<> onPressed, onReleased;  // by the first finger and by the last one

  void OnReleasedTouchStick();
  // Moves the base towards the knob, 1 all the way, so that aiming begins anew from where the finger is.
  void ResetStickBasePositionToStick(float resetRatio);

  PointerKinds Handles() const override { return PointerKind::Down | PointerKind::Up; }
  void OnPointer(const PointerEvent& event) override;
  void Update() override;
  void OnDisabled() override { OnReleasedTouchStick(); }
  static ComponentParts Parts();

 private:
  struct Finger {
    std::int64_t id;
    Vector2 position;
  };
  void Press(const PointerEvent& event);
  void LiftFinger(std::int64_t id);
  void Follow();
  void UpdatePinch();
  bool PushAtEdge();
  void ShowImages() const;

  std::vector<Finger> fingers_;  // on its area, in the order in which they came
  Vector2 pivot_;                // from which the offset counts
  Vector2 ownOffset_, inertia_;  // of the finger, and what the edge has added
};
