// Draws the icons of characters, of what players can choose for theirs, and of weapons: portraits CAST FOLDER. CAST
// says who there is. The content's build runs it, so it needs no more than the engine.
#include "base/JsonValues.h"
#include "engine/EngineTypes.h"
#include "engine/World.h"
#include "engine/animation/Animator.h"
#include "engine/assets/Model.h"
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

namespace {

const std::string kContent = CONTENT_FOLDER;

std::string ReadFile(const std::string& path) {
  std::ifstream in(path, std::ios::binary);
  if (!in) throw std::runtime_error("There is no " + path);
  return {std::istreambuf_iterator<char>(in), {}};
}

// A controller of which only the clips count: what its states mean is told to nobody here.
void KeepClips(Json& controller) {
  if (!controller.is_object()) return;
  controller.erase("do");
  controller.erase("events");
  for (Json& part : controller) KeepClips(part);
}

struct Offscreen {
  Offscreen() {
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    SDL_InitSubSystem(SDL_INIT_VIDEO);
    SDL_GL_SetAttribute(SDL_GL_ALPHA_SIZE, 8);  // for pictures that are cut out
  }
};

class Portraits {
 public:
  Portraits(std::string cast, std::string folder) : cast_(std::move(cast)), folder_(std::move(folder)) {
    std::filesystem::create_directories(folder_);
    SceneObject::Create("Light")->Add<SceneLight>();
    camera_->hasBackdrop = false;
    camera_->fieldOfView = 10;
    camera_->farthest = 100;
  }

  void Make() {
    for (const Json& one : Json::parse(ReadFile(cast_))) {
      const std::string icon = one["icon"].get<std::string>();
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
      Save(item.at("Icon_path").get<std::string>(), {});
    }
  }

 private:
  static constexpr int kSize = 128, kFiner = 4;

  static Json Rows(const std::string& table, const char* name) {
    return Json::parse(ReadFile(kContent + "/tables/" + table + ".json")).at(name);
  }

  const SceneObject& Model(const std::string& path) {
    auto& model = models_[path];
    if (!model) model = ReadModel(path, ReadFile(kContent + "/resources/" + path + ".glb"), assets_);
    return *model;
  }
  Ref<AnimatorController> Controller(const std::string& path) {
    const auto read = [](std::string_view other) {
      Json text = Json::parse(ReadFile(fmt::format("{}/resources/{}.animator", kContent, other)), nullptr, true, true);
      KeepClips(text);
      return text.dump();
    };
    const auto find = [this](std::string_view clips) {
      auto& set = motions_[std::string(clips)];
      if (!set) {
        const std::string name(clips);
        set = std::make_unique<MotionSet>(name, ReadFile(kContent + "/resources/" + name + ".glb"));
      }
      return Ref(set.get());
    };
    auto& controller = controllers_[path];
    if (!controller) controller = std::make_unique<AnimatorController>(path, read(path), read, find);
    return Ref(controller.get());
  }

  // Each part stands on bones of its own, all in the same pose.
  void Place(const std::vector<std::string>& parts, const std::string& controller, const Vector3& turned, float size) {
    for (const Ref<SceneObject>& one : shown_) DestroyNow(one);
    shown_.clear();
    for (const std::string& part : parts) {
      const Ref<SceneObject> host = shown_.emplace_back(Instantiate(Ref(const_cast<SceneObject*>(&Model(part)))));
      host->SetLocalScale({size, size, size});
      if (!controller.empty()) {
        const Ref<Animator> animator = host->Add<Animator>();
        animator->SetController(Controller(controller));
        animator->Play(NameHash("Idle"));
        animator->Advance(.2f);
      }
      host->SetPosition({});
      host->SetRotation(FromEuler(turned));
      for (const Ref<Engine::Renderer>& renderer : host->GetAllBelow<Engine::Renderer>())
        renderer->values.Set("outline", .003f);
    }
  }
  void Look(const Vector3& at, float size) {
    const Vector3 from = at + Vector3{0, size * .8f, -size * 14};
    camera_->nearest = size * 7;  // outlines need the finer depth
    camera_->Host()->SetPosition(from);
    camera_->Host()->SetRotation(LookRotation(at - from, {}));
  }

