// Draws the icons of characters, of what players can choose for theirs, and of weapons; whole heroes; maps of the
// battlefields, and views of them: portraits CAST. The file says who there is. The content's build runs this program,
// so it needs no more than the engine.
#include "base/JsonValues.h"
#include "engine/EngineTypes.h"
#include "engine/World.h"
#include "engine/animation/Animator.h"
#include "engine/assets/Model.h"
#include "engine/device/Device.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/Renderer.h"
#include "render/SceneDrawer.h"
#include "render/Window.h"

#include <SDL.h>

#include <GLES3/gl3.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <functional>
#include <set>

namespace {

const std::string kContent = CONTENT_FOLDER, kResources = kContent + "/resources/";

// Read as binary, because models come through here too and must arrive byte for byte.
std::string ReadFile(const std::string& path) {
  std::ifstream in(path, std::ios::binary);
  if (!in) throw std::runtime_error("There is no " + path);
  return {std::istreambuf_iterator<char>(in), {}};
}

// A controller of which only the clips count: what its states mean is told to nobody here.
void KeepClips(Json& controller) {
  // Goes down through objects only; arrays and plain values stay as they were read.
  if (!controller.is_object()) return;
  controller.erase("do");
  controller.erase("events");
  for (Json& part : controller) KeepClips(part);
}

// Must be built before the window: the hint chooses the video driver when SDL's video starts, and
// the alpha size counts only for a GL context made afterwards.
struct Offscreen {
  Offscreen() {
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    SDL_InitSubSystem(SDL_INIT_VIDEO);
    SDL_GL_SetAttribute(SDL_GL_ALPHA_SIZE, 8);  // for pictures that are cut out
  }
};

// One camera and one light serve all pictures. Each picture goes the same way: Place puts the
// models there, the camera is set by Look or by hand, Shot draws, and Keep writes the file. The
// camera and the light keep their settings from one picture to the next, so the order in Make
// matters.
class Portraits {
 public:
  explicit Portraits(const std::string& cast) : cast_(Json::parse(ReadFile(cast))) {
    for (const char* folder : {"Icons", "Areas"}) std::filesystem::create_directories(kResources + folder);
    camera_->hasBackdrop = false;
    // With this narrow angle and Look's distance of 14 sizes, a picture shows about 1.23 sizes to
    // each side of the point looked at.
    camera_->fieldOfView = 10;
    camera_->farthest = 100;
  }

  // Maps and areas come last, as they change the camera's angle, its distances and the backdrop,
  // which icons and whole heroes take as the constructor set them.
  void Make() {
    for (const Json& one : cast_) {
      const std::string icon = one["icon"].get<std::string>();
      // The head's size is multiplied by the model's scale, so that large and small characters
      // fill their icons alike.
      Head(one, one.value("head", .36f) * one.value("scale", 1.f), one.value("rise", .5f));
      Save(icon, icon.starts_with("Monster") ? Color{.81f, .63f, .38f, 1} : Color{.29f, .47f, .75f, 1});
    }
    for (const Json& row : Rows("CharacterCostomizeTable", "CostomizeTable")) {
      for (const char* column : {"Body_Icon", "Face_Icon", "Hair_Icon"}) {
        for (const Json& icon : row.at(column)) Choice(icon.get<std::string>());
      }
    }
    for (const Json& item : Rows("ItemTable", "Item")) {
      if (!item.contains("WeaponName")) continue;
      const std::string name = item["WeaponName"].get<std::string>();
      Weapon(fmt::format("Weapons/{0}/{0}_{1:03}_Model", name, item["WeaponIndex"].get<int>()));
      // The empty colour means no ground: the weapon stays cut out.
      Save(item.at("Icon_path").get<std::string>(), {});
    }
    for (const Json& one : cast_) {
      if (one.contains("held")) Whole(one);
    }
    const std::vector<Json> fields = Rows("HuntTable", "FieldInfo");
    // Several fields can lie in one place. The set makes its map once, while each field still gets
    // its own view.
    std::set<std::string> places;
    for (const Json& field : fields) places.insert(PlaceOf(field));
    for (const std::string& place : places) Map(place);
    for (const Json& field : fields) Area(field);
  }

