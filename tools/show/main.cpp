// Draws the views of content/views.json: characters in a place, with the screens above them. --help tells the rest.
#include "engine/World.h"
#include "engine/widgets/Layouts.h"
#include "engine/widgets/Letters.h"
#include "render/Painter.h"
#include "tools/show/SampleScreens.h"
#include "tools/show/SampleStates.h"
#include "tools/show/Stage.h"

#include <SDL.h>

#include <chrono>
#include <filesystem>
#include <glm/gtc/matrix_transform.hpp>
#include <set>

using Render::Picture;

namespace {

// Printed for --help with exit code 0, and for an unknown option or a missing view with 1. The
// defaults told here repeat those in Options, so they have to change together.
constexpr const char* kHelp =
    R"(show VIEW [OUT.png]            a view of content/views.json, or its JSON itself; without a file: in a window
  --size W H                   1280 720
  --unsafe LEFT RIGHT          units that a notch takes
  --finer N                    draws N times as large and makes it small again, for smooth edges: 2
  --plain                      without the screens
  --screens NAME...            others than the view's; a + before a name: by its default layout
  --seconds S                  since the screens were opened: 10
  --frames N                   tells what a frame costs
show --sheet OUT.png NAME STATE:SECONDS...   a character's states, each in eight pictures; --set PARAMETER=VALUE first
show --portraits FOLDER        the icons of characters, of what players can choose, and of weapons, whole heroes, and places
show --layout TYPE             the layout that a class gets without one
)";

using Clock = std::chrono::steady_clock;
// In milliseconds, with fractions. The steady clock does not jump when the system's time is set.
double Since(Clock::time_point began) {
  return std::chrono::duration<double, std::milli>(Clock::now() - began).count();
}

struct Options {
  // For --portraits, out is a folder, and for --layout the name of a class.
  std::string view, out;
  int width = 1280, height = 720, finer = 2, frames = 0;
  float unsafeLeft = 0, unsafeRight = 0;
  double seconds = 10;
  // hasScreens tells an empty --screens, which shows none, from a missing one, which leaves the
  // view's own. Once it is set, plain words are taken as screens, so VIEW and OUT.png have to come
  // before it.
  bool isPlain = false, hasScreens = false;
  // rest holds VIEW and OUT.png, or for a sheet the character and then its STATE:SECONDS pairs.
  std::vector<std::string> screens, settings, rest;
};

// Owns SDL and the GL context. Whatever uses GL is declared after it, so that it is built later
// and destroyed earlier.
class Window {
 public:
  Window(int width, int height, bool isShown) {
    // SDL_Init chooses the driver, so the hint has to come first. The offscreen driver needs no
    // display.
    if (!isShown) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    SDL_Init(SDL_INIT_VIDEO);
    // Attributes count for windows created afterwards, so these have to stay above
    // SDL_CreateWindow.
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
    SDL_GL_SetAttribute(SDL_GL_ALPHA_SIZE, 8);  // for pictures that are cut out
    window_ = SDL_CreateWindow("show", SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height,
                               SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE);
    if (!window_ || !SDL_GL_CreateContext(window_)) throw std::runtime_error(SDL_GetError());
  }
  ~Window() { SDL_Quit(); }
  // A copy would call SDL_Quit a second time.
  Window(const Window&) = delete;
  void Swap() { SDL_GL_SwapWindow(window_); }

 private:
  SDL_Window* window_;
};

