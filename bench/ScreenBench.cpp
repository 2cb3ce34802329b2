#include "engine/World.h"
#include "engine/widgets/Layouts.h"
#include "render/Painter.h"
#include "render/Window.h"

#include <benchmark/benchmark.h>

#include <cstdlib>

namespace {

// A screen of 125 objects, as busy as that of a battle.
class BusyScreen : public Component {
 public:
  static ComponentParts Parts() { return {}; }
};

std::string BusyLayout() {
  std::string text = "BusyScreen: page\n  column left top gap=8\n";
  for (int i = 0; i < 10; ++i) {
    text +=
        "    row gap=8\n      icon icon=sword 44x44\n      column\n        text \"Somebody\"\n        bar 180x16\n"
        "          part fill=leaf part=.6\n";
  }
  text += "  row right bottom gap=10\n";
  for (int i = 0; i < 13; ++i)
    text += "    attack icon=shield\n      count \"3\"\n      level \"24\"\n      small \"Skill\"\n";
  text += "  row center top gap=8\n";
  for (int i = 0; i < 9; ++i) text += "    chip icon=🪙 \"4,806,250\"\n";
  return text;
}

struct Screens {
  Screens() {
    RegisterLayoutWidgets();
    RegisterComponent<BusyScreen>();
    componentTypeOf<BusyScreen>.name = "BusyScreen";
    world.files.contentFolder = CONTENT_FOLDER;
    world.thisDevice.screenWidth = 1280;
    world.thisDevice.screenHeight = 720;
    layouts.Add("BusyScreen", BusyLayout());
    canvas = SceneObject::Create("Canvas");
    canvas->Add<Canvas>();
    canvas->Add<Box>();
  }
  Ref<SceneObject> Open() {
    const Ref<SceneObject> screen = layouts.Open("BusyScreen", canvas);
    canvas->Get<Box>()->Size();
    return screen;
  }

  World world;
  const Ui::Theme theme{Ui::Layouts::FromFolder(CONTENT_FOLDER "/layouts")("theme")};
  Ui::Layouts layouts{[](std::string_view) { return ""; }, theme};
  Ref<SceneObject> canvas;
};

}  // namespace

// From its text, which was read before, until it is laid out.
static void OpenScreen(benchmark::State& state) {
  Screens screens;
  screens.Open();
  for (auto _ : state) {
    const Ref<SceneObject> screen = screens.Open();
    state.PauseTiming();
    DestroyNow(screen);
    screens.world.RunFrame(0);
    state.ResumeTiming();
  }
}
BENCHMARK(OpenScreen)->Unit(benchmark::kMicrosecond);

// What the game thread has to do for a frame of it. The picture is one pixel, since here the processor colours them.
static void PaintScreen(benchmark::State& state) {
  setenv("SDL_VIDEODRIVER", "offscreen", 0);
  Screens screens;
  screens.Open();
  const Render::Window window("PaintScreen", 1280, 720, true);
  Render::Renderer renderer(CONTENT_FOLDER "/shaders");
  Render::GlyphAtlas glyphs(renderer, TextLetters());
  Render::Icons icons(CONTENT_FOLDER "/fonts/icons.txt", CONTENT_FOLDER "/resources/Icons/");
  Render::Painter painter(renderer, glyphs, icons, [](const auto&) { return Render::Texture(); });
  double time = 100;
  const auto paint = [&] {
    painter.Begin(time += 0.02);
    painter.Collect(*screens.canvas->Get<Box>());
    painter.End();
    painter.Draw({{1280, 720}});
  };
  paint();  // the first one makes the pictures of letters and icons
  glViewport(0, 0, 1, 1);
  for (auto _ : state) paint();
}
BENCHMARK(PaintScreen)->Unit(benchmark::kMicrosecond);
