#pragma once
#include "engine/ComponentType.h"
#include "engine/Event.h"
#include "engine/widgets/Pointers.h"

namespace Engine {

// Makes a box that scrolls follow a finger, and go on a little by itself. It reports every movement, whoever makes it.
// Positions count in units from the beginning of the content.
class ScrollView : public Component, public PointerHandler {
 public:
  bool horizontal = false, vertical = true;
  bool inertia = true;
  Event<Vector2> onValueChanged;  // with the fraction of the way

  Vector2 Position() const;
  void SetPosition(Vector2 position);  // within the content; ends a movement
  Vector2 Fraction() const;            // 0 at the beginning, 1 at the end or where all can be seen
  void SetFraction(Vector2 fraction);
  Vector2 ViewSize() const;
  Vector2 ContentSize() const;
  Vector2 velocity;  // units a second

  PointerKinds Handles() const override;
  void OnPointer(const PointerEvent& event) override;
  bool TakesDrag(Vector2 way) const override;
  void Update() override;
  static ComponentParts Parts();

 private:
  Vector2 Range() const;
  void MoveTo(Vector2 position);

  bool isDragged_ = false;
};

}  // namespace Engine
