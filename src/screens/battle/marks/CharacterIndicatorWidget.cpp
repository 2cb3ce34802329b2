/*
 * Decides whether a character needs an arrow, and puts it on the border of an area. Refresh hides
 * it for an unwanted or visible target; otherwise it takes the flat direction from the player's
 * controller to the target, measures it along the camera's axes and lets GetRectanglePoint carry
 * it to the border. The side it meets gives the arrow its rotation.
 */
#include "screens/battle/marks/CharacterIndicatorWidget.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/character/Character.h"
#include "battle/control/PlayerController.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "battle/movement/Flat.h"
#include "engine/World.h"
#include "engine/widgets/Canvas.h"
#include "screens/battle/scenes/OverScene.h"

#include <cmath>

ComponentParts CharacterIndicatorWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CharacterIndicatorWidget, indicatorGameObject, indicatorImage, indicatorLabel);
  return {fields, {}};
}

void CharacterIndicatorWidget::SetTargetCharacter(const Ref<Character>& target) {
  targetCharacter_ = target;
  if (target) SetText(indicatorLabel, target->displayName);
}

Vector2 CharacterIndicatorWidget::GetRectanglePoint(Vector2 direction) {
  // Dividing by the longer part makes that part exactly 1 or -1: (3, -4) becomes (0.75, -1). The
  // choice of the angle in Refresh compares with == and depends on it.
  const float longer = std::max(std::abs(direction.x), std::abs(direction.y));
  return longer > 0 ? Vector2{direction.x / longer, direction.y / longer} : Vector2{};  // exactly 1 on the border
}

bool CharacterIndicatorWidget::IsWanted() const {
  const IngameManager* battle = Level::IngameManager();
  // True also means that the battle and its PlayerController exist, so Refresh uses them without a
  // test of its own.
  return targetCharacter_ && !targetCharacter_->IsReleasedCharacter && !targetCharacter_->Battle->IsDeathState &&
         battle && battle->PlayerController && targetCharacter_ != battle->PlayerCharacter;
}

void CharacterIndicatorWidget::Refresh(Box& area) {
  const Ref<Engine::Camera> camera = OverScene::BattleCamera();
  if (!IsWanted() || !camera) return SetActive(indicatorGameObject, false);
  const Vector3 place = targetCharacter_->Host()->Position();
  const Vector2 screen{static_cast<float>(ThisDevice().screenWidth), static_cast<float>(ThisDevice().screenHeight)};
  const Vector3 seen = camera->WorldToScreenPoint(place);
  // A point behind the camera can still have x and y within the screen, so z is tested too.
  const bool isSeen = seen.z >= 0 && seen.x >= 0 && seen.y >= 0 && seen.x <= screen.x && seen.y <= screen.y;
  const Vector3 way = FlatDirection(place - Level::IngameManager()->PlayerController->Host()->Position());
  // A target right above or below the controller has no flat direction, and so no side to point
  // to.
  if (isSeen || (way.x == 0 && way.z == 0)) return SetActive(indicatorGameObject, false);
  const Ref<SceneObject> eye = camera->Host();
  const Vector2 edge =
      GetRectanglePoint({Dot(way, FlatDirection(eye->Right())), Dot(way, FlatDirection(eye->Forward()))});
  SetActive(indicatorGameObject, true);
  const glm::vec2 half = area.Size() / 2.f, middle = area.ScreenPosition() + half;
  // Forward is up on the screen, where y grows downwards, hence the minus. With the middle at
  // (500, 300), a half size of (400, 200) and an edge of (1, 0.5) the arrow stands at (900, 200).
  OverScene::Place(*indicatorGameObject->Get<Box>(),
                   ToPixels({middle.x + edge.x * half.x, middle.y - edge.y * half.y}));
  // The sides are asked before top and bottom, so in the corner (1, 1) the arrow points right.
  const float angle = edge.x == 1 ? 270.f : edge.x == -1 ? 90.f : edge.y == 1 ? 0.f : 180.f;  // of one that points up
  if (indicatorImage) indicatorImage->Host()->SetLocalRotation(FromEuler({0, 0, angle}));
}
