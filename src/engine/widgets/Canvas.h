#pragma once
#include "engine/ComponentType.h"
#include "engine/Math.h"

#include <array>
#include <vector>

namespace Engine {

class Box;
class Camera;
class RawImage;

enum class CanvasMode { OverScreen = 0, ThroughCamera = 1 };

// A surface for widgets, as large as the screen. One that lies below another is a surface of its own too. Through a
// camera it fills what that one shows, and is seen with it: behind all things nearer than its distance.
//
// Widgets are measured in units, of which every screen has at least 1280 x 720: a wide one has more of them across, a
// high one more of them down.
class Canvas : public Component {
 public:
  CanvasMode renderMode = CanvasMode::OverScreen;
  int sortingOrder = 0;     // the highest lies on top; among equals the one that was shown last
  Ref<Camera> worldCamera;  // without one it lies over the screen
  float planeDistance = 100;
  Ref<RawImage> backdrop;  // fills it while it is shown

  const Camera* SeenThrough() const { return renderMode == CanvasMode::ThroughCamera ? worldCamera.Get() : nullptr; }

  // In units; the corner is that of the whole screen but for canvases through a camera with a part of it.
  Vector2 Corner() const;
  Vector2 Size() const;
  std::array<float, 4> Unsafe() const;  // what a notch takes of it: left, top, right, bottom
  float Alpha() const;                  // what the groups above leave of it
  bool HidesScenes() const;             // nothing of what cameras show beneath it is seen
  // The topmost box that takes touches at a place of the screen in pixels, or null.
  Box* Touched(Vector2 position) const;

  void OnEnabled() override;
  void OnDisabled() override;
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

// Whether no group on the object or above it keeps the player from using what lies there.
bool IsInteractable(const Ref<SceneObject>& object);

// Those that are enabled, from the lowest to the topmost.
std::vector<Ref<Canvas>> CanvasesInOrder();

float PixelsInUnit();
// A place of the screen in pixels from its lower left corner, in units from the upper left one, and back.
Vector2 ToUnits(Vector2 pixels);
Vector2 ToPixels(Vector2 units);

}  // namespace Engine
