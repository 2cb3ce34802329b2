/*
 * Boots the whole client inside a test fixture and drives it frame by frame as a player would. The
 * constructor packs the layouts into the built-in bundle, boots, and adds small bundles for
 * scenes, music and sounds. A test then usually reads tables, signs a character in, opens pages,
 * and alternates Settle and Tap before it looks at the widgets. Everything goes through the
 * managers behind Global, so the helpers work only once the constructor has booted the client.
 */
#pragma once
#include "core/DataManager.h"
#include "engine/assets/Bundle.h"
#include "protocol/Characters.h"
#include "protocol/PlayerState.h"
#include "tables/TableText.h"
#include "tests/core/Boot.h"
#include "tools/content/LocalContent.h"
#include "ui/PageManager.h"
#include "ui/UIManager.h"
#include "ui/messages/LoadingWidget.h"
#include "ui/messages/PopupWidget.h"

#include <fstream>

// A client with all its managers and the game's common layouts, but with screens of the test's own under real paths.
class ScreenTest : public BootTest {
 protected:
  explicit ScreenTest(const std::vector<std::pair<std::string, std::string>>& layouts = {}) {
    world.files.contentFolder = CONTENT_FOLDER;
    std::vector<Bundle::Entry> builtIn;
    // The test's layouts go in first, because the loop over the content folder skips each name
    // that is already in the list.
    for (const auto& [name, text] : layouts) builtIn.push_back({"layouts/" + name, Bundle::Text, text});
    for (const auto& file : std::filesystem::recursive_directory_iterator(CONTENT_FOLDER "/layouts")) {
      const std::string name = "layouts/" + file.path().stem().string();
      if (!file.is_regular_file() || std::ranges::count(builtIn, name, &Bundle::Entry::name)) continue;
      std::ifstream in(file.path());
      builtIn.push_back({name, Bundle::Text, {std::istreambuf_iterator<char>(in), {}}});
    }
    // The bundle and the manager makers have to be in place before Boot, which starts the client
    // with them.
    world.builtIn = std::make_unique<Bundle>(Bundle::Pack(builtIn));
    Global::ManagerMakers = AllManagers();
    root = Boot();
    GameManagerSetting& game = *Global::GameManager()->Setting();
    game.buildConfig = BuildConfig::RELEASE;
    game._disableQuest = game._tutorialSkip = true;  // whoever tries them turns them on
    // Nobody looks or listens.
    AddBundle("Scenes", {{"Shore", Bundle::Template, R"({"name": "Shore"})"}});
    AddBundle("Music", {{"Lobby", Bundle::Template, R"({"name": "Lobby", "components": ["BgmSound"]})"},
                        {"Coast", Bundle::Template, R"({"name": "Coast", "components": ["BgmSound"]})"},
                        {"Arena", Bundle::Template, R"({"name": "Arena", "components": ["BgmSound"]})"}});
    AddBundle("Sounds", {{"Shore", Bundle::Template, R"({"name": "Shore"})"}});
  }

  // T takes the place of the game's own screen of that name.
  template <class T, class Base>
  static void StandIn(std::string_view name) {
    RegisterComponent<T, Base>();
    const ComponentType* const real = FindComponentType(name);
    // On a second call with the same T the name already leads to T, so there is nothing left to
    // rename.
    if (real == &componentTypeOf<T>) return;
    // Component types are global to the program and nothing here renames them back, so the
    // replacement outlasts the test that made it.
    if (real) const_cast<ComponentType*>(real)->name = "replaced";
    componentTypeOf<T>.name = name;
  }

  // The tables of the sample game, in English.
  static void ReadTables(std::initializer_list<std::string_view> names) {
    for (const std::string_view name : names) {
      std::ifstream in(fmt::format("{}/tables/{}.json", CONTENT_FOLDER, name));
      const std::string text{std::istreambuf_iterator<char>(in), {}};
      // The JSON is packed and read back like a real data file. Each name has to be one that
      // FindTableFile knows, since its result is dereferenced.
      ReadTableFile(*FindTableFile(name), PackTableText(*FindTableFile(name), text, "eng"));
    }
  }
  // Returns the live tables, so that a test can add to what the signed-in player owns.
  static Database::game::GameTables& SignIn(int level) {
    Global::DataManager()->InitGameDataTables();
    auto& player = *Global::DataManager()->GameDataTable();
    player.m_t_character = std::make_shared<Database::game::t_character>();
    player.m_t_character->character_id = 1;
    player.m_t_character->level = static_cast<std::int16_t>(level);
    return player;
  }

  static PageManager& Pages() { return *Global::PageManager(); }
  static UIManager& UI() { return *Global::UIManager(); }

  // Frames until the page has changed.
  void Settle(int frames = 3) {
    // Runs at least `frames` frames even when no change is under way, since one that was just
    // asked for may begin a frame later. It gives up after 500 frames, which is 10 seconds of game
    // time.
    for (int frame = 0; frame < 500 && (Pages().IsChangingPage() || frame < frames); ++frame) {
      world.RunFrame(0.02);
      // Game time advances without waiting, so this pause gives other threads some real time to
      // finish their work.
      std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
    EXPECT_FALSE(Pages().IsChangingPage());
  }

  // What a finger does: it reaches whatever lies on top there, once the loading screen has gone.
  void Tap(const Ref<Component>& widget) {
    const auto isLoading = [] { return UI().RootObject()->GetBelow<LoadingWidget>() != nullptr; };
    for (int frame = 0; frame < 500 && isLoading(); ++frame) world.RunFrame(0.02);
    // A failed ASSERT leaves only Tap, and the test itself goes on.
    ASSERT_TRUE(widget && widget->Host()->IsActiveInScene());
    const Ref<Box> box = widget->Host()->Get<Box>();
    // A box at (100, 40) of size (60, 20) is touched at (130, 50).
    const glm::vec2 middle = box->ScreenPosition() + box->Size() / 2.f;
    // Press and release come in separate frames, so that the game sees the finger down before it
    // sees it lifted.
    for (const Touch::Phase phase : {Touch::Phase::Down, Touch::Phase::Up}) {
      world.inputs.touches.push_back({0, phase, ToPixels({middle.x, middle.y})});
      world.RunFrame(0.02);
    }
  }
  // What the toast says that is shown now.
  static std::string Toast() {
    const auto toast = Pages().GetWidget<ToastMessageWidget>("Widgets/ToastMessageWidget");
    return toast && toast->IsActive ? toast->_text->text : "none";
  }

  Ref<SceneObject> root;
};
