// Draws screens of the client with sample data: screens-pictures FOLDER [NAME...], into FOLDER/NAME.png. Without a
// name: all samples. A shape among the names, such as 20:9 or 4:3, counts for those behind it, and so does a
// language: kor, eng or chn. It needs no display. screens-pictures --layout TYPE prints the layout that a class gets
// without an authored one.
#include "app/Managers.h"
#include "core/DataManager.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "engine/World.h"
#include "engine/assets/Bundle.h"
#include "engine/widgets/Layouts.h"
#include "render/BackEnd.h"
#include "render/Window.h"
#include "tables/LoginMessageTable.h"
#include "tables/TableText.h"
#include "tools/content/LocalContent.h"
#include "tools/screens/SampleParty.h"
#include "ui/PageManager.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <optional>
#include <span>
#include <thread>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

// A screen in units: the smallest of its shape.
struct Shape {
  // Units on the 1280x720 canvas. Draw opens a window of twice this size and halves the shot, so a
  // picture has as many pixels as the shape has units.
  int width = 1280, height = 720;
  std::string name = "";

  // Gives nothing for a word that isn't two numbers around a colon, so main can go on to try it as
  // a language or a sample. Neither side falls below 1280x720: 20:9 gives 720 * 20 / 9 = 1600 by
  // 720, while 4:3 would be only 960 wide, so it is raised to 1280 and the height follows as 960.
  // The suffix, such as "-4x3", keeps pictures of several shapes apart.
  static std::optional<Shape> Read(const std::string& word) {
    int across = 0, down = 0;
    if (std::sscanf(word.c_str(), "%d:%d", &across, &down) != 2) return std::nullopt;
    const int width = std::max(1280, 720 * across / down);
    return Shape{width, width * down / across, fmt::format("-{}x{}", across, down)};
  }
};
const std::string kContent = CONTENT_FOLDER;

std::string ReadFile(const fs::path& path) {
  std::ifstream in(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(in), {}};
}

// The bundle that Draw hands to its World as built in: the sample row's layout and the login
// messages. The language is part of the table's path as well as of its text, so both have to come
// from the same word.
std::unique_ptr<Bundle> PackProgram(std::string_view language) {
  const TableFile& texts = TBL::LoginMessageTable::file;
  const auto packed = PackTableText(texts, ReadFile(kContent + "/tables/LoginMessageTable.json"), language);
  return PackBuiltIn(
      kContent,
      {{"layouts/SampleRow", Bundle::Text, std::string(kSampleRow)},
       {fmt::format("ScriptTable/{}/LoginMessageTable", language), Bundle::Text, {packed.begin(), packed.end()}}});
}

// Half as large, for smooth edges.
Render::Picture Halve(const Render::Picture& large) {
  // Both sides have to be even, since each step reads the pixel to the right and the one below.
  // Draw ensures that by doubling the shape.
  Render::Picture small{large.width / 2, large.height / 2, {}};
  const auto at = [&](int x, int y, int part) {
    return int{large.pixels[static_cast<std::size_t>((y * large.width + x) * 4 + part)]};
  };
  for (int y = 0; y < large.height; y += 2) {
    for (int x = 0; x < large.width; x += 2) {
      for (int part = 0; part < 4; ++part) {
        // Four bytes add up to at most 1020, so the sum needs an int and the quarter fits a byte
        // again. Pushing in the order row, column, channel puts the result straight into the
        // layout that at() reads.
        const int sum = at(x, y, part) + at(x + 1, y, part) + at(x, y + 1, part) + at(x + 1, y + 1, part);
        small.pixels.push_back(static_cast<std::uint8_t>(sum / 4));
      }
    }
  }
  return small;
}

