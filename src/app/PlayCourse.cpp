#include "app/PlayCourse.h"

#include "app/Client.h"
#include "app/FetchContent.h"
#include "app/SignIn.h"
#include "app/Tourist.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "core/DataManager.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "engine/Log.h"
#include "engine/Time.h"
#include "network/NetworkManager.h"
#include "protocol/Characters.h"
#include "protocol/PlayerState.h"
#include "ui/PageManager.h"
#include "ui/ScreenPaths.h"

#include <chrono>
#include <filesystem>
#include <fmt/format.h>
#include <set>
#include <thread>

namespace {

using Watch = std::chrono::steady_clock;

constexpr double kFrame = 1.0 / 60;

// What comes between the steps, and only wants to be read.
constexpr std::string_view kNotices[] = {"OK",          "Continue", "Skip", "OnClickNextTalk", "_today_login_Mark",
                                         "OnRemoveSelf"};

// What several courses have come by.
struct SeenScreens {
  std::set<std::string, std::less<>> paths;
  std::set<std::string> pictures;  // each by all that was open then
};

// What no course can come by: no button leads there, or only chance does.
constexpr std::string_view kOutOfReach[] = {
    "IngameTesterPage",
    "TestPage",
    "PatchPage",
    "CharacterCreatePage",
    "RandomShopPage",
    "HiddenShopPage",
    "Widgets/EventShopWindowWidget",
    "Widgets/IngameTutorialWidget",
    "Widgets/CashShopWidget",                // the bag is full
    "Widgets/SystemNotifyMessageWidget",     // the server has news for all
    "Widgets/ResurrectionWidget",            // the hero falls
    "Widgets/CompanionSkillCutSceneWidget",  // a fight goes on for long
};

// What a player would miss. Gold and items may have become more: it may be another day.
std::string Belongings() {
  const Database::game::GameTables& player = *Global::DataManager()->GameDataTable();
  return fmt::format("{} with {} experience, {} companions and {} stages", player.nick_name, player.m_t_character->exp,
                     player.m_t_companion_List.size(), player.m_t_dictionary_hunt_List.size());
}

Task EnterLobby(std::string versionUrl, std::shared_ptr<std::exception_ptr> failure) {
  try {
    co_await FetchContent(versionUrl);
    co_await SignIn(versionUrl);
    Global::PageManager()->LoadOutGameScene("LobbyPage");
  } catch (...) {
    *failure = std::current_exception();
  }
}

class CoursePlayer {
 public:
  CoursePlayer(const Course& course, const Options& options, std::string dataFolder,
               const std::function<bool()>& isToldToStop, SeenScreens* seen = nullptr)
      : course_(course),
        options_(options),
        dataFolder_(std::move(dataFolder)),
        isToldToStop_(isToldToStop),
        seen_(seen) {}

  void Play();

 private:
  void Start();
  void StartAgain();
  void CheckBelongings();
  void Look();
  void Look(double seconds) {
    for (const double end = Time().sinceStart + seconds; Time().sinceStart < end;) Look();
  }
  std::string NoteScreens();
  void Keep(const std::string& screen);
  void Do(const CourseStep& step);
  // False where something has come over it meanwhile, or it has closed.
  bool Visit(const std::string& screen, std::string_view touch, double seconds);

