#include "app/Face.h"
#include "app/FetchContent.h"
#include "app/Managers.h"
#include "app/OpenGame.h"
#include "app/Options.h"
#include "app/PlayStage.h"
#include "app/ScreenTour.h"
#include "app/SignIn.h"
#include "app/Tour.h"
#include "app/VisitScene.h"
#include "core/IngameTestManagerSetting.h"
#include "engine/Template.h"
#include "engine/World.h"
#include "engine/assets/Bundle.h"
#include "network/NetworkManager.h"
#include "platform/PluginManager.h"
#include "server/Account.h"
#include "server/ContentServer.h"
#include "server/StandInServer.h"
#include "ui/UIManager.h"

#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <thread>
#include <unistd.h>

namespace {

volatile std::sig_atomic_t isToldToStop = 0;

std::string DataFolder() {
  if (const char* folder = std::getenv("XDG_DATA_HOME"); folder && *folder)
    return std::string(folder) + "/quillharbour";
  if (const char* home = std::getenv("HOME"); home && *home) return std::string(home) + "/.local/share/quillharbour";
  return "quillharbour-data";
}

// The client's own files on a tour, which begins with a first start.
struct TourFolder {
  const std::filesystem::path path =
      std::filesystem::temp_directory_path() / ("quillharbour-tour-" + std::to_string(getpid()));
  ~TourFolder() {
    std::error_code ignored;
    std::filesystem::remove_all(path, ignored);
  }
};

// Servers for a client without any. The player's account lies among the client's own files.
struct StandIns {
  Account account;
  StandInServer game;
  std::unique_ptr<ContentServer> content;