  void Head(const Json& one, float size, float rise, float turn = 158) {
    Place(one.at("parts"), one.at("animator"), {0, turn, 0}, one.value("scale", 1.f));
    Ref<SceneObject> head = shown_.front()->FindBelow("Bip001 Head");
    Look((head ? head->Position() : Vector3{0, 1, 0}) + Vector3{0, size * rise, 0}, size);
  }
  // "Melee_Hair2": the part Characters/Melee/Melee_Hair_002 together with the usual ones.
  void Choice(const std::string& icon) {
    const std::string kind = icon.substr(0, icon.find('_')), path = "Characters/" + kind + "/" + kind;
    Json one = {{"parts", Json::array()}, {"animator", path + "_Battle"}};
    for (const char* part : {"Face", "Hair", "Body"}) {
      const bool isChosen = icon.find(part) != std::string::npos;
      one["parts"].push_back(path + "_" + part + "_00" + (isChosen ? icon.back() : '1'));
    }
    const bool isBody = icon.find("Body") != std::string::npos, isHair = icon.find("Hair") != std::string::npos;
    Head(one, isBody ? .62f : .36f, isBody ? -.45f : .5f, isHair ? 60 : 158);
    Save(icon, {.52f, .44f, .69f, 1});
  }
  void Weapon(const std::string& path) {
    const Vector3 turned{-128, -90, 0};
    Place({path}, "", turned, 1);
    const Bounds& bounds = shown_.front()->GetBelow<SkinnedRenderer>()->mesh->bounds;
    Vector3 low{1e9f, 1e9f, 1e9f}, high = low * -1;
    for (int corner = 0; corner < 8; ++corner) {
      const Vector3 at =
          shown_.front()->ToWorld({corner & 1 ? bounds.max.x : bounds.min.x, corner & 2 ? bounds.max.y : bounds.min.y,
                                   corner & 4 ? bounds.max.z : bounds.min.z});
      low = {std::min(low.x, at.x), std::min(low.y, at.y), std::min(low.z, at.z)};
      high = {std::max(high.x, at.x), std::max(high.y, at.y), std::max(high.z, at.z)};
    }
    Look((low + high) * .5f, std::max(high.x - low.x, high.y - low.y) * .41f);
  }

  // What was drawn, made smaller: round on a ground that is light behind the head, or cut out where there is none.
  void Save(const std::string& icon, const Color& ground) {
    renderer_.BeginFrame(kSize * kFiner, kSize * kFiner, {});
    scene_.BeginFrame();
    scene_.Draw(*camera_);
    std::vector<std::uint8_t> drawn(std::size_t{kSize * kSize * kFiner * kFiner} * 4);
    glReadPixels(0, 0, kSize * kFiner, kSize * kFiner, GL_RGBA, GL_UNSIGNED_BYTE, drawn.data());
    Render::Picture picture{kSize, kSize, {}};
    const float behind[] = {ground.r, ground.g, ground.b};
    for (int y = kSize; y-- > 0;) {
      for (int x = 0; x < kSize; ++x) {
        float sum[4] = {};
        for (int i = 0; i < kFiner * kFiner; ++i) {
          const int at = ((y * kFiner + i / kFiner) * kSize * kFiner + x * kFiner + i % kFiner) * 4;
          for (int k = 0; k < 4; ++k) sum[k] += drawn[static_cast<std::size_t>(at + k)] / 255.f / (kFiner * kFiner);
        }
        const float away = std::hypot(static_cast<float>(x) + .5f - kSize / 2, static_cast<float>(y) + .5f - kSize / 2);
        const bool isRound = ground.a > 0;
        const float light = 1.35f - .95f * away / (kSize / 2);
        for (int k = 0; k < 3; ++k) {
          const float mixed = isRound ? sum[k] + behind[k] * light * (1 - sum[3]) : sum[k] / std::max(sum[3], .004f);
          picture.pixels.push_back(static_cast<std::uint8_t>(std::clamp(mixed, 0.f, 1.f) * 255));
        }
        const float alpha = isRound ? std::clamp(kSize / 2 - away, 0.f, 1.f) : sum[3];
        picture.pixels.push_back(static_cast<std::uint8_t>(alpha * 255));
      }
    }
    Render::WritePng(picture, folder_ + "/" + icon + ".png");
  }

  const std::string cast_, folder_;
  const Offscreen offscreen_;
  const Render::Window window_{"portraits", kSize* kFiner, kSize* kFiner, true};
  Render::Renderer renderer_{kContent + "/shaders"};
  Render::SceneDrawer scene_{renderer_, kContent};
  std::vector<std::unique_ptr<Asset>> assets_;
  std::map<std::string, Ref<SceneObject>> models_;
  std::map<std::string, std::unique_ptr<MotionSet>> motions_;
  std::map<std::string, std::unique_ptr<AnimatorController>> controllers_;
  std::vector<Ref<SceneObject>> shown_;
  const Ref<Camera> camera_ = SceneObject::Create("Camera")->Add<Camera>();
};

}  // namespace

int main(int count, char** words) try {
  if (count != 3) return std::fputs("portraits CAST FOLDER\n", stderr), 1;
  World world;
  world.files.contentFolder = kContent;
  RegisterEngineTypes();
  Portraits(words[1], words[2]).Make();
  return 0;
} catch (const std::exception& error) {
  return std::fprintf(stderr, "%s\n", error.what()), 1;
}
