#pragma once
#include "app/Managers.h"
#include "app/OpenGame.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "engine/World.h"
#include "engine/assets/Bundle.h"
#include "engine/widgets/Box.h"
#include "network/NetworkManager.h"
#include "server/Account.h"
#include "server/ContentServer.h"
#include "server/StandInServer.h"

#include <chrono>
#include <filesystem>
#include <fstream>
#include <thread>
#include <unistd.h>

// A client with its stand-in servers, from the splash on, and a player who sees its screens and touches them.
class Player {
 public:
  // `built` is the folder of the content as clients get it: beside this program.
  explicit Player(std::string built = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "data")
      : account({.tables = CONTENT_FOLDER "/tables", .file = "", .developmentLogin = true}),
        content(built + "/server"),
        folder_(std::filesystem::temp_directory_path() / ("client-player-" + std::to_string(getpid()))),
        built_(std::move(built)) {
    std::filesystem::remove_all(folder_);
    account.Serve(game);
    content.ServeVersion(game.port());
    Start();
  }
  ~Player() {
    world.reset();
    std::filesystem::remove_all(folder_);
  }

  // A client that knows what the last one has kept.
  void Start() {
    world.reset();
    world = std::make_unique<World>();
    world->files.dataFolder = folder_.string();
    world->files.contentFolder = CONTENT_FOLDER;
    world->builtIn =
        std::make_unique<Bundle>(Storage{.contentFolder = built_, .dataFolder = {}}.ReadContent("builtin").value());
    RegisterAllTypes();
    SetUpdateOrder();
    Global::ManagerMakers = AllManagers();
    SceneObject::Create("Global")->Add<Global>();
    world->RunFrame(0);
    Global::NetworkManager()->Setting()->DevelopmentLogin = true;
    Global::DataManager()->SetLanguage(GameSlice::eLangs::ENG);
    OpenGame(content.Url() + "/version");
  }

  // Whether something on the screen has that text, or that name.
  bool Sees(std::string_view what) const { return Find(what) != nullptr; }

  // Frames until it can be touched; false where it doesn't come.
  bool WaitsFor(std::string_view what, double seconds = 60) {
    using Time = std::chrono::steady_clock;
    const Time::time_point end =
        Time::now() + std::chrono::duration_cast<Time::duration>(std::chrono::duration<double>(seconds));
    while (Time::now() < end) {
      if (Sees(what)) return true;
      Look();
    }
    return false;
  }

  bool Touches(std::string_view what) {
    if (!WaitsFor(what)) return false;
    const Vector2 place = PlaceOf(*Find(what));
    for (const Touch::Phase phase : {Touch::Phase::Down, Touch::Phase::Up}) {
      world->inputs.touches.push_back({0, phase, place});
      Look();
    }
    return true;
  }

  // Two hundredths of a second.
  void Look() {
    world->RunFrame(0.02);
    std::this_thread::sleep_for(std::chrono::milliseconds(2));
  }

  Account account;
  StandInServer game;
  ContentServer content;
  std::unique_ptr<World> world;

 private:
  static Vector2 PlaceOf(Box& box) {
    const glm::vec2 middle = box.ScreenPosition() + box.Size() / 2.f;
    return ToPixels({middle.x, middle.y});
  }

  // What lies below something else isn't seen.
  static Box* Find(std::string_view what) {
    for (const Ref<Box>& box : FindAllInScenes<Box>()) {
      const bool isIt = box->Host()->Name() == what || (box->text && box->text->text == what);
      if (!isIt) continue;
      const Ref<SceneObject> touched = WidgetAt(PlaceOf(*box));
      if (touched && (box->Host()->IsBelow(*touched) || touched->IsBelow(*box->Host()))) return box.Get();
    }
    return nullptr;
  }

  const std::filesystem::path folder_;
  const std::string built_;
};