  // Without a file the account is a new one.
  explicit StandIns(std::string accountFile)
      : account({.tables = CONTENT_FOLDER "/tables", .file = std::move(accountFile), .developmentLogin = true}) {
    if (!account.Warning().empty()) LogWarning(account.Warning());
    account.Serve(game);
    constexpr std::string_view folder = BUILT_FOLDER "/server";
    try {  // the same address each time, since the content is kept by its address
      content = std::make_unique<ContentServer>(std::string(folder), std::uint16_t{47180});
    } catch (const std::system_error&) {  // another client has it
      content = std::make_unique<ContentServer>(std::string(folder));
    }
    content->ServeVersion(game.port());
  }
};

// How the client's run goes on.
struct Course {
  std::optional<int> exitCode;                                       // ends it
  std::shared_ptr<bool> isHurrying = std::make_shared<bool>(false);  // frames follow each other at once
};

int ChosenCharacter() { return Global::SceneObject()->GetBelow<IngameTestManagerSetting>(Visit::All)->ChrClass; }

// Goes on with the game, or plays a day or a stage and then ends the client. So does whatever fails.
Task Begin(std::string versionUrl, Options options, std::shared_ptr<Course> course) {
  try {
    co_await FetchContent(versionUrl);
    co_await SignIn(versionUrl, std::max(1, ChosenCharacter()));
    if (!options.scene.empty()) co_await VisitScene(options.scene);
    if (options.tour) co_await PlayDay();
    if (options.play) co_await PlayStage({*options.play, options.seed}, course->isHurrying);
    if (options.tour || options.play) course->exitCode = 0;
  } catch (const std::exception& failure) {
    LogError(failure.what());
    course->exitCode = 1;
  }
}

// Frames at the target rate, each told how long the last one took.
void RunFrames(World& world, Face* face, std::optional<long> frames, const Course& course) {
  using Time = std::chrono::steady_clock;
  using Seconds = std::chrono::duration<double>;
  Time::time_point last = Time::now(), next = last;
  for (long frame = 0; !isToldToStop && !course.exitCode && frame != frames; ++frame) {
    if (*course.isHurrying && !face) {
      world.RunFrame(1.0 / 60);
      next = last = Time::now();
      continue;
    }
    const Time::time_point now = Time::now();
    if (face && !face->BeginFrame()) return;
    world.RunFrame(Seconds(now - last).count());
    if (face) face->EndFrame(frame + 1 == frames);
    last = now;
    next += std::chrono::duration_cast<Time::duration>(Seconds(1.0 / std::max(world.time.targetFrameRate, 1)));
    next = std::max(next, now);  // what one frame lost isn't made up for by the next ones
    std::this_thread::sleep_until(next);
  }
}

// Plays a day by touches. Without a display nobody looks: then only what is kept is drawn, and nothing waits.
int ShowDay(World& world, Face& face, const std::string& pictures) {
  constexpr double kFrame = 1.0 / 60;
  if (!face.IsSeen()) world.draw = {};
  const auto look = [&] {
    if (isToldToStop || !face.BeginFrame()) throw std::runtime_error("The tour was broken off.");
    world.RunFrame(kFrame);
    if (face.IsSeen()) face.EndFrame(false);
    std::this_thread::sleep_for(std::chrono::duration<double>(face.IsSeen() ? kFrame : 0.001));
  };
  int count = 0;
  const auto keep = [&](const std::string& screen) {
    if (pictures.empty()) return;
    const std::string file = fmt::format("{}/{:02}-{}.png", pictures, ++count, screen);
    face.Keep(file);  // what has closed since the last picture begins to fade
    for (int frame = 0; frame < 40; ++frame) look();
    face.Keep(file);
  };
  try {
    if (!pictures.empty()) std::filesystem::create_directories(pictures);
    TourScreens(look, keep);
    return 0;
  } catch (const std::exception& failure) {
    LogError(failure.what());
    return 1;
  }
}

int Run(const Options& options) {
  if (options.help) {
    std::fputs(Usage().c_str(), stdout);
    return 0;
  }
  std::signal(SIGINT, [](int) { isToldToStop = 1; });
  std::signal(SIGTERM, [](int) { isToldToStop = 1; });
  const bool isShowingDay = options.tour && !options.headless;
  const TourFolder tourFolder;
  World world;
  world.files.dataFolder = isShowingDay ? tourFolder.path.string() : DataFolder();
  world.files.contentFolder = CONTENT_FOLDER;
  const Storage built{.contentFolder = BUILT_FOLDER, .dataFolder = {}};
  world.builtIn = std::make_unique<Bundle>(built.ReadContent("builtin").value());
  RegisterAllTypes();
  SetUpdateOrder();
  ApplyDeviceSettings(options);
  Global::ManagerMakers = AllManagers();
  world.ChangeScene("Start", [&options] {
    const auto trees = ReadScene("Start");
    ApplyManagerSettings(options, trees);
    return trees;
  });
  std::optional<StandIns> standIns;
  if (options.server.empty() && !options.gallery) {
    standIns.emplace(options.tour || options.play ? "" : Files().dataFolder + "/StandInAccount");
  }
  std::optional<Face> face;
  if (!options.headless) face.emplace(options.picture);
  world.RunFrame(0);
  const auto course = std::make_shared<Course>();
  Task game;
  if (Global::IsInitialised()) {
    Global::PluginManager()->QuitApplication = {Global::SceneObject(), [] { isToldToStop = 1; }};
    const std::string versionUrl = standIns ? standIns->content->Url() + "/version" : options.server;
    if (standIns) Global::NetworkManager()->Setting()->DevelopmentLogin = true;
    if (options.gallery) {
      Global::UIManager()->Screens.Load("GalleryPage", ScreenMaker::MakeRoom("Gallery", nullptr));
    } else if (options.headless || options.play || !options.scene.empty()) {
      game = Global::StartCoroutine(Begin(versionUrl, options, course));
    } else {
      OpenGame(versionUrl);
    }
  }
  if (isShowingDay && Global::IsInitialised()) {
    course->exitCode = ShowDay(world, *face, options.pictures);
  } else {
    RunFrames(world, face ? &*face : nullptr, options.frames, *course);
  }
  game.Stop();  // else it would go on while the character signs out
  SignOut();
  const bool hasStarted = world.time.frame == 0 || Global::IsInitialised();
  world.Quit();
  LogMessage(fmt::format("The client ends after {} frames.", world.time.frame));
  if (!hasStarted) {
    LogError("It ran without its managers: one failed to start, as told above, or the first scene has no root object.");
  }
  return hasStarted ? course->exitCode.value_or(options.tour || options.play ? 1 : 0) : 1;
}

}  // namespace

int main(int count, char** arguments) {
  try {
    return Run(ReadOptions(count, arguments));
  } catch (const std::exception& error) {
    WriteLogLine(fmt::format("client: {}", error.what()));
    return 1;
  }
}
