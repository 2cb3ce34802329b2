// Draws screens of the client with sample data: screens-pictures FOLDER [NAME...], into FOLDER/NAME.png. Without a
// name: all of Samples.cpp. It needs no display.
#include "app/Managers.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "engine/World.h"
#include "engine/assets/Bundle.h"
#include "render/BackEnd.h"
#include "render/Window.h"
#include "tables/TableText.h"
#include "tools/screens/Samples.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>

namespace fs = std::filesystem;

namespace {

constexpr int kWidth = 1280, kHeight = 720;
const std::string kContent = CONTENT_FOLDER;

std::string ReadFile(const fs::path& path) {
  std::ifstream in(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(in), {}};
}

// All layouts count as built in: nothing is downloaded here.
std::unique_ptr<Bundle> PackLayouts() {
  std::vector<Bundle::Entry> entries = {{"layouts/SampleRow", Bundle::Text, std::string(kSampleRow)}};
  for (const auto& file : fs::recursive_directory_iterator(kContent + "/layouts")) {
    if (!file.is_regular_file()) continue;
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

// Half as large, for smooth edges.
Render::Picture Halve(const Render::Picture& large) {
  Render::Picture small{large.width / 2, large.height / 2, {}};
  const auto at = [&](int x, int y, int part) {
    return int{large.pixels[static_cast<std::size_t>((y * large.width + x) * 4 + part)]};
  };
  for (int y = 0; y < large.height; y += 2) {
    for (int x = 0; x < large.width; x += 2) {
      for (int part = 0; part < 4; ++part) {
        const int sum = at(x, y, part) + at(x + 1, y, part) + at(x, y + 1, part) + at(x + 1, y + 1, part);
        small.pixels.push_back(static_cast<std::uint8_t>(sum / 4));
      }
    }
  }
  return small;
}

void Draw(const Sample& sample, const std::string& path) {
  World world;
  world.files.dataFolder = (fs::temp_directory_path() / "client-screens").string();
  world.files.contentFolder = kContent;
  world.builtIn = PackLayouts();
  RegisterAllTypes();
  SetUpdateOrder();
  Global::ManagerMakers = AllManagers();
  Render::Window window("screens", kWidth * 2, kHeight * 2, true);
  Render::BackEnd backEnd(kContent);
  SceneObject::Create("Global")->Add<Global>();
  Global::GameManager()->Setting()->buildConfig = BuildConfig::RELEASE;
  world.device.screenWidth = kWidth * 2;  // whatever the graphic quality makes of it
  world.device.screenHeight = kHeight * 2;
  SignInForSamples();
  sample.open();
  for (int frame = 0; frame < 40; ++frame) world.RunFrame(1.0 / 60);
  backEnd.Draw();
  Render::WritePng(Halve(window.Shot()), path);
}

}  // namespace

int main(int count, char** words) try {
  if (count < 2) return std::fputs("screens-pictures FOLDER [NAME...]\n", stderr), 1;
  setenv("SDL_VIDEODRIVER", "offscreen", 0);
  const std::vector<std::string> names(words + 2, words + count);
  ReadTables();
  fs::create_directories(words[1]);
  for (const Sample& sample : Samples()) {
    if (names.empty() || std::ranges::count(names, sample.name))
      Draw(sample, fmt::format("{}/{}.png", words[1], sample.name));
  }
  return 0;
} catch (const std::exception& error) {
  return std::fprintf(stderr, "%s\n", error.what()), 1;
}
