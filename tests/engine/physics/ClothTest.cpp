/*
 * Lets a cloth hang for two simulated seconds behind an upright body and checks that its points
 * stay out of the body and above the ground. No frames are run: the test sets the time step and
 * calls LateUpdate itself.
 */
#include "engine/physics/Cloth.h"

#include "engine/EngineTypes.h"
#include "engine/World.h"

#include <gtest/gtest.h>

using namespace Engine;

TEST(ClothTest, ItHangsOutsideTheBodyAndAboveTheGround) {
  RegisterEngineTypes();
  World world;
  const auto at = [](const char* name, const Vector3& place) {
    const Ref<SceneObject> object = SceneObject::Create(name);
    object->SetPosition(place);
    return object;
  };
  const Ref<Cloth> cloth = at("Cloak", {0, 1, -0.1f})->Add<Cloth>();
  cloth->bodyTop = at("Chest", {0, 1, 0});
  cloth->bodyEnd = at("Hips", {0, 0.5f, 0});
  cloth->ground = at("Ground", {0, 0.4f, 0});
  cloth->bodyRadius = 0.3f;
  for (int i = 0; i < 120; ++i) {
    world.time.delta = 1 / 60.f;
    cloth->LateUpdate();
  }
  // Leaves out the first row, which is fastened at the cloak, 0.1 from the body's axis and so
  // within its radius of 0.3.
  for (std::size_t i = static_cast<std::size_t>(cloth->columns); i < cloth->Points().size(); ++i) {
    const Vector3& point = cloth->Points()[i];
    EXPECT_GE(point.y, 0.4f);
    // The body ends at the hips, at height 0.5; below them points may swing in. 0.29 leaves 0.01
    // of play.
    if (point.y > 0.5f) EXPECT_GE(std::hypot(point.x, point.z), 0.29f);
  }
  EXPECT_LT(cloth->Points().back().y, 0.6f);  // it hangs
}
