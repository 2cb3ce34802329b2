#pragma once
#include "engine/Math.h"
#include "engine/graphics/Camera.h"
#include "engine/widgets/Box.h"

#include <optional>

class Character;

// Widgets that follow places of the scene.
namespace OverScene {

// The camera of the battle, or none.
Ref<Engine::Camera> BattleCamera();
// Pixels of the screen; none for what lies behind the battle's camera, and without one.
std::optional<Vector2> PointOf(const Vector3& place);
// Where the gauge of a character floats.
Vector3 AboveHead(const Character& character);

// Puts the middle of a box's lower edge, or of the whole box, at a point of the screen. Nothing is laid out anew.
enum class Anchor { Bottom, Center };
void Place(Box& box, Vector2 pixels, Anchor anchor = Anchor::Center);

}  // namespace OverScene
