/*
 * Turns the place of a camera's object and its lens into matrices, and converts points between
 * world and screen. Enabled cameras list themselves in the render state, where Main looks for
 * them. View and Projection are built anew at each call, left-handed with z pointing forward, and
 * drawing depth, screen points and the sight test rest on the same pair of conventions.
 */
#include "engine/graphics/Camera.h"

#include "engine/World.h"

#include <algorithm>
#include <cmath>
#include <glm/gtc/matrix_transform.hpp>

namespace Engine {

static glm::vec3 Glm(const Vector3& v) { return {v.x, v.y, v.z}; }

ComponentParts Camera::Parts() {
  static constexpr Member fields[] =
      MEMBERS(Camera, fieldOfView, nearest, farthest, order, viewport, layers, hasBackdrop, shadowDistance);
  return {fields, {}};
}

void Camera::OnEnabled() { RenderState().cameras.push_back(this); }
void Camera::OnDisabled() { std::erase(RenderState().cameras, Ref<Camera>(this)); }

Ref<Camera> Camera::Main() {
  for (const Ref<Camera>& camera : RenderState().cameras) {
    // With several of that tag, the one enabled first wins.
    if (camera && camera->Host()->Tag() == "MainCamera") return camera;
  }
  return nullptr;
}

Rect Camera::Pixels() const {
  const auto wide = static_cast<float>(ThisDevice().screenWidth), high = static_cast<float>(ThisDevice().screenHeight);
  return {viewport.x * wide, viewport.y * high, viewport.width * wide, viewport.height * high};
}

glm::mat4 Camera::View() const {
  const SceneObject& host = *Host();
  const glm::vec3 eye = Glm(host.Position());
  return glm::lookAtLH(eye, eye + Glm(host.Forward()), Glm(host.Up()));
}

glm::mat4 Camera::Projection() const {
  const Rect pixels = Pixels();
  // At least one pixel each way, so that an empty viewport doesn't divide by zero.
  return glm::perspectiveLH_NO(glm::radians(fieldOfView), std::max(1.f, pixels.width) / std::max(1.f, pixels.height),
                               nearest, farthest);
}

float Camera::DepthAt(float distance) const {
  const glm::vec4 clip = Projection() * glm::vec4(0, 0, distance, 1);
  // `nearest` gives -1 and `farthest` gives 1; what lies between them in front is not spread
  // evenly.
  return std::clamp(clip.z / clip.w, -1.f, 1.f);
}

Vector3 Camera::WorldToScreenPoint(const Vector3& point) const {
  const Rect pixels = Pixels();
  const glm::vec4 seen = View() * glm::vec4(Glm(point), 1), clip = Projection() * seen;
  // Behind the camera w is negative. Its absolute value keeps such a point on its own side instead
  // of mirroring it; close to 0 the point falls to the viewport's centre.
  const float by = std::abs(clip.w) > 1e-6f ? 1 / std::abs(clip.w) : 0;
  return {pixels.x + (clip.x * by * 0.5f + 0.5f) * pixels.width, pixels.y + (clip.y * by * 0.5f + 0.5f) * pixels.height,
          seen.z};
}

Ray Camera::ScreenPointToRay(Vector2 point) const {
  const Rect pixels = Pixels();
  // Half the picture's height and width at distance 1: for 60 degrees and 1280 by 720 about 0.58
  // and 1.03.
  const float up = std::tan(glm::radians(fieldOfView) / 2), wide = up * pixels.width / std::max(1.f, pixels.height);
  const Vector3 way{((point.x - pixels.x) / pixels.width * 2 - 1) * wide,
                    ((point.y - pixels.y) / pixels.height * 2 - 1) * up, 1};
  return {Host()->Position(), Normalize(Host()->Rotation() * way)};
}

Vector3 Camera::ScreenToWorldPoint(const Vector3& point) const {
  const Ray ray = ScreenPointToRay({point.x, point.y});
  // point.z counts along the view, but the ray is slanted. At 60 degrees off the axis, a depth of
  // 10 needs 20 along the ray.
  return ray.origin + ray.direction * (point.z / Dot(ray.direction, Host()->Forward()));
}

// A box is out of sight when it lies wholly behind one of the six sides.
bool Camera::Sees(const Bounds& bounds, int layer) const {
  // The mask keeps the index within the 32 entries.
  const float farthestOfLayer = layerCullDistances[static_cast<std::size_t>(layer & 31)];
  if (farthestOfLayer > 0 && Distance(bounds.Center(), Host()->Position()) > farthestOfLayer) return false;
  // glm stores columns; transposed, rows[i] is a row. The last row plus or minus another gives a
  // side of the view, positive inside.
  const glm::mat4 rows = glm::transpose(Projection() * View());
  for (const glm::vec4& side : {rows[3] + rows[0], rows[3] - rows[0], rows[3] + rows[1], rows[3] - rows[1],
                                rows[3] + rows[2], rows[3] - rows[2]}) {
    // The corner farthest towards the inside. If even that one is behind the side, the whole box
    // is. Only the sign counts, so the sides needn't be normalized.
    const glm::vec3 farthest{side.x > 0 ? bounds.max.x : bounds.min.x, side.y > 0 ? bounds.max.y : bounds.min.y,
                             side.z > 0 ? bounds.max.z : bounds.min.z};
    if (glm::dot(glm::vec3(side), farthest) + side.w < 0) return false;
  }
  return true;
}

}  // namespace Engine
