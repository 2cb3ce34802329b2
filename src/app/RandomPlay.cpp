/*
 * Plays the game with random input against servers of its own, to find where it throws or leaves
 * the player stuck. PlayAtRandom has a RandomPlayer do one deed after another; Act draws each by
 * weight, lets some frames pass and checks that there is still something to touch. All time passes
 * through Look, which runs the frames, counts waiting and ends server faults. Deeds only queue
 * input or set faults, which take effect in the frames that follow. The servers outlive the
 * client, so the game can start anew in the middle of a run.
 */
#include "app/RandomPlay.h"

#include "app/Client.h"
#include "app/Tourist.h"
#include "base/Random.h"
#include "core/Global.h"
#include "engine/Log.h"
#include "network/NetworkManager.h"
#include "rpc/encoding/Exceptions.h"
#include "server/ComeFar.h"
#include "ui/PageManager.h"
#include "ui/ScreenPaths.h"

#include <chrono>
#include <fmt/format.h>
#include <fstream>
#include <thread>
#include <unistd.h>

namespace {

using Watch = std::chrono::steady_clock;
using Engine::Touch;

// How long nothing may be there to touch while the servers are well: by the game's clock, and by the real one, which
// connections go by.
constexpr double kLongestWait = 120, kLongestRealWait = 30;

// LoseContent picks the path to fail from this list and Look mends all of it, so a path that is
// made to fail elsewhere would stay broken.
constexpr const char* kContent[] = {"/version", "/servers", "/notice.txt", "/Android/Android",
                                    "/Android/resources/scenes.bundle"};

// The second number in statm is the resident memory in pages: 256 pages of 4096 bytes are 1 MB.
// Where it can't be read, the result is 0.
double Megabytes() {
  std::size_t all = 0, resident = 0;
  std::ifstream("/proc/self/statm") >> all >> resident;
  return static_cast<double>(resident) * static_cast<double>(sysconf(_SC_PAGESIZE)) / (1 << 20);
}

// Keeps a reference to the options, so they must outlive it. Choices come from one seeded
// generator, so adding, dropping or reordering a draw changes every run that follows from a seed.
class RandomPlayer {
 public:
  RandomPlayer(const Options& options, std::string dataFolder)
      : options_(options),
        dataFolder_(std::move(dataFolder)),
        random_(static_cast<std::uint64_t>(options.seed.value_or(1))) {
    // Even seeds play with ComeFar, odd ones without; no seed counts as 1. The servers must be
    // there before Start, which hands them to the client.
    standIns_.emplace(options, options.seed.value_or(1) % 2 == 0 ? ComeFar : nullptr);
    Start();
  }

  void Act();
  double Played() const { return played_; }

 private:
  struct Deed {
    const char* name;
    int weight;
    void (RandomPlayer::*run)();
  };
  static const Deed deeds[];

  // Both ends are included, while the generator leaves out its upper one.
  int Between(int least, int most) { return random_.Between(least, most + 1); }
  Vector2 AnyPlace() {
    const Engine::Device& device = client_->world.thisDevice;
    // Braces fix the order of the two draws, across before down, so a seed leads to the same
    // places.
    return {static_cast<float>(Between(0, device.screenWidth)), static_cast<float>(Between(0, device.screenHeight))};
  }
  // Only queues the touch. Without a Look in between, down and up would reach the game in the same
  // frame.
  void Send(std::int64_t finger, Touch::Phase phase, Vector2 place) {
    client_->world.inputs.touches.push_back({finger, phase, place});
  }

  void Start();
  // Runs a single frame that lasts this many seconds. The type of the argument decides: Look(1) is
  // one frame of a thirtieth of a second, Look(1.0) one frame of a whole second.
  void Look(double elapsed);
  void Look(int frames) {
    for (int frame = 0; frame < frames; ++frame) Look(1.0 / 30);
  }
  void CheckWait();
  void Note(std::string_view what) const { WriteLogLine(fmt::format("{:7.1f} {}", played_, what)); }

