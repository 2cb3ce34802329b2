#include "app/Client.h"
#include "app/FetchContent.h"
#include "app/Party.h"
#include "app/PlayCourse.h"
#include "app/PlayDay.h"
#include "app/PlayStage.h"
#include "app/RandomPlay.h"
#include "app/SignIn.h"
#include "app/VisitScene.h"
#include "core/Global.h"
#include "core/IngameTestManagerSetting.h"
#include "engine/Log.h"
#include "engine/Math.h"
#include "network/NetworkManager.h"
#include "server/ComeFar.h"
#include "ui/UIManager.h"

#include <chrono>
#include <cmath>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <random>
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

// The client's own files on a trial, which begins with a first start.
struct TrialFolder {
  const std::filesystem::path path =
      std::filesystem::temp_directory_path() / ("quillharbour-trial-" + std::to_string(getpid()));
  ~TrialFolder() {
    std::error_code ignored;
    std::filesystem::remove_all(path, ignored);
  }
};

// How the client's run goes on.
struct Progress {
  std::optional<int> exitCode;                                       // ends it
  std::shared_ptr<bool> isHurrying = std::make_shared<bool>(false);  // frames follow each other at once
};

int ChosenCharacter() { return Global::SceneObject()->GetBelow<IngameTestManagerSetting>(Visit::All)->ChrClass; }

// Goes on with the game, or plays a day or a stage and then ends the client. So does whatever fails.
Task Begin(std::string versionUrl, Options options, std::shared_ptr<Progress> progress) {
  try {
    co_await FetchContent(versionUrl);
    Account account{.newCharacter = std::max(1, ChosenCharacter())};
    if (!options.name.empty()) account.userName = account.nickName = options.name;
    co_await SignIn(versionUrl, account);
    if (!options.scene.empty()) co_await VisitScene(options.scene);
    if (options.requests) co_await PlayDay();
    if (options.play) co_await PlayStage({*options.play, options.seed}, progress->isHurrying);
    if (!options.party.empty()) co_await PlayParty({options.party == "raid", options.players, options.seed});
    if (options.IsTrial()) progress->exitCode = 0;
  } catch (const std::exception& failure) {
    LogError(failure.what());
    progress->exitCode = 1;
  }
}

// Fixed steps follow from the time since the start. A fight that is to go the same way twice begins just behind one.
double UntilNextStep(double now) { return std::ceil(now * 5) / 5 - now + 0.001; }

// Of a fight: a picture of each of its seconds. Nothing else of it is drawn.
class Film {
 public:
  Film(Client& client, const std::string& folder) : client_(client), folder_(folder) {
    std::filesystem::create_directories(folder);
    client.world.draw = {};
  }

  void Follow() {
    const double now = client_.world.time.now;
    if (now < next_) return;
    next_ = now + 1;
    client_.face->Keep(fmt::format("{}/{:03}.png", folder_, ++count_));
  }

  // All clients of this machine take them at the same moments, which name them.
  void FollowClock() {
    using namespace std::chrono;
    const auto second = duration_cast<seconds>(system_clock::now().time_since_epoch()).count();
    if (!Global::IsInGame() || std::exchange(second_, second) == second) return;
    client_.face->Keep(fmt::format("{}/{}.png", folder_, second));
  }

 private:
  Client& client_;
  const std::string& folder_;
  double next_ = 0;
  std::int64_t second_ = 0;
  int count_ = 0;
};

// Frames at the target rate, each told how long the last one took.
void RunFrames(Client& client, const Options& options, const Progress& progress) {
  using Time = std::chrono::steady_clock;
  using Seconds = std::chrono::duration<double>;
  World& world = client.world;
  Time::time_point last = Time::now(), next = last;
  bool hasHurried = false;
  std::optional<Film> film;
  if (!options.pictures.empty()) film.emplace(client, options.pictures);
  const std::optional<long> frames = options.frames;
  for (long frame = 0; !isToldToStop && !client.hasQuit && !progress.exitCode && frame != frames; ++frame) {
    if (*progress.isHurrying && (film || !client.face)) {
      if (film) film->Follow();
      world.RunFrame(std::exchange(hasHurried, true) ? 1.0 / 60 : UntilNextStep(world.time.now));
      next = last = Time::now();
      continue;
    }
    const Time::time_point now = Time::now();
    if (client.face && !client.face->BeginFrame()) return;
    world.RunFrame(Seconds(now - last).count());
    if (film && !options.party.empty()) film->FollowClock();
    if (client.face) client.face->EndFrame(frame + 1 == frames);
    last = now;
    next += std::chrono::duration_cast<Time::duration>(Seconds(1.0 / std::max(world.time.targetFrameRate, 1)));
    next = std::max(next, now);  // what one frame lost isn't made up for by the next ones
    std::this_thread::sleep_until(next);
  }
}

void CheckStart(const Client& client) {
  if (client.HasStarted()) return;
  throw std::runtime_error(
      "It ran without its managers: one failed to start, as told above, or the first scene has no root object.");
}

void ListCourses() {
  for (const Course& course : AllCourses()) {
    if (course.isShort) std::puts(course.name.c_str());
  }
}

int Run(const Options& options) {
  if (options.help) {
    std::fputs(Usage().c_str(), stdout);
    return 0;
  }
  std::signal(SIGINT, [](int) { isToldToStop = 1; });
  std::signal(SIGTERM, [](int) { isToldToStop = 1; });
  if (options.courses) {
    ListCourses();
    return 0;
  }
  const auto mustStop = [] { return isToldToStop != 0; };
  if (options.random) {
    PlayAtRandom(options, TrialFolder().path, mustStop);
    return 0;
  }
  if (options.course == kAllCourses) {
    PlayAllCourses(options, TrialFolder().path, mustStop);
    return 0;
  }
  if (!options.course.empty()) {
    PlayCourse(FindCourse(options.course), options, TrialFolder().path, mustStop);
    return 0;
  }
  std::optional<StandIns> standIns;
  if (!options.party.empty() && options.server.empty()) standIns.emplace(options, BeReadyForRaids);
  Client client(options, DataFolder(), standIns);
  CheckStart(client);
  const auto progress = std::make_shared<Progress>();
  Task game;
  if (options.gallery) {
    Global::UIManager()->Screens.Load("GalleryPage", ScreenMaker::MakeRoom("Gallery", nullptr));
  } else if (options.headless || options.play || !options.party.empty() || !options.scene.empty()) {
    game = Global::StartCoroutine(Begin(client.versionUrl, options, progress));
  } else {
    SharedRandom().Seed(std::random_device{}());  // no two evenings are alike
    client.ShowSplash();
  }
  RunFrames(client, options, *progress);
  game.Stop();  // else it would go on while the character signs out
  return progress->exitCode.value_or(options.IsTrial() ? 1 : 0);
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
