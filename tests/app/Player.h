#pragma once
#include "app/Managers.h"
#include "app/OpenGame.h"
#include "app/Tourist.h"
#include "core/DataManager.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "engine/World.h"
#include "engine/assets/Bundle.h"
#include "network/NetworkManager.h"
#include "server/Accounts.h"
#include "server/ContentServer.h"
#include "server/StandInServer.h"
#include "tables/MessageTable.h"

#include <chrono>
#include <filesystem>
#include <fstream>
#include <thread>
#include <unistd.h>

// A client with its stand-in servers, from the splash on, and a player who sees its screens and touches them.
class Player : public Tourist {
 public:
  // `built` is the folder of the content as clients get it: beside this program.
  explicit Player(std::string built = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "data")
      : Tourist([this] { Look(); }),
        accounts({.tables = CONTENT_FOLDER "/tables", .folder = "", .developmentLogin = true}),
        content(built + "/server"),
        folder_(std::filesystem::temp_directory_path() / ("client-player-" + std::to_string(getpid()))),
        built_(std::move(built)) {
    std::filesystem::remove_all(folder_);
    TBL::MessageTable::ErrorMessage::data = {};  // an earlier player's; this one has no content yet
    accounts.Serve(game);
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
    Global::DataManager()->SetLanguage(GameSlice::eLangs::ENG);  // as the first scene has it
    Global::NetworkManager()->Setting()->DevelopmentLogin = true;
    GameManagerSetting& game = *Global::GameManager()->Setting();
    game._disableQuest = game._tutorialSkip = true;  // whoever tries them turns them on
    OpenGame(content.Url() + "/version");
  }

  // From the splash over a new character to his first way into the lobby.
  void SetSail() {
    for (const char* step : {"Sign in", "OK", "Play", "OK", "Create", "_createButtonUIModule", "OK", "Set sail"}) {
      if (!Touches(step)) throw std::runtime_error(fmt::format("There is no \"{}\", but {}.", step, Reads()));
    }
  }

  // Two hundredths of a second, or what has passed since the last frame.
  void Look() {
    using Time = std::chrono::steady_clock;
    const Time::time_point now = Time::now();
    const std::chrono::duration<double> passed = now - std::exchange(lastFrame_, now);
    world->RunFrame(keepsTime ? std::min(passed.count(), 0.1) : 0.02);
    std::this_thread::sleep_for(std::chrono::milliseconds(2));
  }

  bool keepsTime = false;  // else the game runs faster than its clock

  Accounts accounts;
  StandInServer game;
  ContentServer content;
  std::unique_ptr<World> world;

 private:
  const std::filesystem::path folder_;
  const std::string built_;
  std::chrono::steady_clock::time_point lastFrame_ = std::chrono::steady_clock::now();
};