// What was drawn, made smaller; with alpha only where colours may be cut out.
Picture Shot(int width, int height, int finer, bool isCutOut = false) {
  const int wide = width * finer;
  std::vector<std::uint8_t> pixels(std::size_t(wide) * std::size_t(height * finer) * 4);
  // Expects the caller to have just drawn width * finer by height * finer pixels from the lower
  // left corner.
  glReadPixels(0, 0, wide, height * finer, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
  Picture picture{width, height, {}};
  // GL's first row is the lowest and a picture's first row is the highest, so this runs from
  // height - 1 down to 0.
  for (int y = height; y-- > 0;) {
    for (int x = 0; x < width; ++x) {
      int sum[4] = {};
      // j counts through a block of finer by finer pixels: with finer 2, j = 3 is its second row
      // and second column.
      for (int j = 0; j < finer * finer; ++j) {
        for (int k = 0; k < 4; ++k)
          sum[k] += pixels[std::size_t(((y * finer + j / finer) * wide + x * finer + j % finer) * 4 + k)];
      }
      // Divides colours by the covered part of the block, so that edges don't darken. With finer
      // 2, two opaque pixels of red 200 and two empty black ones sum to 400 and an alpha of 510:
      // 510 / 255 = 2, so red stays 200 and alpha becomes 127. At least 1, as an empty block would
      // divide by zero.
      const int drawn = isCutOut ? std::max(1, sum[3] / 255) : finer * finer;
      for (int k = 0; k < 3; ++k) picture.pixels.push_back(std::uint8_t(std::min(255, sum[k] / drawn)));
      picture.pixels.push_back(std::uint8_t(isCutOut ? sum[3] / (finer * finer) : 255));
    }
  }
  return picture;
}

// The screens over a view, as a client would have them: a canvas, a painter, and what they draw with.
class Screens {
 public:
  // Members are built in the order of their declaration, which matters here: layouts_ takes
  // theme_, painter_ takes glyphs_ and icons_, and top_ is added to canvas_.
  Screens(Render::Renderer& renderer, const std::string& content)
      : theme_(ReadFile(content + "/layouts/theme.txt")),
        layouts_(Ui::Layouts::FromFolder(content + "/layouts"), theme_),
        glyphs_(renderer, TextLetters()),
        icons_(content + "/fonts/icons.txt", content + "/fonts/Pictures.ttf", content + "/resources/Icons/"),
        painter_(renderer, glyphs_, icons_, [](const auto&) { return Render::Texture(); }),
        canvas_(SceneObject::Create("Canvas")),
        top_(canvas_->Add<Box>()) {
    // Texts are shown by number, so message 12 reads "text 12".
    layouts_.message = [](int number) { return "text " + std::to_string(number); };
  }

  // At least 1280 x 720 units on every screen; what is longer gets more of them.
  void SetSize(int width, int height, float unsafeLeft, float unsafeRight) {
    // The tighter side decides: 1920 x 1440 pixels give min(1.5, 2) = 1.5 and so 1280 x 960 units.
    // 2560 x 1440 gives 1280 x 720 units again, so --finer adds pixels without moving a widget.
    const float scale = std::min(float(width) / 1280, float(height) / 720);
    units_ = {float(width) / scale, float(height) / scale};
    top_->SetRoom(units_, {unsafeLeft, 0, unsafeRight, 0});
  }

  // Takes a copy of the name, as a leading + is cut off. The default layout has to be chosen
  // before the screen is opened.
  void Open(std::string name) {
    if (name[0] == '+') name.erase(0, 1), layouts_.UseDefault(*FindComponentType(name));
    FillScreen(layouts_.Open(name, canvas_));
  }
  // Finds objects by name below the canvas, so it has to follow the Open that creates them.
  void Reveal(const std::string& name) { SetActive(canvas_->FindBelow(name, Visit::All), true); }

  void Draw(double time) {
    // The widgets are collected anew for each picture, between Begin and End, and drawn after
    // that.
    painter_.Begin(time);
    painter_.Collect(*top_);
    painter_.End();
    painter_.Draw({units_});
  }
  std::size_t Quads() const { return painter_.QuadCount(); }

 private:
  const Ui::Theme theme_;
  Ui::Layouts layouts_;
  Render::GlyphAtlas glyphs_;
  Render::Icons icons_;
  Render::Painter painter_;
  Ref<SceneObject> canvas_;
  Ref<Box> top_;
  glm::vec2 units_{1280, 720};
};

Json ViewOf(const std::string& name, const std::string& content) {
  // JSON from the command line is returned as it is; a "like" in it is not looked up. The last
  // argument of parse permits comments.
  if (name.starts_with('{')) return Json::parse(name, nullptr, true, true);
  const Json views = Json::parse(ReadFile(content + "/views.json"), nullptr, true, true).at("views");
  if (!views.contains(name)) throw std::runtime_error("content/views.json has no " + name);
  Json view = views.at(name);
  if (view.contains("like")) {
    // The view's keys replace those of the base as a whole: a base with eye and lens 40 and a view
    // with lens 20 give that eye and lens 20. Nested objects are not merged, and a "like" of the
    // base is not followed.
    Json base = views.at(view["like"].get<std::string>());
    base.update(view);
    return base;
  }
  return view;
}

int ShowView(const Options& options, const std::string& content) {
  // Without a file a view opens in a window, except when frames are to be measured.
  const bool isWindow = options.out.empty() && options.frames == 0;
  // Smoothing is for saved pictures; a window and a measurement use the plain size.
  const int finer = isWindow || options.frames ? 1 : options.finer;
  const int width = options.width * finer, height = options.height * finer;
  Window window(width, height, isWindow);
  Render::Renderer renderer(content + "/shaders");
  Stage stage(renderer, content);
  const Json view = ViewOf(options.view, content);
  stage.Show(view);
  Screens screens(renderer, content);
  screens.SetSize(width, height, options.unsafeLeft, options.unsafeRight);
  // value takes its type from the default, so this makes the result a list of strings when the
  // view has no such key.
  const std::vector<std::string> none;
  if (!options.isPlain) {
    for (const std::string& name : options.hasScreens ? options.screens : view.value("screens", none))
      screens.Open(name);
    for (const std::string& name : view.value("open", none)) screens.Reveal(name);
  }
  if (isWindow) {
    const auto began = Clock::now();
    for (double last = 0;;) {
      for (SDL_Event event; SDL_PollEvent(&event);) {
        if (event.type == SDL_QUIT || event.type == SDL_KEYDOWN) return 0;
      }
      const double now = Since(began) / 1000;
      // The world moves by the real time since the last frame, so its speed does not depend on the
      // frame rate.
      World::Current().RunFrame(now - last);
      last = now;
      stage.Draw(width, height, now);
      screens.Draw(now);
      window.Swap();
    }
  }
  // The time comes from --seconds and not from the clock.
  stage.Draw(width, height, options.seconds);
  screens.Draw(options.seconds);
  // The picture is read back before the measurement below draws over it.
  if (!options.out.empty()) Render::WritePng(Shot(options.width, options.height, finer), options.out);
  if (!options.frames) return 0;
  std::vector<double> world, scene, widgets;
  for (int i = 0; i < options.frames; ++i) {
    auto began = Clock::now();
    // A fixed step of a sixtieth of a second, so that each measured frame has the same time to
    // simulate however long it takes.
    World::Current().RunFrame(1 / 60.0);
    world.push_back(Since(began));
    began = Clock::now();
    stage.Draw(width, height, options.seconds + i / 60.0);
    // GL calls may return before the work is done; waiting here puts the drawing into the scene's
    // time and keeps it out of the widgets'.
    glFinish();
    scene.push_back(Since(began));
    began = Clock::now();
    screens.Draw(options.seconds + i / 60.0);
    glFinish();
    widgets.push_back(Since(began));
  }
  // The median, so that a few slow frames hardly matter. With an even number it is the upper of
  // the middle two: index 2 of 4. It sorts the caller's list.
  const auto middle = [](std::vector<double>& times) {
    std::ranges::sort(times);
    return times[times.size() / 2];
  };
  printf("%s: %d triangles in %d draw calls; a frame: world %.2f ms, scene %.1f ms, widgets %.1f ms\n",
         options.view.c_str(), stage.triangles, renderer.drawCalls, middle(world), middle(scene), middle(widgets));
  return 0;
}

int ShowSheet(const Options& options, const std::string& content) {
  // Size of one row after shrinking; eight pictures share it, 160 pixels each.
  constexpr int kPictures = 8, kWidth = 1280, kHeight = 200;
  Window window(kWidth * 2, kHeight * 2, false);
  Render::Renderer renderer(content + "/shaders");
  Stage stage(renderer, content);
  // at throws when no character is given, and main prints the error.
  const std::string& name = options.rest.at(0);
  stage.outline = 0.0015f;
  // Placed just to be measured; the Clear in the loop removes it before the first row.
  stage.Place({name, "", 0, {}, 180});
  // Scale for large figures: one that reaches up to 3.44 gives 2, while one below 1.72 stays at 1.
  const float size = std::max(1.f, stage.Reach().second.y / 1.72f);
  // Distance and heights grow with size, so large figures fill a row like small ones. The narrow
  // lens from far away shows the outer figures from nearly the same side as the middle ones.
  stage.eye = {0, 5.1f * size, -24 * size}, stage.at = {0, .72f * size, 0}, stage.lens = 5;
  stage.shadowRadius = 7 * size;
  Picture all{kWidth, 0, {}};
  for (std::size_t i = 1; i < options.rest.size(); ++i) {
    const std::string& row = options.rest[i];
    const std::size_t colon = row.find(':');
    const float length = std::stof(row.substr(colon + 1));
    stage.Clear();
    // With a length of 1.6 the pictures are at 0.001, 0.201 and so on up to 1.401; the end itself
    // is left out, as a loop would show its start twice. The figures stand from -3.5 to 3.5 steps,
    // centred on 0.
    for (int k = 0; k < kPictures; ++k)
      stage.Place({name,
                   row.substr(0, colon),
                   float(k) * length / kPictures + .001f,
                   {(float(k) - 3.5f) * 1.55f * size, 0, 0},
                   145},
                  options.settings);
    stage.Draw(kWidth * 2, kHeight * 2, 0);
    const Picture one = Shot(kWidth, kHeight, 2);
    // Rows have the same width, so appending pixels puts one row below the other.
    all.pixels.insert(all.pixels.end(), one.pixels.begin(), one.pixels.end());
    all.height += kHeight;
  }
  Render::WritePng(all, options.out);
  return 0;
}

// Cuts a round picture out, on a ground that is light behind the head.
void Frame(Picture& picture, const glm::vec3& ground) {
  // Taken from the width for both directions, so the picture has to be square.
  const float middle = float(picture.width) / 2;
  for (int y = 0; y < picture.height; ++y) {
    for (int x = 0; x < picture.width; ++x) {
      std::uint8_t* pixel = &picture.pixels[std::size_t(y * picture.width + x) * 4];
      // The half measures from the pixel's centre, which keeps the circle symmetrical.
      const float way = glm::length(glm::vec2(float(x) + .5f - middle, float(y) + .5f - middle));
      // From 1.35 times the ground in the middle to 0.4 times at the rim: 100 goes from 135 to 40.
      const glm::vec3 behind = ground * (1.35f - 0.95f * way / middle);
      const float part = float(pixel[3]) / 255;
      // Lays the picture over the ground by its alpha, and clamps, as a bright ground can exceed
      // 255.
      for (int k = 0; k < 3; ++k)
        pixel[k] = std::uint8_t(std::clamp(float(pixel[k]) * part + behind[k] * (1 - part), 0.f, 255.f));
      // Has to follow the blending, which needs the old alpha. The rim fades over one pixel: 1 or
      // more inside gives 255, half a pixel 127, outside 0.
      pixel[3] = std::uint8_t(std::clamp((middle - way) * 255, 0.f, 255.f));
    }
  }
}

// Under the names that the game's tables give to the icons.
class Portraits {
 public:
  // One hidden window serves all the sizes, so it is as wide as the widest drawing and as high as
  // the highest: 1920 x 1280. A larger picture needs a larger window, as pixels outside it cannot
  // be read.
  Portraits(const std::string& folder, const std::string& content)
      : folder_(folder),
        content_(content),
        window_(kArea.x * 2, kWhole.y * 2, false),
        renderer_(content + "/shaders"),
        stage_(renderer_, content) {
    std::filesystem::create_directories(folder);
    // Without a backdrop the empty parts keep no alpha, which Save and Whole rely on to cut
    // figures out.
    stage_.outline = .003f, stage_.hasBackdrop = false, stage_.shadowRadius = 2;
  }

  // The order follows the stage's switches: heads, choices and weapons are made unarmed, whole
  // figures armed, and places last, with the backdrop on.
  void Make() {
    stage_.isArmed = false;
    const Json cast = Json::parse(ReadFile(content_ + "/cast.json"));
    for (const auto& [name, line] : cast.items()) {
      if (!line.contains("icon")) continue;
      const std::string icon = line["icon"].get<std::string>();
      // The head's size in the picture's units, scaled with the figure; lines without these values
      // get the defaults.
      Head(name, line.value("head", .36f) * line.value("scale", 1.f), line.value("rise", .5f));
      Save(icon, icon.starts_with("Monster") ? glm::vec3(206, 160, 96) : glm::vec3(74, 120, 190));
    }
    for (const Json& row : Rows("CharacterCostomizeTable", "CostomizeTable")) {
      for (const char* column : {"Body_Icon", "Face_Icon", "Hair_Icon"}) {
        for (const Json& icon : row.at(column)) Choice(icon.get<std::string>());
      }
    }
    for (const Json& item : Rows("ItemTable", "Item")) {
      if (!item.contains("WeaponName")) continue;
      const std::string name = item["WeaponName"].get<std::string>();
      // Pads to three digits: 7 becomes 1007 and then "007". This works for 0 to 999.
      const std::string number = std::to_string(1000 + item["WeaponIndex"].get<int>()).substr(1);
      Weapon("Weapons/" + name + "/" + name + "_" + number);
      Save(item.at("Icon_path").get<std::string>(), {});
    }
    stage_.isArmed = true;
    for (const auto& [name, line] : cast.items()) {
      if (line.contains("held")) Whole(name, line);
    }
    stage_.hasBackdrop = true;
    // Levels can share a place. Each level gets its own view, but a set keeps one map per place.
    std::set<std::string> places;
    for (const Json& field : Rows("HuntTable", "FieldInfo")) {
      const std::string level = field.at("Level_Path").get<std::string>();
      // Takes what stands between the first two underscores: "Hunt_Quay_03" gives "Scenes/Quay".
      // Without a second underscore it takes the rest.
      const std::size_t name = level.find('_') + 1;
      const std::string place = "Scenes/" + level.substr(name, level.find('_', name) - name);
      places.insert(place);
      Area(place, level, field.at("Area_Image").get<std::string>());
    }
    for (const std::string& place : places) Map(place);
  }

 private:
  static constexpr int kSize = 128, kMap = 256;
  static constexpr glm::ivec2 kWhole{640, 640}, kArea{960, 540};

  // Returns a copy, as the parsed document ends with this call. A missing key throws.
  Json Rows(const std::string& table, const char* name) const {
    return Json::parse(ReadFile(content_ + "/tables/" + table + ".json")).at(name);
  }
  // Lens is an angle in degrees. At 14 sizes away, 10 degrees show about 2.45 sizes in a square
  // picture, so a size of .36 shows about .88 units, with little perspective.
  void Look(const glm::vec3& at, float size) {
    stage_.at = at;
    stage_.eye = at + glm::vec3(0, size * .8f, -size * 14);
    stage_.lens = 10;
  }
  // The figure has to stand before HeadOf can find its head. rise is a share of size: .36 and .5
  // aim .18 above it. Drawing is left to Save.
  void Head(const std::string& figure, float size, float rise) {
    stage_.Clear();
    stage_.Place({figure, "Idle", .2f, {}, 158});
    Look(stage_.HeadOf() + glm::vec3(0, size * rise, 0), size);
  }
  // "Melee_Hair2": the part Characters/Melee/Melee_Hair_002 together with the usual ones.
  void Choice(const std::string& icon) {
    // "Melee_Hair2" gives the kind "Melee" and the path "Characters/Melee/Melee".
    const std::string kind = icon.substr(0, icon.find('_')), path = "Characters/" + kind + "/" + kind;
    Json line = {{"parts", Json::array()}, {"animator", path + "_Battle"}};
    for (const char* part : {"Face", "Hair", "Body"}) {
      // The last character is the chosen number, so a choice has one digit; the other parts take
      // 1.
      const bool isChosen = icon.find(part) != std::string::npos;
      line["parts"].push_back(path + "_" + part + "_00" + (isChosen ? icon.back() : '1'));
    }
    const bool isBody = icon.find("Body") != std::string::npos;
    // For a body the view is wider and aims lower: .62 * -.45 is about .28 below the head.
    Head(line.dump(), isBody ? .62f : .36f, isBody ? -.45f : .5f);
    if (icon.find("Hair") != std::string::npos) {  // from behind
      // Just the figure is replaced; the camera stays where Head has put it.
      stage_.Clear();
      stage_.Place({line.dump(), "Idle", .2f, {}, 60});
    }
    Save(icon, {132, 112, 176});
  }
  void Weapon(const std::string& path) {
    stage_.Clear();
    stage_.Place({path, "", 0, {}, -90, -128});
    const auto [low, high] = stage_.Reach();
    const glm::vec3 size = high - low;
    // Look shows about 2.45 sizes, and 2.45 * .41 is about 1, so the longer of width and height
    // fills the picture.
    Look((low + high) * .5f, std::max(size.x, size.y) * .41f);
  }
  // Somebody in the middle of a skill, beside the model: "Companions/Bosk/Bosk_CutIn".
  void Whole(const std::string& figure, const Json& line) {
    const std::string part = line.at("parts").at(0).get<std::string>();
    const bool isHero = part.starts_with("Characters/");
    stage_.Clear();
    // Heroes stand in "Idle"; other figures are caught .45 seconds into "One".
    stage_.Place({figure, isHero ? "Idle" : "One", isHero ? .2f : .45f, {}, line.value("turn", 158.f)});
    Look({0, .86f, 0}, .8f);
    stage_.Draw(kWhole.x * 2, kWhole.y * 2, 0);
    Render::WritePng(Shot(kWhole.x, kWhole.y, 2, true),
                     content_ + "/resources/" + part.substr(0, part.find('_')) + "_CutIn.png");
  }
  // A battlefield's 50 metres from above, for the minimap: "Scenes/Quay_Map".
  void Map(const std::string& place) {
    // Twice atan(25 / 60) is about 45.2 degrees, which shows exactly 50 units at ground level. The
    // eye is moved .1 off the vertical, as looking straight down would leave a camera with an
    // upright up vector no sideways direction.
    constexpr float kHeight = 60, kHalf = 25;
    stage_.Show({{"place", place},
                 {"eye", {0, kHeight, -0.1}},
                 {"at", {0, 0, 0}},
                 {"lens", glm::degrees(2 * std::atan(kHalf / kHeight))},
                 {"shadows", kHalf}});
    stage_.Draw(kMap * 2, kMap * 2, 0);
    Render::WritePng(Shot(kMap, kMap, 2), content_ + "/resources/" + place + "_Map.png");
  }
  // As it looks from its border, in the level's light: for those who wait for a battle.
  void Area(const std::string& place, const std::string& level, const std::string& name) {
    Json view = {{"place", place}, {"eye", {8, 3, -15}}, {"at", {-2.5, 3, 4}}, {"lens", 46}, {"shadows", 20}};
    for (const Json& object : Json::parse(ReadFile(content_ + "/scenes/" + level + ".json"))) {
      // The level's own preset, from the first component of its "Light"; without such an object
      // the view names no light.
      if (object.at("name") == "Light") view["light"] = object["components"][0]["Engine::SceneLight"]["preset"];
    }
    stage_.Show(view);
    stage_.Draw(kArea.x * 2, kArea.y * 2, 0);
    const std::string file = content_ + "/resources/" + name + ".png";
    // The name comes from a table and may contain folders, which have to exist before the picture
    // is written.
    std::filesystem::create_directories(std::filesystem::path(file).parent_path());
    Render::WritePng(Shot(kArea.x, kArea.y, 2), file);
  }
  // On a round ground, or cut out where there is none.
  void Save(const std::string& icon, const glm::vec3& ground) {
    // Four times as large in both directions, so 16 drawn pixels make one of the icon.
    stage_.Draw(kSize * 4, kSize * 4, 0);
    Picture picture = Shot(kSize, kSize, 4, true);
    // Zero stands for no ground, so a black one cannot be asked for.
    if (ground != glm::vec3()) Frame(picture, ground);
    Render::WritePng(picture, folder_ + "/" + icon + ".png");
  }

  const std::string folder_, content_;
  // Has to stay above renderer_ and stage_: members are built in this order, and those need the GL
  // context.
  Window window_;
  Render::Renderer renderer_;
  Stage stage_;
};

}  // namespace