// Each picture gets its own World, window and back end, so nothing that one sample opens carries
// over to the next. The order matters: types and managers are set up before the Global object is
// created, and the language is set before the tables are read.
void Draw(const Sample& sample, const Shape& shape, GameSlice::eLangs language, const std::string& path) {
  World world;
  // The process id keeps runs at the same time out of each other's folder, which goes away again
  // once the picture is written.
  world.files.dataFolder = (fs::temp_directory_path() / fmt::format("client-screens-{}", getpid())).string();
  world.files.contentFolder = kContent;
  world.builtIn = PackProgram(kLanguages[static_cast<int>(language)]);
  RegisterAllTypes();
  SetUpdateOrder();
  Global::ManagerMakers = AllManagers();
  Render::Window window("screens", shape.width * 2, shape.height * 2, true);
  Render::BackEnd backEnd(kContent);
  SceneObject::Create("Global")->Add<Global>();
  Global::GameManager()->Setting()->buildConfig = BuildConfig::RELEASE;
  Global::DataManager()->SetLanguage(language);
  Global::DataManager()->TablesRead();
  SignInForSamples();
  if (sample.hasPlace) AddAllContent(kContent + "/resources");
  sample.open();
  // 150 frames are 2.5 seconds of game time, 40 are two thirds of a second. That is a minimum: the
  // loop goes on for as long as a page is still changing.
  const int frames = sample.hasPlace ? 150 : 40;
  constexpr const char* kNews = "Widgets/EventNotificationWidget";  // opens by itself; one sample asks for it
  for (int frame = 0; frame < frames || Global::PageManager()->IsChangingPage(); ++frame) {
    world.RunFrame(1.0 / 60);
    PageManager& pages = *Global::PageManager();
    if (pages.IsOpen(kNews) && sample.name != std::string_view("event-news")) pages.ReleaseWidget(kNews);
    if (sample.hasPlace) std::this_thread::sleep_for(std::chrono::milliseconds(1));  // scenes load beside it
  }
  world.thisDevice.screenWidth = shape.width * 2;  // whatever the graphic quality has made of it
  world.thisDevice.screenHeight = shape.height * 2;
  backEnd.Draw();
  Render::WritePng(Halve(window.Shot()), path);
  fs::remove_all(world.files.dataFolder);
}

// Needs neither tables nor a window, only the registered types. An unknown name ends in main's
// handler, with exit code 1.
void PrintLayout(const std::string& name) {
  World world;
  RegisterAllTypes();
  const ComponentType* type = FindComponentType(name);
  if (!type) throw std::runtime_error("There is no class " + name);
  std::fputs(Ui::DefaultLayout(*type).c_str(), stdout);
}

}  // namespace

// A static inside a function is built on the first call, so objects that are set up before main,
// in whatever order the files come, find the list ready.
std::vector<Sample>& Samples() {
  static std::vector<Sample> samples;
  return samples;
}

static std::string Usage() {
  std::string text =
      "screens-pictures FOLDER [4:3|20:9|kor|chn|eng|NAME]...\nscreens-pictures --layout TYPE\nThe names are:";
  for (const Sample& sample : Samples()) text += fmt::format(" {}", sample.name);
  return text + "\n";
}

int main(int count, char** words) try {
  if (count < 2 || words[1] == std::string_view("--help")) return std::fputs(Usage().c_str(), stderr), 1;
  if (count == 3 && words[1] == std::string_view("--layout")) return PrintLayout(words[2]), 0;
  // The last 0 keeps a driver that the environment already names.
  setenv("SDL_VIDEODRIVER", "offscreen", 0);
  ReadAllTables(kContent);
  fs::create_directories(words[1]);
  Shape shape;
  auto language = GameSlice::eLangs::ENG;
  bool isAll = true;
  // Captures by reference, so it draws with the shape and language in force at the moment of the
  // call. An empty name matches every sample.
  const auto draw = [&](std::string_view name) {
    bool isKnown = false;
    for (const Sample& sample : Samples()) {
      if (!name.empty() && name != sample.name) continue;
      Draw(sample, shape, language, fmt::format("{}/{}{}.png", words[1], sample.name, shape.name));
      isKnown = true;
    }
    if (!isKnown) throw std::runtime_error(fmt::format("There is no picture {}. Try --help.", name));
  };
  for (const std::string word : std::span(words + 2, words + count)) {
    if (const auto read = Shape::Read(word)) {
      shape = *read;
    } else if (const auto found = std::ranges::find(kLanguages, word); found != std::end(kLanguages)) {
      // The position in kLanguages becomes the enum value, and Draw turns it back into a word by
      // the same position. Both lists must keep the same order.
      language = static_cast<GameSlice::eLangs>(found - std::begin(kLanguages));
      ReadAllTables(kContent, word);
    } else {
      // Only a sample's name ends up here. Shapes and languages leave isAll set, so "out kor 4:3"
      // draws all samples in Korean at 4:3.
      isAll = false;
      draw(word);
    }
  }
  if (isAll) draw("");
  return 0;
} catch (const std::exception& error) {
  return std::fprintf(stderr, "%s\n", error.what()), 1;
}