 private:
  static constexpr int kIcon = 128, kMap = 320, kWhole = 640, kAreaWidth = 960, kAreaHeight = 540;

  static Json Rows(const std::string& table, const char* name) {
    return Json::parse(ReadFile(kContent + "/tables/" + table + ".json")).at(name);
  }

  static std::string PlaceOf(const Json& field) {
    const std::string level = field.at("Level_Path").get<std::string>();
    // Takes what stands between the first underscore and the second, or the end: "Battle_Quay"
    // gives "Scenes/Quay". Without a second one the length is far too large, and substr stops at
    // the end.
    const std::size_t name = level.find('_') + 1;
    return "Scenes/" + level.substr(name, level.find('_', name) - name);
  }

  Ref<SceneObject> Copy(const std::string& path) {
    // The file is read only the first time. The model itself is never shown: callers get copies,
    // which Place can destroy without harm to the next one.
    auto& model = models_[path];
    if (!model) model = ReadModel(path, ReadFile(kResources + path + ".glb"), assets_);
    return Instantiate(model);
  }
  Ref<AnimatorController> Controller(const std::string& path) {
    const auto read = [](std::string_view other) {
      // The last two arguments let parse throw on errors and skip comments in the text.
      Json text = Json::parse(ReadFile(fmt::format("{}{}.animator", kResources, other)), nullptr, true, true);
      KeepClips(text);
      return text.dump();
    };
    // Sets of clips are kept by name and shared between controllers. The controller gets only a
    // reference; motions_ owns the set.
    const auto find = [this](std::string_view clips) {
      auto& set = motions_[std::string(clips)];
      if (!set) {
        const std::string name(clips);
        set = std::make_unique<MotionSet>(name, ReadFile(kResources + name + ".glb"));
      }
      return Ref(set.get());
    };
    auto& controller = controllers_[path];
    if (!controller) controller = std::make_unique<AnimatorController>(path, read(path), read, find);
    return Ref(controller.get());
  }

  // Each part stands on bones of its own, all in the pose of a controller's "Idle".
  void Place(const std::vector<std::string>& parts, const std::string& controller, const Vector3& turned, float size,
             const Json& held = {}) {
    // What the last picture showed goes at once, before the new parts come, or both would be in
    // the next shot.
    for (const Ref<SceneObject>& one : shown_) DestroyNow(one);
    shown_.clear();
    for (const std::string& part : parts) {
      const Ref<SceneObject> host = shown_.emplace_back(Copy(part));
      host->SetLocalScale({size, size, size});
      // Without a controller, as for weapons and places, the model stays in the pose it was read
      // with.
      if (!controller.empty()) {
        const Ref<Animator> animator = host->Add<Animator>();
        animator->SetController(Controller(controller));
        animator->Play(NameHash("Idle"));
        animator->Advance(0);  // into the state
        // Every part is brought to the same moment of "Idle", 0.2 seconds in, so that face, hair
        // and body fit together though their bones are separate.
        animator->Advance(.2f);
      }
      // Weapons go to the first part only; otherwise each part's skeleton would carry a copy.
      // Without "held" the value is null and the loop has nothing to do.
      if (host == shown_.front()) {
        for (const auto& [anchor, weapon] : held.items()) {
          Copy(weapon.get<std::string>() + "_Model")
              ->SetParent(host->FindBelow(anchor, Visit::All), Placement::KeepLocal);
        }
      }
      host->SetPosition({});
      host->SetRotation(FromEuler(turned));
      // Comes after the weapons are attached, so that they get the outline too.
      for (const Ref<Engine::Renderer>& renderer : host->GetAllBelow<Engine::Renderer>())
        renderer->values.Set("outline", .003f);
    }
  }
  void Look(const Vector3& at, float size) {
    const Vector3 from = at + Vector3{0, size * .8f, -size * 14};
    // Half the distance to the subject: for a head of size .36 the camera is about 5 away and
    // draws from 2.52 on. Anything nearer is cut off.
    camera_->nearest = size * 7;  // outlines need the finer depth
    camera_->Host()->SetPosition(from);
    camera_->Host()->SetRotation(LookRotation(at - from, {}));
  }

