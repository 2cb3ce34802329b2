#pragma once
#include "core/RecycleManager.h"
#include "engine/assets/Bundle.h"
#include "engine/widgets/Canvas.h"
#include "screens/battle/control/IngameControlWidget.h"
#include "tests/battle/BattlefieldTest.h"
#include "ui/PageManager.h"
#include "ui/UIManager.h"

// A battle with plain characters, and screens over it that fingers touch.
class BattleDisplayTest : public BattlefieldTest {
 protected:
  BattleDisplayTest() {
    world.builtIn = PackBuiltIn(CONTENT_FOLDER);
    Run(0.1);
  }

  // What lies in a page over the whole screen.
  Ref<SceneObject> Show(std::string_view layout) {
    const auto text = std::make_unique<TextAsset>("sample", "Page: page\n" + std::string(layout));
    const Ref<SceneObject> made =
        Global::UIManager()->Screens.Make("Sample", text.get(), Global::PageManager()->RootObject());
    EXPECT_TRUE(made);
    Run(0.04);
    return made;
  }

  static Vector2 MiddleOf(const Ref<SceneObject>& object) {
    const Ref<Box> box = object->Get<Box>();
    const glm::vec2 middle = box->ScreenPosition() + box->Size() / 2.f;
    return ToPixels({middle.x, middle.y});
  }
  // Reaches whatever lies on top there, and lasts a frame.
  void Touch(std::int64_t finger, Engine::Touch::Phase phase, Vector2 place) {
    world.inputs.touches.push_back({finger, phase, place});
    world.RunFrame(0.02);
  }
};
