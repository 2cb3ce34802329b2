/*
 * Ties flat widgets to the 3D scene: a point above a character is projected by the battle's camera
 * to pixels, and a box is shifted until its anchor lies there.
 */
#include "screens/battle/scenes/OverScene.h"

#include "battle/camera/PlayerCamera.h"
#include "battle/character/Character.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "engine/physics/CharacterController.h"
#include "engine/widgets/Canvas.h"

namespace OverScene {

Ref<Engine::Camera> BattleCamera() {
  const IngameManager* battle = Level::IngameManager();
  return battle && battle->PlayerCamera ? battle->PlayerCamera->Host()->Get<Engine::Camera>() : nullptr;
}

std::optional<Vector2> PointOf(const Vector3& place) {
  const Ref<Engine::Camera> camera = BattleCamera();
  if (!camera) return {};
  const Vector3 point = camera->WorldToScreenPoint(place);
  // Points behind the camera would still project to an x and y, but mirrored ones.
  if (point.z <= 0) return {};
  return Vector2{point.x, point.y};
}

Vector3 AboveHead(const Character& character) {
  const Ref<Engine::CharacterController> body = character.Host()->Get<Engine::CharacterController>();
  // The clearance of 0.3 is scaled too: without a body, scale 2 gives 4.6.
  const float height = (body ? body->height : 2) + 0.3f;
  return character.Host()->Position() + Vector3{0, height * character.ScaleFactor(), 0};
}

void Place(Box& box, Vector2 pixels, Anchor anchor) {
  const Vector2 goal = ToUnits(pixels);
  const glm::vec2 size = box.Size();
  const glm::vec2 held = size * glm::vec2(0.5f, anchor == Anchor::Bottom ? 1.0f : 0.5f);
  // Cleared first, so that the old shift is not counted into the new one.
  box.offset = {0, 0};
  box.offset = glm::vec2(goal.x, goal.y) - held - box.ScreenPosition();
}

}  // namespace OverScene