  // What happens
  void TouchButton();
  void TouchAnywhere();
  void Drag();
  void PressBack();
  void Type();
  void ChangePage();
  // Between 1 and 20 seconds, in frames of ordinary length.
  void Wait() { Look(Between(30, 600)); }
  void LoseFocus();
  void GoAway();
  // One frame of 0.1 to 5 seconds.
  void Stumble() { Look(Between(1, 50) / 10.0); }
  void Restart();
  void Resize();
  void Cut();
  void Misbehave();
  void Refuse();
  void LoseContent();

  const Options& options_;
  const std::string dataFolder_;
  Random random_;
  // Declared before the client and so destroyed after it.
  std::optional<StandIns> standIns_;
  std::optional<Client> client_;
  std::function<void()> draw_;  // none where the game runs headless
  double played_ = 0;
  // Zero means that no fault is set; only then does waiting count.
  double faultsEnd_ = 0;                  // when the servers are well again
  double waited_ = 0, reallyWaited_ = 0;  // with nothing to touch
  double reportsAt_ = 0;
  std::map<std::string, int> touched_;
};

// Weights are shares of their sum, 904, so about two deeds in three touch a button and a restart
// comes once in 904.
constexpr RandomPlayer::Deed RandomPlayer::deeds[] = {
    {"touches a button", 600, &RandomPlayer::TouchButton},
    {"touches anywhere", 80, &RandomPlayer::TouchAnywhere},
    {"drags", 80, &RandomPlayer::Drag},
    {"goes back", 15, &RandomPlayer::PressBack},
    {"types", 10, &RandomPlayer::Type},
    {"changes the page", 10, &RandomPlayer::ChangePage},
    {"waits", 60, &RandomPlayer::Wait},
    {"looks at another window", 6, &RandomPlayer::LoseFocus},
    {"leaves the game in the background", 6, &RandomPlayer::GoAway},
    {"has a slow device", 10, &RandomPlayer::Stumble},
    {"starts the game anew", 1, &RandomPlayer::Restart},
    {"gets another screen", 3, &RandomPlayer::Resize},
    {"loses all connections", 8, &RandomPlayer::Cut},
    {"has a bad game server", 4, &RandomPlayer::Misbehave},
    {"is refused everything", 8, &RandomPlayer::Refuse},
    {"has a bad content server", 3, &RandomPlayer::LoseContent},
};

void RandomPlayer::Start() {
  client_.reset();
  client_.emplace(options_, dataFolder_, standIns_);
  if (!client_->HasStarted()) throw std::runtime_error("The game doesn't start.");
  client_->ShowSplash();
  // Takes drawing away from the world, so frames go undrawn unless Look lends it back for one.
  if (client_->face) draw_ = std::exchange(client_->world.draw, {});
}

// Answers come by the real clock, so the game's time mustn't run too fast where some are awaited. Battles need none.
void RandomPlayer::Look(double elapsed) {
  constexpr int kDrawn = 50;  // each is drawn of so many: that takes far longer than all else
  const Watch::time_point start = Watch::now();
  const bool isDrawn = draw_ && client_->world.time.frame % kDrawn == 0;
  if (isDrawn) client_->world.draw = draw_;
  client_->world.RunFrame(elapsed);
  if (isDrawn) client_->world.draw = {};
  // An hour in the background adds only 0.3 seconds, so a long absence uses up neither the time to
  // play nor the patience of CheckWait.
  const double played = std::min(elapsed, 0.3);  // whatever passes while the game is away
  played_ += played;
  // Skips the pause only in battle with no request under way, and not once there has been nothing
  // to touch for ten seconds.
  if (!Global::IsInGame() || Global::NetworkManager()->IsNotworkProcessing() || waited_ > 10) {
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  if (faultsEnd_ == 0) {
    waited_ += played;
    reallyWaited_ += std::chrono::duration<double>(Watch::now() - start).count();
  }
  // The faults share one end, and a later one replaces it. So everything is set back at once,
  // whichever fault it was.
  if (faultsEnd_ != 0 && played_ > faultsEnd_) {
    faultsEnd_ = 0;
    standIns_->game.Behave({});
    standIns_->accounts.Serve(standIns_->game);
    for (const char* const path : kContent) standIns_->content->Fail(path, {.times = 0});
    Note("The servers are well again.");
  }
  // Comes last, as the client is replaced here. Frames still due in the other Look then run in the
  // new one.
  if (client_->hasQuit) Restart();
}

void RandomPlayer::Act() {
  int all = 0;
  for (const Deed& deed : deeds) all += deed.weight;
  // A draw of 650 is past the 600 of the first deed; the 50 left are within the 80 of the second,
  // so he touches anywhere.
  int chosen = Between(0, all - 1);
  const Deed* deed = deeds;
  while (chosen >= deed->weight) chosen -= deed++->weight;
  // TouchButton notes the button's path itself.
  if (deed->run != &RandomPlayer::TouchButton) Note(fmt::format("The player {}.", deed->name));
  (this->*deed->run)();
  // Lets the game take in what the deed queued last, such as the lifting of a finger, before
  // anything is checked.
  Look(Between(1, 20));
  CheckWait();
  if (played_ < reportsAt_) return;
  reportsAt_ = played_ + 60;
  Note(fmt::format("{:.0f} MB, {} kinds of buttons touched, at {}", Megabytes(), touched_.size(),
                   Global::PageManager()->CurrentPageResourcePath()));
}

void RandomPlayer::CheckWait() {
  // One button is enough to start both clocks over. Both limits must be passed, since game time
  // can run far ahead of the connections, and real time alone may pass on a slow machine.
  if (!Tourist::Buttons().empty()) {
    waited_ = reallyWaited_ = 0;
  } else if (waited_ > kLongestWait && reallyWaited_ > kLongestRealWait) {
    const Engine::Device& device = client_->world.thisDevice;
    // What lies at the middle of the screen is named too, as it may be what covers the rest.
    const Ref<SceneObject> above = Engine::WidgetAt(Vector2(device.screenWidth, device.screenHeight) / 2.f);
    throw std::runtime_error(fmt::format("The player can't go on. {} shows {} under {}.",
                                         Global::PageManager()->CurrentPageResourcePath(), Tourist::Reads(),
                                         above ? PathOf(above) : "nothing"));
  }
}

// Of three the one whose kind was touched least often, so that he comes around. Entries of a list are of one kind.
void RandomPlayer::TouchButton() {
  const std::vector<Tourist::Button> buttons = Tourist::Buttons();
  // Ten frames give something the chance to appear; CheckWait judges whether it takes too long.
  if (buttons.empty()) return Look(10);
  const Tourist::Button* chosen = nullptr;
  int* touches = nullptr;
  for (int i = 0; i < 3; ++i) {
    // The same button may be drawn more than once, so fewer than three will do.
    const Tourist::Button& button = buttons[static_cast<std::size_t>(Between(0, static_cast<int>(buttons.size()) - 1))];
    std::string kind = button.path;
    // Item12 and Item7 both become Item and share one count.
    std::erase_if(kind, [](char letter) { return letter >= '0' && letter <= '9'; });
    // Entries of a map stay where they are when others are added, so the pointer kept from an
    // earlier round remains valid.
    int& ofKind = touched_[kind];
    // On a tie the earlier draw stays: of counts 4, 2 and 2 the second is taken.
    if (touches && ofKind >= *touches) continue;
    chosen = &button;
    touches = &ofKind;
  }
  ++*touches;
  Note("-> " + chosen->path);
  Send(0, Touch::Phase::Down, chosen->place);
  Look(Between(1, 4));
  Send(0, Touch::Phase::Up, chosen->place);
}

// By the menu, which takes several touches otherwise.
void RandomPlayer::ChangePage() {
  // Pages that need data are left out, because the transition below passes only a path.
  const auto isOfMenu = [](const ScreenPath& screen) {
    return screen.kind == ScreenKind::Page && (screen.traits & kTopBar) != 0 && screen.data.empty() && screen.IsBuilt();
  };
  // Where the menu's button isn't in sight, a player couldn't get there this way either, so
  // nothing happens.
  if (!Tourist::Sees("_pageShortCut_ButtonUIModule")) return;
  std::vector<std::string_view> pages;
  for (const ScreenPath& screen : AllScreenPaths()) {
    if (isOfMenu(screen)) pages.push_back(screen.path);
  }
  Global::PageManager()->Transition(std::string(pages[static_cast<std::size_t>(Between(0, std::ssize(pages) - 1))]));
}

void RandomPlayer::TouchAnywhere() {
  const int fingers = Between(1, 4);
  for (int finger = 0; finger < fingers; ++finger) Send(finger, Touch::Phase::Down, AnyPlace());
  Look(Between(0, 30));
  // Each finger that went down is lifted or, once in ten times, cancelled, so none stays on the
  // screen. It ends at a new place without having moved there.
  for (int finger = 0; finger < fingers; ++finger) {
    Send(finger, Between(0, 9) == 0 ? Touch::Phase::Cancelled : Touch::Phase::Up, AnyPlace());
  }
}

void RandomPlayer::Drag() {
  const Vector2 from = AnyPlace(), to = AnyPlace();
  const int steps = Between(2, 20);
  Send(0, Touch::Phase::Down, from);
  // A frame passes before each move, so the game sees them one by one. With 4 steps they lie at a
  // quarter, a half, three quarters and the end itself.
  for (int step = 1; step <= steps; ++step) {
    Look(1);
    Send(0, Touch::Phase::Moved, from + (to - from) * (static_cast<float>(step) / static_cast<float>(steps)));
  }
  Look(Between(0, 60));
  Send(0, Touch::Phase::Up, to);
}

void RandomPlayer::PressBack() {
  constexpr int kBack = 27;
  client_->world.inputs.keysDown.insert(kBack);
  // Puts pressing and releasing into different frames.
  Look(1);
  client_->world.inputs.keysUp.insert(kBack);
}

void RandomPlayer::Type() {
  constexpr const char* texts[] = {
      "a", "Mina", "<color=#ff0000>", "{0}", "\xC3\xA9\xE6\xBC\xA2", "  ", "12345678901234567890"};
  client_->world.inputs.text = texts[Between(0, std::ssize(texts) - 1)];
}

void RandomPlayer::LoseFocus() {
  // Frames go on while the focus is lost, for up to ten seconds, unlike in GoAway.
  client_->world.Focus(false);
  Look(Between(1, 300));
  client_->world.Focus(true);
}

// Nothing runs meanwhile; then a long time has passed.
void RandomPlayer::GoAway() {
  client_->world.Pause(true);
  // Half the time the connections are gone as well when he comes back.
  if (Between(0, 1) == 0) standIns_->game.Cut();
  // The factor makes this a double and so a single frame of up to two hours; as an int it would be
  // up to 7200 frames.
  Look(Between(1, 7200) * 1.0);
  client_->world.Pause(false);
}

// Reached as a deed and also from Look when the game has quit. The servers, their faults and the
// counts of touches carry over.
void RandomPlayer::Restart() {
  Note("The game starts anew.");
  Start();
}

void RandomPlayer::Resize() {
  constexpr std::pair<int, int> sizes[] = {{1280, 720}, {1600, 720}, {1024, 768}, {640, 360}, {720, 1280}};
  const auto [width, height] = sizes[Between(0, std::ssize(sizes) - 1)];
  client_->world.thisDevice.screenWidth = width;
  client_->world.thisDevice.screenHeight = height;
}

// Happens once and sets no end, so the game has to recover while its waiting counts.
void RandomPlayer::Cut() { standIns_->game.Cut(); }

void RandomPlayer::Misbehave() {
  // The whole list is built each time, so the same number of draws is used whichever entry is
  // chosen. Frame faults are drawn from 1 on, which leaves out the value 0.
  const Behaviour behaviours[] = {
      {.cutAfter = static_cast<std::size_t>(Between(0, 2000))},
      {.pause = std::chrono::seconds(1)},  // as good as silent
      {.reply = static_cast<FrameFault>(Between(1, static_cast<int>(FrameFault::DamagedResults)))},
      {.greeting = static_cast<FrameFault>(Between(1, static_cast<int>(FrameFault::DamagedResults)))},
      {.close = Behaviour::Close::AtOnce},
      {.close = Behaviour::Close::InsteadOfServing},
      {.close = Behaviour::Close::AfterReply},
  };
  standIns_->game.Behave(behaviours[Between(0, std::ssize(behaviours) - 1)]);
  faultsEnd_ = played_ + Between(1, 60);
}

// With any code at all, and now and then by an exception.
void RandomPlayer::Refuse() {
  using enum GameSlice::eErrorCode;
  constexpr GameSlice::eErrorCode forAll[] = {GAME_LOGIN_RELOAD, GAME_LOGIN_LOCK, GAME_DATA_RELOAD, SESSION_EMPTY};
  const auto codes = TypeFor<GameSlice::eErrorCode>::type.enumerators;
  const auto any = codes[static_cast<std::size_t>(Between(0, std::ssize(codes) - 1))].value;
  // Half the time one of the four codes above, otherwise any that the enumeration has.
  const auto code =
      Between(0, 1) == 0 ? forAll[Between(0, std::ssize(forAll) - 1)] : static_cast<GameSlice::eErrorCode>(any);
  // Decided once for the whole fault: in one of four cases every operation that gets here throws
  // until the servers are well.
  const bool isBroken = Between(0, 3) == 0;
  // Captures copies, as the handler is called long after Refuse has returned.
  standIns_->game.OnOther([code, isBroken](const ::Operation& operation, const void*) -> std::shared_ptr<const void> {
    if (isBroken) throw Rpc::UnknownException("on purpose");
    const std::shared_ptr<void> out = Services::EmptySuccess(operation);
    // The code goes into each result field of the error type, which is told by the address of its
    // description. An operation without such a field succeeds with an empty result.
    for (const Member& member : operation.out.type.members) {
      if (member.type == &TypeFor<GameSlice::eErrorCode>::type) {
        *reinterpret_cast<GameSlice::eErrorCode*>(member.In(out.get())) = code;
      }
    }
    return out;
  });
  faultsEnd_ = played_ + Between(1, 60);
}

void RandomPlayer::LoseContent() {
  // High enough to last until Look sets the count back to 0.
  constexpr int kAlways = 1'000'000;
  const ContentFault faults[] = {{.status = 503, .times = kAlways},
                                 {.status = 404, .times = kAlways},
                                 {.cutAfter = static_cast<std::size_t>(Between(0, 300)), .times = kAlways},
                                 {.cutAfter = 9, .hasNoRanges = true, .times = kAlways}};
  // One path fails in one way; the others are served as before.
  standIns_->content->Fail(kContent[Between(0, std::ssize(kContent) - 1)], faults[Between(0, std::ssize(faults) - 1)]);
  faultsEnd_ = played_ + Between(1, 60);
}

}  // namespace

// The limit is in minutes of play as Played counts them, so 2 means 120 seconds; it must be set.
// Both conditions are checked between deeds only, and an exception from a deed or from CheckWait
// ends the run early.
void PlayAtRandom(const Options& options, const std::string& dataFolder, const std::function<bool()>& isToldToStop) {
  RandomPlayer player(options, dataFolder);
  while (!isToldToStop() && player.Played() < *options.random * 60.0) player.Act();
}