// The try covers the whole function, so a bad number, a missing value or an unreadable view ends
// here as a message on stderr and exit code 1.
int main(int argc, char** argv) try {
  Options options;
  const std::vector<std::string> words(argv + 1, argv + argc);
  const std::string content = CONTENT_FOLDER;
  std::string mode;
  for (std::size_t i = 0; i < words.size(); ++i) {
    const std::string& word = words[i];
    // Moves i past the value, so the loop does not read it as a word of its own. at throws when
    // the value is missing.
    const auto next = [&]() -> const std::string& { return words.at(++i); };
    // The comma operator runs from left to right, so the width is read before the height.
    if (word == "--size")
      options.width = std::stoi(next()), options.height = std::stoi(next());
    else if (word == "--unsafe")
      options.unsafeLeft = std::stof(next()), options.unsafeRight = std::stof(next());
    else if (word == "--finer")
      options.finer = std::stoi(next());
    else if (word == "--frames")
      options.frames = std::stoi(next());
    else if (word == "--seconds")
      options.seconds = std::stod(next());
    else if (word == "--plain")
      options.isPlain = true;
    else if (word == "--set")
      options.settings.push_back(next());
    else if (word == "--sheet")
      mode = word, options.out = next();
    else if (word == "--portraits" || word == "--layout")
      mode = word, options.out = next();
    else if (word == "--screens")
      options.hasScreens = true;
    else if (word.starts_with("--"))
      return fputs(kHelp, stdout), word != "--help";
    else if (options.hasScreens)
      options.screens.push_back(word);
    else
      options.rest.push_back(word);
  }
  // Lives until main ends, longer than the stage and screens that are made in the functions called
  // below.
  World world;
  world.files.contentFolder = CONTENT_FOLDER;
  // Classes are looked up by name later, by --layout and by screens with a +, so registration
  // comes before the modes part.
  RegisterComponent<Animator>();
  RegisterLayoutWidgets();
  RegisterMotionStates();
  RegisterScreens();
  // Needs neither a window nor a GL context, as it just prints text.
  if (mode == "--layout") {
    const ComponentType* type = FindComponentType(options.out);
    if (!type) throw std::runtime_error("There is no class " + options.out);
    return fputs(Ui::DefaultLayout(*type).c_str(), stdout), 0;
  }
  if (mode == "--sheet") return ShowSheet(options, content);
  if (mode == "--portraits") return Portraits(options.out, content).Make(), 0;
  // Checked after the other modes, which do not need a view.
  if (options.rest.empty()) return fputs(kHelp, stdout), 1;
  options.view = options.rest[0];
  if (options.rest.size() > 1) options.out = options.rest[1];
  return ShowView(options, content);
} catch (const std::exception& error) {
  return fprintf(stderr, "%s\n", error.what()), 1;
}
