#pragma once
#include "engine/Component.h"
#include "engine/Math.h"

namespace Engine {

enum class CanvasMode { OverScreen = 0, ThroughCamera = 1, InWorld = 2 };

// A surface for widgets.
class Canvas : public Component {
 public:
  CanvasMode renderMode = CanvasMode::OverScreen;
};

// Where a widget stands: its position counts from the anchors, which are fractions of its parent's size.
class WidgetRect : public Component {
 public:
  Vector3 anchoredPosition;
  Vector2 anchorMin{0.5f, 0.5f};
  Vector2 anchorMax{0.5f, 0.5f};
};

}  // namespace Engine