  const Course& course_;
  const Options& options_;
  const std::string dataFolder_;
  const std::function<bool()>& isToldToStop_;
  SeenScreens* const seen_;  // none where a single course is played
  const Tourist tourist_{[this] { Look(); }};
  std::optional<StandIns> standIns_;
  std::optional<Client> client_;
  std::string error_;       // the first in the log
  std::string belongings_;  // before the present start
  int pictures_ = 0;
};

void CoursePlayer::Start() {
  client_.reset();
  client_.emplace(options_, dataFolder_, standIns_);
  if (!client_->HasStarted()) throw std::runtime_error("The game doesn't start.");
  GameManagerSetting& game = *Global::GameManager()->Setting();
  game._disableQuest = game._tutorialSkip = !course_.isLed;
  LogEvent().Add({Global::SceneObject(), [this](const LogEntry& entry) {
                    const bool isError = entry.kind == LogKind::Error || entry.kind == LogKind::Exception;
                    if (isError && error_.empty()) error_ = entry.text;
                  }});
  if (client_->face && !client_->face->IsSeen()) client_->world.draw = {};  // only what is kept is drawn
}

// The screens up to the lobby are always the same.
void CoursePlayer::StartAgain() {
  belongings_ = Belongings();
  Start();
  client_->ShowSplash();
  for (const std::string_view touch : {"Sign in", "Play", "Set sail"}) Do({"next-start", touch});
}

void CoursePlayer::CheckBelongings() {
  const std::string before = std::exchange(belongings_, {}), now = before.empty() ? before : Belongings();
  if (before != now) {
    throw std::runtime_error(fmt::format("The player had {}, and after the next start {}.", before, now));
  }
}

void CoursePlayer::Look() {
  if (isToldToStop_() || client_->hasQuit) throw std::runtime_error("The course was broken off.");
  if (!error_.empty()) throw std::runtime_error("The log has an error: " + error_);
  auto& face = client_->face;
  if (face && !face->BeginFrame()) throw std::runtime_error("The course was broken off.");
  if (IngameManager* const battle = Level::IngameManager(); !course_.fights && battle && Global::IsGameStart) {
    battle->KillAllEnemyCharacters();
  }
  client_->world.RunFrame(kFrame);
  if (seen_ && Global::PageManager()) NoteScreens();
  const bool isSeen = face && face->IsSeen();
  if (isSeen) face->EndFrame(false);
  // An answer may take its time, and so may other players, however fast the game goes otherwise.
  const NetworkManager& network = *Global::NetworkManager();
  const bool keepsTime = isSeen || network.IsNotworkProcessing() || network.NetworkGameSessionProxy();
  if (!keepsTime && Global::IsGameStart) return;  // a battle of one's own waits for nobody
  std::this_thread::sleep_for(std::chrono::duration<double>(keepsTime ? kFrame : 0.001));
}

// Returns the paths of all that is open.
std::string CoursePlayer::NoteScreens() {
  std::string all;
  for (const ScreenPath& screen : AllScreenPaths()) {
    const bool isPage = screen.path == Global::PageManager()->CurrentPageResourcePath();
    if (!isPage && !Global::PageManager()->IsOpen(screen.path)) continue;
    seen_->paths.emplace(screen.path);
    all += fmt::format("{} ", screen.path);
  }
  return all;
}

void CoursePlayer::Keep(const std::string& screen) {
  const bool isNew = !seen_ || seen_->pictures.insert(NoteScreens()).second;
  if (options_.pictures.empty() || !isNew) return;
  const std::string file =
      fmt::format("{}/{}{:02}-{}.png", options_.pictures, seen_ ? course_.name + "-" : "", ++pictures_, screen);
  client_->face->Keep(file);  // what has closed since the last picture begins to fade
  for (int frame = 0; frame < 40; ++frame) Look();
  client_->face->Keep(file);
}

bool CoursePlayer::Visit(const std::string& screen, std::string_view touch, double seconds) {
  Look(seconds);
  if (!Tourist::Sees(touch)) return false;
  Keep(screen);
  if (!Tourist::Sees(touch)) return false;  // some notices close by themselves
  LogMessage(fmt::format("The tour is at \"{}\" and touches \"{}\".", screen, touch));
  return tourist_.Touches(touch);
}

void CoursePlayer::Do(const CourseStep& step) {
  const bool isWatched = client_->face && client_->face->IsSeen();
  const auto longest = isWatched ? std::chrono::minutes{5} : std::chrono::minutes{1};
  const Watch::time_point start = Watch::now();
  while (!Tourist::Sees(step.touch) || !Visit(step.screen, step.touch, step.stay)) {
    Look(0.3);  // what the last touch has opened may still be on its way
    if (Tourist::Sees(step.touch)) continue;
    const auto notice = std::ranges::find_if(kNotices, Tourist::Sees);
    if (notice != std::end(kNotices)) {
      Look(1.5);  // it may be a window of the course's own, which is busy or about to open the next one
      if (!Tourist::Sees(step.touch)) Visit(fmt::format("before-{}", step.screen), *notice, 0);
    }
    if (!step.meanwhile.empty() && Tourist::Sees(step.meanwhile)) tourist_.Touches(step.meanwhile);
    Look();
    if (Watch::now() - start < longest) continue;
    Keep("lost");
    throw std::runtime_error(fmt::format("The tour looks for \"{}\" at \"{}\" in vain. {} shows {}.", step.touch,
                                         step.screen, Global::PageManager()->CurrentPageResourcePath(),
                                         Tourist::Reads()));
  }
  if (step.types.empty()) return;
  World::Current().inputs.text = step.types;
  Look();
}

void CoursePlayer::Play() {
  if (!options_.pictures.empty()) std::filesystem::create_directories(options_.pictures);
  if (course_.prepare) standIns_.emplace(options_, course_.prepare);
  Start();
  const auto failure = std::make_shared<std::exception_ptr>();
  Task entry;
  if (course_.prepare) {
    entry = Global::StartCoroutine(EnterLobby(client_->versionUrl, failure));
    while (entry.IsRunning()) Look();
    if (*failure) std::rethrow_exception(*failure);
  } else {
    client_->ShowSplash();
  }
  for (const CourseStep& step : course_.steps) {
    if (step.touch == kStartAgain) {
      StartAgain();
    } else {
      Do(step);
      CheckBelongings();
    }
  }
  Look(1);  // what the last touch has begun
  if (course_.check) course_.check();
  while (Global::NetworkManager()->IsNotworkProcessing()) Look();
}

}  // namespace

void PlayCourse(const Course& course, const Options& options, const std::string& dataFolder,
                const std::function<bool()>& isToldToStop) {
  CoursePlayer(course, options, dataFolder, isToldToStop).Play();
}

void PlayAllCourses(const Options& options, const std::string& dataFolder, const std::function<bool()>& isToldToStop) {
  SeenScreens seen;
  for (const Course& course : AllCourses()) {
    LogMessage(fmt::format("The tour begins the course \"{}\".", course.name));
    CoursePlayer(course, options, dataFolder, isToldToStop, &seen).Play();
    std::filesystem::remove_all(dataFolder);  // the next player is a new one
  }
  std::string missed;
  for (const ScreenPath& screen : AllScreenPaths()) {
    const bool isReachable =
        screen.kind != ScreenKind::Overlay && screen.IsBuilt() && std::ranges::count(kOutOfReach, screen.path) == 0;
    if (isReachable && !seen.paths.contains(screen.path)) missed += fmt::format(" {}", screen.path);
  }
  if (!missed.empty()) throw std::runtime_error("No course comes by:" + missed);
}
