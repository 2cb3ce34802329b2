/*
 * Queues made-up SDL events and checks what the window makes of them in the world's touches and
 * keys and in a text field. The helpers only push events; nothing changes until TakeEvents reads
 * the queue, and the field needs a frame of the world besides.
 */
#include "engine/EngineTypes.h"
#include "engine/World.h"
#include "engine/widgets/InputField.h"
#include "render/Window.h"

#include <gtest/gtest.h>

#include <SDL.h>

#include <cstdlib>

namespace {

using Phase = Touch::Phase;

// What the system tells becomes the world's input.
class WindowTest : public testing::Test {
 protected:
  WindowTest() {
    RegisterEngineTypes();
    world.files.contentFolder = CONTENT_FOLDER;
  }

  static void Tell(SDL_Event event) { SDL_PushEvent(&event); }
  static void Key(SDL_EventType type, SDL_Keycode key, bool isRepeated = false) {
    SDL_Event event{.type = type};
    event.key.keysym.sym = key;
    event.key.repeat = isRepeated;
    Tell(event);
  }
  static void Finger(SDL_EventType type, SDL_FingerID finger, float x, float y) {
    SDL_Event event{.type = type};
    event.tfinger.fingerId = finger;
    event.tfinger.x = x;
    event.tfinger.y = y;
    Tell(event);
  }
  static void Type(const char* text) {
    SDL_Event typed{.type = SDL_TEXTINPUT};
    // Cuts what doesn't fit into the event's fixed array and always ends it with a zero, so the
    // texts given here have to be short.
    SDL_strlcpy(typed.text.text, text, sizeof typed.text.text);
    Tell(typed);
  }
  static void Focus(SDL_WindowEventID change) {
    SDL_Event event{.type = SDL_WINDOWEVENT};
    event.window.event = change;
    Tell(event);
  }

  World world;
  // Stands between the world and the window, because the driver is chosen when the window opens.
  const bool isOffscreen = setenv("SDL_VIDEODRIVER", "offscreen", 1) == 0;
  Render::Window window{"Test", 320, 180, true};
};

TEST_F(WindowTest, EachFingerIsToldOfUntilTheFocusGoes) {
  Finger(SDL_FINGERDOWN, 7, 0.5f, 0), Finger(SDL_FINGERDOWN, 8, 0.25f, 0.5f), Finger(SDL_FINGERUP, 7, 1, 1);
  window.TakeEvents();
  Focus(SDL_WINDOWEVENT_FOCUS_LOST);
  window.TakeEvents();
  // Touches gather over both calls, as no frame ends between them. Heights are turned round to
  // count from below: (0.5, 0) becomes (160, 180). The lost focus cancels finger 8 alone, since 7
  // was already lifted, which makes four entries and not five.
  const std::vector<Touch>& touches = world.inputs.touches;
  ASSERT_EQ(touches.size(), 4u);
  EXPECT_EQ(touches[0].position, Vector2(160, 180));
  EXPECT_EQ(touches[1].position, Vector2(80, 90));
  EXPECT_EQ(touches[2].phase, Phase::Up);
  EXPECT_EQ(touches[3].finger, 8);
  EXPECT_EQ(touches[3].phase, Phase::Cancelled);
}

TEST_F(WindowTest, KeysHaveTheirNumbers) {
  Key(SDL_KEYDOWN, SDLK_AC_BACK), Key(SDL_KEYDOWN, SDLK_w), Key(SDL_KEYDOWN, SDLK_LEFT), Key(SDL_KEYUP, SDLK_LEFT);
  window.TakeEvents();
  // The left key went down and up within one batch. It still counts as pressed in this frame, but
  // not as held.
  EXPECT_EQ(world.inputs.keysDown, (std::set{27, 'w' + 0, 276}));
  EXPECT_EQ(world.inputs.keysHeld, (std::set{27, 'w' + 0}));
  // Clears the presses of this frame, so the empty set below shows that repeats don't count as new
  // ones.
  world.inputs.EndFrame();
  Key(SDL_KEYDOWN, SDLK_AC_BACK, true), Key(SDL_KEYDOWN, SDLK_w, true);
  window.TakeEvents();
  EXPECT_TRUE(world.inputs.keysDown.empty());
}

TEST_F(WindowTest, TextIsComposedUntilTheKeyboardIsPutAway) {
  const Ref<SceneObject> canvas = SceneObject::Create("Canvas");
  canvas->Add<Canvas>();
  canvas->Add<Box>();
  const Ref<SceneObject> object = SceneObject::Create("Name", canvas);
  object->Add<Box>();
  const Ref<InputField> field = object->Add<InputField>();
  // Events are taken first, so that the field sees them in the frame that follows.
  const auto look = [this] {
    window.TakeEvents();
    world.RunFrame(0.02);
  };
  look();
  field->Select();
  look();
  EXPECT_TRUE(SDL_IsTextInputActive());

  const std::string composed = "きょうはとてもいいてんきです";  // longer than SDL's short events
  SDL_Event composing{.type = SDL_TEXTEDITING_EXT};
  // The text of such an event lives on SDL's heap and is freed by whoever takes the event, so a
  // pointer into the string wouldn't do.
  composing.editExt.text = SDL_strdup(composed.c_str());
  Tell(composing);
  look();
  EXPECT_EQ(object->Get<Text>()->text, composed);
  Type("今日ㅎ");
  // Two presses remove ㅎ and 日, and only then 한 is added to 今. The order between keys and text has
  // to survive, or the new syllable would be deleted instead. The last press isn't released, for
  // the repeat further down.
  Key(SDL_KEYDOWN, SDLK_BACKSPACE), Key(SDL_KEYUP, SDLK_BACKSPACE), Key(SDL_KEYDOWN, SDLK_BACKSPACE);
  Type("한");  // in its place, as phones do it
  for (int frame = 0; frame < 3; ++frame) look();
  EXPECT_EQ(field->text, "今한");
  Key(SDL_KEYDOWN, SDLK_BACKSPACE, true);  // it is still held
  look();
  EXPECT_EQ(field->text, "今");

  SDL_StopTextInput();  // as the phone's back key does
  look();
  EXPECT_FALSE(field->IsSelected());
  // Input was stopped from outside, so selecting the field has to start it again.
  field->Select();
  look();
  EXPECT_TRUE(SDL_IsTextInputActive());
}

}  // namespace
