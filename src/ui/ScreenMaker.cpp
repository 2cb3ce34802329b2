#include "ui/ScreenMaker.h"

#include "core/Global.h"
#include "core/ResourceManager.h"
#include "engine/Log.h"
#include "engine/Storage.h"
#include "engine/Widgets.h"
#include "engine/assets/Bundle.h"
#include "engine/device/Device.h"
#include "tables/Messages.h"
#include "ui/ScreenPaths.h"
#include "ui/UIManager.h"

namespace {

std::string_view LastOf(std::string_view path) { return path.substr(path.rfind('/') + 1); }

std::string TextOf(const Ref<Object>& asset) {
  const auto text = AssetAs<TextAsset>(asset);
  return text ? text->text : "";
}

std::string BuiltInLayout(std::string_view name) {
  return TextOf(FindBuiltIn(fmt::format("layouts/{}", LastOf(name))));
}

}  // namespace

struct ScreenMaker::Tools {
  Tools() {
    if (!Box::letters) Box::letters = (letters = std::make_unique<Letters>(GameFonts(Files().contentFolder))).get();
    layouts.message = [](int id) {
      return System::Linq::MessageExtentions::UITextMessage(id, fmt::format("({})", id));
    };
  }
  ~Tools() {
    if (letters) Box::letters = nullptr;
  }

  std::unique_ptr<Letters> letters;  // unless whoever draws has made them
  const Ui::Theme theme{BuiltInLayout("theme")};
  Ui::Layouts layouts{BuiltInLayout, theme};
};

ScreenMaker::Tools& ScreenMaker::Ready() {
  if (!tools_) tools_ = std::make_shared<Tools>();
  return *tools_;
}

Ref<SceneObject> ScreenMaker::Make(std::string_view path, const Ref<Object>& asset, const Ref<SceneObject>& parent) {
  if (const auto made = AssetAs<SceneObject>(asset)) return Instantiate(made, parent);
  try {
    Ui::Layouts& layouts = Ready().layouts;
    const std::string text = TextOf(asset);
    const ScreenPath* const screen = FindScreenPath(path.starts_with("Pages/") ? LastOf(path) : path);
    if (!text.empty()) {
      layouts.Add(path, text);
    } else if (const ComponentType* type = FindComponentType(screen ? screen->className : LastOf(path));
               type && BuiltInLayout(path).empty()) {
      layouts.Add(path, Ui::DefaultLayout(*type));
    }
    const Ref<SceneObject> made = layouts.Open(path, parent);
    made->SetName(std::string(LastOf(path)));
    return made;
  } catch (const std::exception& fault) {
    LogError(fault.what());
    return nullptr;
  }
}

Ref<SceneObject> ScreenMaker::Load(std::string_view path, const Ref<SceneObject>& parent) {
  return Make(path, Global::ResourceManager()->LoadAsset(path, false), parent);
}

// At least 1280 x 720 units on every device; what is longer gets more of them.
static void Fit(Box& room) {
  const Device& device = ThisDevice();
  const glm::vec2 pixels(device.screenWidth, device.screenHeight);
  room.SetRoom(pixels / std::min(pixels.x / 1280, pixels.y / 720));
}

Ref<SceneObject> ScreenMaker::MakeRoom(std::string name, const Ref<SceneObject>& parent) {
  const Ref<SceneObject> object = SceneObject::Create(std::move(name), parent);
  FillWithRoom(object);
  return object;
}

void ScreenMaker::FillWithRoom(const Ref<SceneObject>& object) {
  object->Add<Canvas>();
  Fit(*object->Add<Box>());
}

void ScreenMaker::FitRooms() {
  for (const Ref<Canvas>& canvas : FindAllInScenes<Canvas>()) {
    const Ref<Box> box = canvas->Host()->Get<Box>();
    if (box && (!canvas->Host()->Parent() || !canvas->Host()->Parent()->Get<Box>())) Fit(*box);
  }
}

ComponentParts SceneScreen::Parts() {
  static constexpr Member fields[] = {MEMBER(SceneScreen, path)};
  return {fields, {}};
}

void SceneScreen::OnCreated() {
  const Ref<SceneObject> screen = Global::UIManager()->Screens.Load(path, ScreenMaker::MakeRoom("Canvas", Host()));
  if (!screen) return;
  screen->SetTag(Host()->Tag());
  Host()->SetTag("");
}