  void Head(const Json& one, float size, float rise, float turn = 158) {
    Place(one.at("parts"), one.at("animator"), {0, turn, 0}, one.value("scale", 1.f));
    Ref<SceneObject> head = shown_.front()->FindBelow("Bip001 Head");
    // The bone is asked after Place, so the camera aims at the head where the pose has put it. A
    // model without that bone is looked at 1 above the ground. The rise counts in sizes: the .62
    // and -.45 for bodies aim .28 below the bone.
    Look((head ? head->Position() : Vector3{0, 1, 0}) + Vector3{0, size * rise, 0}, size);
  }
  // "Melee_Hair2": the part Characters/Melee/Melee_Hair_002 together with the usual ones.
  void Choice(const std::string& icon) {
    const std::string kind = icon.substr(0, icon.find('_')), path = "Characters/" + kind + "/" + kind;
    Json one = {{"parts", Json::array()}, {"animator", path + "_Battle"}};
    for (const char* part : {"Face", "Hair", "Body"}) {
      const bool isChosen = icon.find(part) != std::string::npos;
      // Only the part that the icon names takes its number, the others take 1: "Melee_Hair2" gives
      // Face_001, Hair_002 and Body_001. The number is the icon's last character, so a single
      // digit.
      one["parts"].push_back(path + "_" + part + "_00" + (isChosen ? icon.back() : '1'));
    }
    if (icon.find("Body") != std::string::npos) Head(one, .62f, -.45f);
    if (icon.find("Hair") != std::string::npos) Head(one, .36f, .5f, 60);
    if (icon.find("Face") != std::string::npos) Head(one, .21f, .7f, 170);  // eyes and paint tell them apart
    Save(icon, {.52f, .44f, .69f, 1});
  }
  void Weapon(const std::string& path) {
    const Vector3 turned{-128, -90, 0};
    Place({path}, {}, turned, 1);
    const Bounds& bounds = shown_.front()->GetBelow<SkinnedRenderer>()->mesh->bounds;
    // Starts inside out, so that the first corner replaces both ends.
    Vector3 low{1e9f, 1e9f, 1e9f}, high = low * -1;
    // The bits of the corner's number choose between the box's ends: corner 5 is the greatest x,
    // the least y and the greatest z. All eight are needed, as the weapon is turned and any of
    // them may end up outermost.
    for (int corner = 0; corner < 8; ++corner) {
      const Vector3 at =
          shown_.front()->ToWorld({corner & 1 ? bounds.max.x : bounds.min.x, corner & 2 ? bounds.max.y : bounds.min.y,
                                   corner & 4 ? bounds.max.z : bounds.min.z});
      low = {std::min(low.x, at.x), std::min(low.y, at.y), std::min(low.z, at.z)};
      high = {std::max(high.x, at.x), std::max(high.y, at.y), std::max(high.z, at.z)};
    }
    // Look shows about 2.45 sizes across, and 2.45 * .41 is about 1, so the longer side just fills
    // the icon.
    Look((low + high) * .5f, std::max(high.x - low.x, high.y - low.y) * .41f);
  }

