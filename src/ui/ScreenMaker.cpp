/*
 * Turns a path and its loaded asset into objects of the scene. Make either copies a template or
 * opens a layout through the shared tools, which hold the words, the theme and the layouts. Load
 * fetches the asset first, and SceneScreen uses Load for a path that is set in a scene.
 */
#include "ui/ScreenMaker.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "core/ResourceManager.h"
#include "engine/Log.h"
#include "engine/Storage.h"
#include "engine/Widgets.h"
#include "engine/assets/Bundle.h"
#include "tables/Messages.h"
#include "ui/ScreenPaths.h"
#include "ui/UIManager.h"

namespace {

// Without a slash rfind gives npos, and npos + 1 wraps to 0, so the whole path is returned.
std::string_view LastOf(std::string_view path) { return path.substr(path.rfind('/') + 1); }

std::string TextOf(const Ref<Object>& asset) {
  const auto text = AssetAs<TextAsset>(asset);
  return text ? text->text : "";
}

std::string BuiltInLayout(std::string_view name) {
  return TextOf(FindBuiltIn(fmt::format("layouts/{}", LastOf(name))));
}

}  // namespace

// The members are made in the order of their declaration, so the theme is there when the layouts
// are given it. The layouts hold a function that captures `this`, so a Tools must stay where it
// was made.
struct ScreenMaker::Tools {
  Tools() {
    layouts.message = [](int id) {
      return System::Linq::MessageExtentions::UITextMessage(id, fmt::format("({})", id));
    };
    layouts.translate = [this](std::string text) { return Translate(std::move(text)); };
  }

  // Layouts are written in English.
  std::string Translate(std::string text) const {
    const GameSlice::eLangs language = Global::DataManager()->Language();
    if (language == GameSlice::eLangs::ENG) return text;
    // The list keeps words with their quotes, so they are added for the search and cut off again
    // below. A text that isn't in the list stays English.
    const auto found = std::ranges::find(words, '"' + text + '"', &Ui::Line::name);
    if (found == words.end()) return text;
    const std::string& quoted = language == GameSlice::eLangs::KOR ? found->kind : found->words.at(0);
    return quoted.substr(1, quoted.size() - 2);
  }

  const std::vector<Ui::Line> words = Ui::ReadLines(BuiltInLayout("words"), "words");
  const Ui::Theme theme{BuiltInLayout("theme")};
  Ui::Layouts layouts{BuiltInLayout, theme};
};

ScreenMaker::Tools& ScreenMaker::Ready() {
  // Made at first use, then kept for all later screens.
  if (!tools_) tools_ = std::make_shared<Tools>();
  return *tools_;
}

Ref<SceneObject> ScreenMaker::Make(std::string_view path, const Ref<Object>& asset, const Ref<SceneObject>& parent) {
  // A template needs no tools, so it is handled before they are read.
  if (const auto made = AssetAs<SceneObject>(asset)) return Instantiate(made, parent);
  if (!FindBuiltIn("layouts/theme")) return nullptr;  // a client without any content shows nothing
  try {
    Ui::Layouts& layouts = Ready().layouts;
    const std::string text = TextOf(asset);
    // Pages are listed by their bare name and widgets by their whole path: "Pages/LobbyPage" is
    // looked up as "LobbyPage", "Widgets/ChatWidget" as it is.
    const ScreenPath* const screen = FindScreenPath(path.starts_with("Pages/") ? LastOf(path) : path);
    // A layout from the content goes before a built-in one. Only where both are empty, and the
    // class is registered, is one made from the class.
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
    // Callers have to expect null, as SceneScreen does.
    return nullptr;
  }
}

Ref<SceneObject> ScreenMaker::Load(std::string_view path, const Ref<SceneObject>& parent) {
  return Make(path, Global::ResourceManager()->LoadAsset(path, false), parent);
}

Ref<SceneObject> ScreenMaker::MakeRoom(std::string name, const Ref<SceneObject>& parent) {
  const Ref<SceneObject> object = SceneObject::Create(std::move(name), parent);
  FillWithRoom(object);
  return object;
}

void ScreenMaker::FillWithRoom(const Ref<SceneObject>& object) {
  object->Add<Canvas>();
  object->Add<Box>();
}

ComponentParts SceneScreen::Parts() {
  static constexpr Member fields[] = MEMBERS(SceneScreen, path);
  return {fields, {}};
}

void SceneScreen::OnCreated() {
  const Ref<SceneObject> screen = Global::UIManager()->Screens.Load(path, ScreenMaker::MakeRoom("Canvas", Host()));
  if (!screen) return;
  // The tag moves only after the screen was made; without one the host keeps it.
  screen->SetTag(Host()->Tag());
  Host()->SetTag("");
}
