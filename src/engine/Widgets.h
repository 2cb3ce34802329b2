#pragma once
#include "engine/ComponentType.h"
#include "engine/Math.h"

namespace Engine {

enum class CanvasMode { OverScreen = 0, ThroughCamera = 1, InWorld = 2 };

// A surface for widgets.
class Canvas : public Component {
 public:
  CanvasMode renderMode = CanvasMode::OverScreen;
  int sortingOrder = 0;  // the highest lies on top

  static ComponentParts Parts();
};

// Fades everything below its object, or keeps touches from it. A hidden group stays active.
class CanvasGroup : public Component {
 public:
  float alpha = 1;
  bool interactable = true;
  bool blocksRaycasts = true;  // off: touches go to what lies beneath
  bool ignoreParentGroups = false;

  static ComponentParts Parts();
};

// Where a widget stands: its position counts from the anchors, which are fractions of its parent's size.
class WidgetRect : public Component {
 public:
  Vector3 anchoredPosition;
  Vector2 anchorMin{0.5f, 0.5f};
  Vector2 anchorMax{0.5f, 0.5f};
};

}  // namespace Engine
