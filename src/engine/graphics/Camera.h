#pragma once
#include "engine/ComponentType.h"
#include "engine/graphics/Material.h"

#include <array>

namespace Engine {

struct Ray {
  Vector3 origin, direction;
};

// Looks along its object's forward axis. Several draw into one frame, by their order; those that have none of the
// screen's backdrop, such as one that shows a model in front of widgets, keep what is there.
class Camera : public Component {
 public:
  float fieldOfView = 60;  // degrees, from bottom to top
  float nearest = 0.2f, farthest = 600;
  int order = -1;                     // canvases have their sorting order; a camera of the same order lies above
  Rect viewport{0, 0, 1, 1};          // parts of the screen, from its lower left corner
  std::uint32_t layers = 0xFFFFFFFF;  // a bit for each one that it sees
  bool hasBackdrop = true;            // draws the sky first
  bool isInBox = false;               // drawn where a screen's box shows it (Box::view), whatever its order
  float shadowDistance = 12;
  std::array<float, 32> layerCullDistances{};  // beyond which it shows nothing of a layer; 0 for as far as it sees

  static Ref<Camera> Main();  // the enabled one with the tag "MainCamera"

  // z is the distance along the view; not above 0 for what lies behind. Screen points are pixels from the lower left.
  Vector3 WorldToScreenPoint(const Vector3& point) const;
  Vector3 ScreenToWorldPoint(const Vector3& point) const;
  Ray ScreenPointToRay(Vector2 point) const;
  bool Sees(const Bounds& bounds, int layer) const;

  float DepthAt(float distance) const;  // as drawing compares it, from -1 to 1
  glm::mat4 View() const;
  glm::mat4 Projection() const;

  void OnEnabled() override;
  void OnDisabled() override;
  static ComponentParts Parts();

 private:
  Rect Pixels() const;
};

}  // namespace Engine
