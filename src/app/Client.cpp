/*
 * Starts the game in one process, with servers of its own where none is given, and takes it down
 * again. The constructor prepares files, types and managers, loads the Start scene and runs a
 * first frame, after which the managers can be reached. The servers belong to the caller, so they
 * outlive this client and can serve another.
 */
#include "app/Client.h"

#include "app/Managers.h"
#include "app/OpenGame.h"
#include "app/SignIn.h"
#include "engine/Template.h"
#include "engine/assets/Bundle.h"
#include "network/NetworkManager.h"
#include "platform/PluginManager.h"

#include <fmt/format.h>

// An empty folder gives a trial accounts that start anew. `accounts` is declared before `game`, so
// the server is destroyed first.
StandIns::StandIns(const Options& options, std::function<void(Player&)> prepare)
    : accounts({.tables = CONTENT_FOLDER "/tables",
                .folder = options.IsTrial() ? "" : Files().dataFolder + "/StandInAccount",
                .developmentLogin = true,
                .prepare = std::move(prepare),
                .clock = ClockAhead(options.days)}) {
  if (!accounts.Warning().empty()) LogWarning(accounts.Warning());
  accounts.Serve(game);
  constexpr std::string_view folder = BUILT_FOLDER "/server";
  try {  // the same address each time, since the content is kept by its address
    content = std::make_unique<ContentServer>(std::string(folder), std::uint16_t{47180});
  } catch (const std::system_error&) {  // another client has it
    content = std::make_unique<ContentServer>(std::string(folder));
  }
  // The game server's port is chosen by the system, so clients have to learn it from the version
  // document.
  content->ServeVersion(game.port());
}

Client::Client(const Options& options, std::string dataFolder, std::optional<StandIns>& standIns) {
  world.files.dataFolder = std::move(dataFolder);
  world.files.contentFolder = CONTENT_FOLDER;
  const Storage built{.contentFolder = BUILT_FOLDER, .dataFolder = {}};
  const auto builtIn = built.ReadContent("builtin");
  if (!builtIn) throw std::runtime_error(fmt::format("There is no {}/builtin: ./run builds it.", built.contentFolder));
  world.builtIn = std::make_unique<Bundle>(*builtIn);
  RegisterAllTypes();
  SetUpdateOrder();
  ApplyDeviceSettings(options);
  Global::ManagerMakers = AllManagers();
  // The function keeps a reference to `options`, so it must run while the caller's options exist.
  world.ChangeScene("Start", [&options] {
    const auto trees = ReadScene("Start");
    ApplyManagerSettings(options, trees);
    return trees;
  });
  // Servers left by an earlier client are kept. The gallery gets none.
  if (!standIns && options.server.empty() && !options.gallery) {
    standIns.emplace(options);
  }
  if (!options.headless) face.emplace(options.picture);
  world.RunFrame(0);
  versionUrl = standIns ? standIns->content->Url() + "/version" : options.server;
  // The object stays valid but incomplete; the managers below must not be touched, and the caller
  // has to ask HasStarted.
  if (!HasStarted()) return;
  // Keeps `this`, which is one reason why a Client must not be copied.
  Global::PluginManager()->QuitApplication = {Global::SceneObject(), [this] { hasQuit = true; }};
  // Fits the accounts in StandIns, which are made with `developmentLogin`.
  if (standIns) Global::NetworkManager()->Setting()->DevelopmentLogin = true;
}

Client::~Client() {
  // Comes before Quit, while the world that signing out relies on is still there.
  SignOut();
  world.Quit();
  LogMessage(fmt::format("The client ends after {} frames.", world.time.frame));
}

bool Client::HasStarted() const { return Global::IsInitialised(); }

void Client::ShowSplash() const { OpenGame(versionUrl); }
