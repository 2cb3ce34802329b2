#include "engine/graphics/Light.h"

#include "engine/EngineTypes.h"
#include "engine/World.h"
#include "engine/graphics/Graphics.h"

#include <gtest/gtest.h>

using namespace Engine;

// A page has its own light, and whoever leaves it finds the scene as it was.
TEST(LightTest, ALightCountsAgainWhenTheNextOneHasGone) {
  World world;
  RegisterEngineTypes();
  world.files.contentFolder = CONTENT_FOLDER;
  const auto shine = [](const char* preset) {
    const Ref<SceneObject> place = SceneObject::Create(preset);
    SetActive(place, false);
    place->Add<SceneLight>()->preset = preset;
    SetActive(place, true);
    return place;
  };
  const auto sun = [] { return RenderState().globals.Get<glm::vec4>("sunColor"); };
  shine("night");
  const glm::vec4 dim = sun();
  const Ref<SceneObject> page = shine("day");
  EXPECT_NE(sun(), dim);
  SetActive(page, false);
  EXPECT_EQ(sun(), dim);
}
