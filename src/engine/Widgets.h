#pragma once
#include "engine/ComponentType.h"
#include "engine/Math.h"
#include "engine/widgets/Canvas.h"

namespace Engine {

// Where a widget stands: its position counts from the anchors, which are fractions of its parent's size.
class WidgetRect : public Component {
 public:
  Vector3 anchoredPosition;
  Vector2 anchorMin{0.5f, 0.5f};
  Vector2 anchorMax{0.5f, 0.5f};
};

}  // namespace Engine