  // A hero, beside the model: "Characters/Melee/Melee_CutIn".
  void Whole(const Json& one) {
    const std::string part = one.at("parts").at(0).get<std::string>();
    Place(one.at("parts"), one.at("animator"), {0, one.value("turn", 158.f), 0}, one.value("scale", 1.f),
          one.at("held"));
    Look({0, .98f, 0}, .98f);
    // Cuts the first part's path at its first underscore, so "Characters/Melee/Melee_Face_001"
    // gives "Characters/Melee/Melee_CutIn".
    Keep(part.substr(0, part.find('_')) + "_CutIn", Shot(kWhole, 2));
  }
  // A battlefield's 72 metres from above, for the minimap: "Scenes/Quay_Map".
  void Map(const std::string& place) {
    constexpr float kHeight = 60;
    Place({place}, {}, {}, 1);
    // Whatever rises more than 30 above the ground is cut away, while the view reaches 50 below
    // it.
    camera_->nearest = kHeight / 2, camera_->farthest = kHeight + 50;
    camera_->Host()->SetPosition({0, kHeight, 0});
    // Looking straight down, the usual upward direction would lie along the view, so +z is named
    // as the picture's top.
    camera_->Host()->SetRotation(LookRotation({0, -1, 0}, {}, {0, 0, 1}));
    // The angle that sees 36 to each side from 60 above: atan(0.6) is about 31 degrees, so 62 in
    // all.
    camera_->fieldOfView = 2 * std::atan(36 / kHeight) * 180 / std::numbers::pi_v<float>;
    Render::Picture map = Shot(kMap, 4);
    // Where a place has water, the gaps in the map become sea; elsewhere they stay transparent.
    if (shown_.front()->FindBelow("Water")) Fill(map, [](int) { return Color{.25f, .6f, .83f, 1}; });
    Keep(place + "_Map", map);
  }

  // A battlefield from its border, in its own light, for those who wait for the battle: "Areas/Battle_Quay".
  void Area(const Json& field) {
    const std::string level = field.at("Level_Path").get<std::string>();
    for (const Json& object : Json::parse(ReadFile(fmt::format("{}/scenes/{}.json", kContent, level)))) {
      if (object.at("name") != "Light") continue;
      light_->preset = object["components"][0]["Engine::SceneLight"]["preset"].get<std::string>();
      // The light was already enabled when it was made, so it is told again after the preset
      // changes. A scene without an object named "Light" keeps the preset of the field before.
      light_->OnEnabled();
    }
    Place({PlaceOf(field)}, {}, {}, 1);
    const Vector3 from{8, 3, -15}, at{-2.5f, 3, 4};
    camera_->hasBackdrop = true;
    camera_->nearest = 0.2f, camera_->farthest = 600, camera_->shadowDistance = 20, camera_->fieldOfView = 46;
    camera_->Host()->SetPosition(from);
    camera_->Host()->SetRotation(LookRotation(at - from, {}));
    Keep(field.at("Area_Image").get<std::string>(), Shot(kAreaWidth, kAreaHeight, 2));
  }

  // An icon is round on a ground that is light behind the head, or cut out where there is none.
  void Save(const std::string& icon, const Color& ground) {
    Render::Picture picture = Shot(kIcon, 4);
    const auto away = [](int pixel) {
      return std::hypot(static_cast<float>(pixel % kIcon) + .5f - kIcon / 2,
                        static_cast<float>(pixel / kIcon) + .5f - kIcon / 2);
    };
    if (ground.a > 0) {
      Fill(picture, [&](int pixel) {
        // From 1.35 times the ground's colour in the middle down to 0.4 at the rim, 64 pixels out.
        const float light = 1.35f - .95f * away(pixel) / (kIcon / 2);
        // ToByte clamps this alpha: it is full up to 63 pixels from the middle and fades to
        // nothing at 64, which smooths the round edge.
        return Color{ground.r * light, ground.g * light, ground.b * light, kIcon / 2 - away(pixel)};
      });
    }
    Keep("Icons/" + icon, picture);
  }
  // Puts a ground behind what was cut out; its alpha becomes the picture's.
  static void Fill(Render::Picture& picture, const std::function<Color(int pixel)>& ground) {
    for (int i = 0; i < picture.width * picture.height; ++i) {
      std::uint8_t* const pixel = &picture.pixels[static_cast<std::size_t>(i) * 4];
      const Color behind = ground(i);
      // The old alpha is taken here, before it is overwritten below. At .25, a quarter of the
      // drawn colour mixes with three quarters of the ground.
      const float colors[] = {behind.r, behind.g, behind.b}, covered = pixel[3] / 255.f;
      for (int k = 0; k < 3; ++k) pixel[k] = ToByte(pixel[k] / 255.f * covered + colors[k] * (1 - covered));
      pixel[3] = ToByte(behind.a);
    }
  }
  static std::uint8_t ToByte(float part) { return static_cast<std::uint8_t>(std::clamp(part, 0.f, 1.f) * 255); }
  static void Keep(const std::string& path, const Render::Picture& picture) {
    Render::WritePng(picture, kResources + path + ".png");
  }

