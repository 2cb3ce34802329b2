// Draws screens of the client with sample data: screens FOLDER [NAME...], into FOLDER/NAME.png. Without a name: all.
#include "app/Managers.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "engine/Bundle.h"
#include "engine/World.h"
#include "render/Painter.h"
#include "tables/TableText.h"
#include "tools/screens/Samples.h"
#include "ui/PageManager.h"
#include "ui/UIManager.h"

#include <SDL.h>

#include <filesystem>
#include <fstream>

namespace fs = std::filesystem;

namespace {

constexpr int kWidth = 1280, kHeight = 720, kFiner = 2;
const std::string kContent = CONTENT_FOLDER;

std::string ReadFile(const fs::path& path) {
  std::ifstream in(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(in), {}};
}

// The layouts as the build packs them, but all of them built in: nothing is downloaded here.
std::unique_ptr<Bundle> PackLayouts() {
  std::vector<Bundle::Entry> entries;
  for (const auto& file : fs::recursive_directory_iterator(kContent + "/layouts")) {
    if (file.is_regular_file())
      entries.push_back({"layouts/" + file.path().stem().string(), Bundle::Text, ReadFile(file)});
  }
  return std::make_unique<Bundle>(Bundle::Pack(entries));
}

void ReadTables() {
  for (const TableFile* file : AllTableFiles()) {
    const std::string text = ReadFile(fmt::format("{}/tables/{}.json", kContent, file->name));
    if (!text.empty()) ReadTableFile(*file, PackTableText(*file, text, "eng"));
  }
}

// What was drawn, made smaller for smooth edges.
Render::Picture Shot() {
  constexpr int wide = kWidth * kFiner;
  std::vector<std::uint8_t> pixels(std::size_t{wide} * kHeight * kFiner * 4);
  glReadPixels(0, 0, wide, kHeight * kFiner, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
  Render::Picture picture{kWidth, kHeight, {}};
  for (int y = kHeight; y-- > 0;) {
    for (int x = 0; x < kWidth; ++x) {
      for (int part = 0; part < 3; ++part) {
        int sum = 0;
        for (int i = 0; i < kFiner * kFiner; ++i) {
          sum +=
              pixels[static_cast<std::size_t>(((y * kFiner + i / kFiner) * wide + x * kFiner + i % kFiner) * 4 + part)];
        }
        picture.pixels.push_back(static_cast<std::uint8_t>(sum / (kFiner * kFiner)));
      }
      picture.pixels.push_back(255);
    }
  }
  return picture;
}

void Run(const std::string& folder, std::vector<std::string> names) {
  SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
  SDL_Init(SDL_INIT_VIDEO);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
  SDL_Window* const window = SDL_CreateWindow("screens", 0, 0, kWidth * kFiner, kHeight * kFiner, SDL_WINDOW_OPENGL);
  if (!window || !SDL_GL_CreateContext(window)) throw std::runtime_error(SDL_GetError());
  if (names.empty()) {
    for (const Sample& sample : Samples()) names.emplace_back(sample.name);
  }
  for (const std::string& name : names) {
    World world;
    world.files.dataFolder = (fs::temp_directory_path() / "client-screens").string();
    world.files.contentFolder = kContent;
    world.builtIn = PackLayouts();
    RegisterAllTypes();
    SetUpdateOrder();
    Global::ManagerMakers = AllManagers();
    SceneObject::Create("Global")->Add<Global>();
    Global::GameManager()->Setting()->buildConfig = BuildConfig::RELEASE;
    ReadTables();
    const auto sample = std::ranges::find(Samples(), name, &Sample::name);
    if (sample == Samples().end()) throw std::runtime_error("There is no sample " + name);
    SignInForSamples();
    sample->open();
    for (int frame = 0; frame < 30; ++frame) world.RunFrame(1.0 / 60);
    Render::Renderer renderer(kContent + "/shaders");
    Render::GlyphAtlas glyphs(renderer, *Box::letters);
    Render::Icons icons(kContent + "/fonts/icons.txt", kContent + "/fonts/Pictures.ttf",
                        kContent + "/resources/Icons/");
    renderer.BeginFrame(kWidth * kFiner, kHeight * kFiner, {0.10f, 0.16f, 0.30f, 1});
    for (const Ref<SceneObject>& root : {Global::PageManager()->RootObject(), Global::UIManager()->RootObject()}) {
      Render::Painter painter(renderer, glyphs, icons);
      painter.Collect(*root->Get<Box>(), world.clock.sinceStart);
      painter.Draw({1280, 720});
    }
    Render::WritePng(Shot(), folder + "/" + name + ".png");
  }
}

}  // namespace

int main(int count, char** words) try {
  if (count < 2) return std::fputs("screens FOLDER [NAME...]\n", stderr), 1;
  Run(words[1], {words + 2, words + count});
  return 0;
} catch (const std::exception& error) {
  return std::fprintf(stderr, "%s\n", error.what()), 1;
}
