/*
 * Runs the app against servers that live in its own process, so that a screen can be opened with
 * real answers to its requests. SignInAtServer builds the servers and waits for the login, then
 * GoTo changes the page and waits until it has settled. All this waiting goes through RunUntil,
 * which runs the frames itself, and the accounts take their time from the global `today`.
 */
#include "app/SignIn.h"
#include "core/DataManager.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "engine/World.h"
#include "network/NetworkManager.h"
#include "server/Accounts.h"
#include "server/ComeFar.h"
#include "server/ContentServer.h"
#include "server/StandInServer.h"
#include "tools/screens/SampleParty.h"
#include "ui/PageManager.h"

#include <thread>

// A character of some weeks with a stand-in server, for screens that ask one.

DateTime today(2026, 12, 23, 1, 20);  // a Wednesday

namespace {

// Members are destroyed from last to first, so the accounts outlive the game server that they
// serve.
struct Played {
  Played()
      : accounts({.tables = CONTENT_FOLDER "/tables",
                  .folder = "",
                  .developmentLogin = true,
                  .prepare = ComeFar,
                  .clock = [] { return today; }}) {
    accounts.Serve(game);
    documents.ServeVersion(game.port());
  }
  Accounts accounts;
  StandInServer game;
  ContentServer documents{"/nowhere"};
};

}  // namespace

void RunUntil(const std::function<bool()>& isSo) {
  for (int frame = 0; !isSo(); ++frame) {
    // That many frames take at least ten seconds of real time, but pass about 167 seconds of game
    // time.
    if (frame > 10'000) throw std::runtime_error("Something didn't load; the log above may say what.");
    World::Current().RunFrame(1.0 / 60);
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
}

void WaitAtServer(const std::function<bool()>& isSo) {
  const DateTime before = today;
  RunUntil([&] {
    // The server's clock gains 0.05 s a frame against 1/60 s in the game, so it runs three times
    // as fast.
    today = today + TimeSpan::Seconds(0.05);
    return isSo();
  });
  today = before;
}

void SignInAtServer(int character) {
  static std::unique_ptr<Played> played;
  // The new servers are built before the assignment destroys the old ones.
  played = std::make_unique<Played>();
  Global::NetworkManager()->Setting()->DevelopmentLogin = true;
  GameManagerSetting& game = *Global::GameManager()->Setting();
  game._disableQuest = game._tutorialSkip = true;  // what is shown is asked for
  Global::StartCoroutine(SignIn(played->documents.Url() + "/version", {.newCharacter = character}));
  RunUntil([] { return Global::NetworkManager()->HasLoginCharacter; });
  Global::DataManager()->Init(Global::DataManager()->GameSurveyTable);
}

void GoTo(std::string page, const Value& data, const char* widget, const Value& shown) {
  PageManager& pages = *Global::PageManager();
  const auto isThere = [&] { return !pages.IsChangingPage() && !Global::NetworkManager()->IsNotworkProcessing(); };
  pages.TransitionWithData(std::move(page), data);
  RunUntil(isThere);
  if (!widget) return;
  const Task opening = pages.AddWidget(widget, shown);
  RunUntil([&] { return !opening.IsRunning() && isThere(); });
}

void OpenAtServer(std::string page, const Value& data, const char* widget, const Value& shown) {
  SignInAtServer();
  GoTo(std::move(page), data, widget, shown);
}