  // What the camera sees, drawn `finer` times larger; cut out, unless there is a sky.
  Render::Picture Shot(int size, int finer) { return Shot(size, size, finer); }
  Render::Picture Shot(int width, int height, int finer) {
    const int wide = ThisDevice().screenWidth = width * finer, high = ThisDevice().screenHeight = height * finer;
    // The clear colour's alpha is 1 with a backdrop and 0 without, which is what leaves the ground
    // cut out.
    renderer_.BeginFrame(wide, high, {0, 0, 0, camera_->hasBackdrop});
    scene_.BeginFrame();
    scene_.Draw(*camera_);
    std::vector<std::uint8_t> drawn(static_cast<std::size_t>(wide) * high * 4);
    glReadPixels(0, 0, wide, high, GL_RGBA, GL_UNSIGNED_BYTE, drawn.data());
    Render::Picture picture{width, height, {}};
    // OpenGL gives the lowest row first and the picture begins at the top, so the rows are taken
    // backwards.
    for (int y = height; y-- > 0;) {
      for (int x = 0; x < width; ++x) {
        float sum[4] = {};
        for (int i = 0; i < finer * finer; ++i) {
          // Each pixel is the mean of a square of drawn ones: with finer 2, pixel 3 of row 1 takes
          // columns 6 and 7 of rows 2 and 3.
          const int at = ((y * finer + i / finer) * wide + x * finer + i % finer) * 4;
          for (int k = 0; k < 4; ++k) sum[k] += drawn[static_cast<std::size_t>(at + k)] / 255.f / (finer * finer);
        }
        // Empty samples are black and darken the mean, so it is divided by the alpha: white over
        // half a pixel has .5 in both and becomes white again. The .004 keeps an empty pixel from
        // dividing by zero.
        for (int k = 0; k < 3; ++k) picture.pixels.push_back(ToByte(sum[k] / std::max(sum[3], .004f)));
        picture.pixels.push_back(ToByte(sum[3]));
      }
    }
    return picture;
  }

  const Json cast_;
  // The order of these members counts: the driver's settings, then the window with its GL context,
  // then the renderer that needs it. Likewise motions_ stands before controllers_, so it outlives
  // those that refer to its sets.
  const Offscreen offscreen_;
  // Large enough for the widest and the highest shot, 1920 for areas and 1280 for heroes and maps.
  // Pixels read from outside the window would be undefined, so a larger or finer picture needs a
  // larger window.
  const Render::Window window_{"portraits", kAreaWidth * 2, kWhole * 2, true};
  Render::Renderer renderer_{kContent + "/shaders"};
  Render::SceneDrawer scene_{renderer_, kContent};
  std::vector<std::unique_ptr<Asset>> assets_;
  std::map<std::string, Ref<SceneObject>> models_;
  std::map<std::string, std::unique_ptr<MotionSet>> motions_;
  std::map<std::string, std::unique_ptr<AnimatorController>> controllers_;
  std::vector<Ref<SceneObject>> shown_;
  const Ref<SceneLight> light_ = SceneObject::Create("Light")->Add<SceneLight>();
  const Ref<Camera> camera_ = SceneObject::Create("Camera")->Add<Camera>();
};

}  // namespace

int main(int count, char** words) try {
  if (count != 2) return std::fputs("portraits CAST\n", stderr), 1;
  // Must stand before Portraits, whose members already create scene objects, and it outlives them,
  // as the temporary below is gone by the end of its line.
  World world;
  world.files.contentFolder = kContent;
  RegisterEngineTypes();
  Portraits(words[1]).Make();
  return 0;
} catch (const std::exception& error) {
  return std::fprintf(stderr, "%s\n", error.what()), 1;
}
