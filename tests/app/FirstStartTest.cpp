/*
 * Plays the first start of the game by touching what is on screen, against content and game
 * servers that the test controls. One test goes straight to the lobby; another meets a row of
 * obstacles one after the other with the same player, each being set up, run into, and taken away
 * again. The last loses the answer to the creation of a character and expects the player to get in
 * all the same.
 */
#include "protocol/Characters.h"
#include "protocol/GameServer.h"
#include "protocol/Player.h"
#include "rpc/encoding/Exceptions.h"
#include "tests/app/Player.h"

#include <gtest/gtest.h>

using GameSlice::GameServer::PkvalLogin2;

TEST(FirstStartTest, ItLeadsByTouchesFromTheSplashToTheLobby) {
  Player player;
  player.SetSail();
  EXPECT_TRUE(player.WaitsFor("Campaign"));
}

namespace {

// What keeps a player out for a while.
struct Obstacle {
  const char* name;
  // They depend on the screen that the obstacle before has left, so moving an entry in the list
  // may call for other steps.
  std::vector<const char*> steps;  // that lead from the last obstacle into this one
  const char* message;
  void (*begin)(Player&);
  void (*end)(Player&);
};

// Far more failures than a test can use up by trying again; setting the times to 0 ends them.
constexpr int kAlways = 1'000'000;
constexpr const char* kNoConnection = "Something went wrong. Check your connection and try again.";

// -1 is refused, 0 unknown.
template <int aid>
void Know(Player& player) {
  // Stands in for the usual answer to a login. Know<-1> answers with ret false, and Know<0> with
  // ret true but an aid of 0, which leads to another message.
  player.game.On<PkvalLogin2>([](const auto&) {
    auto out = StandInServer::Success<PkvalLogin2>();
    out.ret = aid >= 0;
    out.aid = aid;
    return out;
  });
}
void BreakOff(Player& player) {
  // The connection is spoiled only when the login arrives, so that whatever the client asks before
  // it is still answered.
  player.game.On<PkvalLogin2>([&player](const auto&) {
    player.game.Behave({.cutAfter = 0});
    return StandInServer::Success<PkvalLogin2>();
  });
}
// Undoes both kinds of obstacle at the game server: changed behaviour and replaced answers to
// calls.
void ServeAgain(Player& player) {
  player.game.Behave({});
  player.accounts.Serve(player.game);
}

void SayOfVersion(Player& player, std::string_view word) {
  // For fmt the doubled braces are literal ones, {0} is the address of the content server and {1}
  // the given word. With end_of_game_duration the document contains "end_of_game_duration": 1.
  constexpr std::string_view kDocument = R"([{{"version": "default", "{1}": 1, "bundle_url": "{0}",
      "server": {{"android": "{0}/servers", "ios": "{0}/servers", "pc": "{0}/servers"}}}}])";
  player.content.Serve("/version", fmt::format(kDocument, player.content.Url(), word));
}
void SayNothingOfVersion(Player& player) { player.content.ServeVersion(player.game.port()); }

const Obstacle obstacles[] = {
    {"no network",
     {"Sign in"},
     kNoConnection,
     [](Player& player) { player.content.Fail("/version", {.status = 503, .times = kAlways}); },
     [](Player& player) { player.content.Fail("/version", {.times = 0}); }},
    {"too old",
     {"OK", "Play"},
     "There is a new version. Please update the game.",
     [](Player& player) { SayOfVersion(player, "new_version_download"); },
     SayNothingOfVersion},
    {"service ended",
     {"Sign in", "OK", "Play"},
     "The service has ended. Thank you for playing.",
     [](Player& player) { SayOfVersion(player, "end_of_game_duration"); },
     SayNothingOfVersion},
    {"server closed",
     {"Sign in", "OK", "Play"},
     kNoConnection,
     [](Player& player) { player.game.Behave({.close = Behaviour::Close::AtOnce}); },
     ServeAgain},
    {"refused", {"Sign in", "OK", "Play"}, "The login failed. Please try again.", Know<-1>, ServeAgain},
    {"no answer", {"Sign in", "OK", "Play"}, kNoConnection, BreakOff, ServeAgain},
    {"unknown", {"Sign in", "OK", "Play"}, "The game server doesn't know this account.", Know<0>, ServeAgain},
    {"no content",
     {"Play"},
     kNoConnection,
     [](Player& player) { player.content.Fail("/Android/Android", {.status = 404, .times = kAlways}); },
     [](Player& player) { player.content.Fail("/Android/Android", {.times = 0}); }},
    {"damaged content",
     {"Play", "OK"},
     kNoConnection,
     [](Player& player) {
       // The failure repeats at every try, and without ranges a broken download can't be continued
       // from where it stopped.
       player.content.Fail("/Android/resources/widgets", {.cutAfter = 9, .hasNoRanges = true, .times = kAlways});
     },
     [](Player& player) { player.content.Fail("/Android/resources/widgets", {.times = 0}); }},
    {"no room",
     {"Play"},
     "There isn't enough free space on this device. Make some room and try again.",
     [](Player& player) { player.world->thisDevice.freeSpace = [](const auto&) { return 0; }; },
     [](Player& player) { player.world->thisDevice.freeSpace = Device{}.freeSpace; }},
};

}  // namespace

TEST(FirstStartTest, APlayerGetsInAfterEachObstacle) {
  Player player;
  Global::NetworkManager()->Setting()->RepeatTimeout = 3'000;
  for (const Obstacle& obstacle : obstacles) {
    SCOPED_TRACE(obstacle.name);
    // Begins before the steps are touched, since these lead into the obstacle.
    obstacle.begin(player);
    for (const char* const step : obstacle.steps) ASSERT_TRUE(player.Touches(step)) << step;
    // The message is what tells the obstacles apart, though several share the one about the
    // connection; the trace above names which of them failed.
    ASSERT_TRUE(player.WaitsFor(obstacle.message, 40)) << player.Reads();
    // The cause is removed before OK is touched, so that whatever the touch sets off finds the
    // servers working.
    obstacle.end(player);
    ASSERT_TRUE(player.Touches("OK"));
  }
  // With the last obstacle gone, the same player goes on from where it left him, which shows that
  // none of them has a lasting effect.
  ASSERT_TRUE(player.Touches("Play"));
  ASSERT_TRUE(player.Touches("OK"));
  EXPECT_TRUE(player.WaitsFor("Create"));
}

// The list of characters tells what became of it.
TEST(FirstStartTest, ACreationWithoutAnAnswerIsNoDeadEnd) {
  using GameSlice::GameServer::CreateCharacter;
  using Characters = GameSlice::GameServer::ServerInfo;
  Player player;
  // The return type must be written out, as a lambda that only throws would otherwise return void.
  player.game.On<CreateCharacter>([](const auto&) -> CreateCharacter::Out { throw Rpc::UnknownException("lost"); });
  for (const char* const step : {"Sign in", "OK", "Play", "OK", "Create", "_createButtonUIModule", "OK"}) {
    ASSERT_TRUE(player.Touches(step)) << step;
  }
  ASSERT_TRUE(player.Touches("_createButtonUIModule")) << "it never arrived";
  // From now on the list contains a character, while the creation itself still fails. So the
  // player can get on only by way of the list.
  player.game.On<Characters>([](const auto&) {
    auto hero = std::make_shared<GameSlice::DisplayGameServerInfo>();
    hero->uid = 1;
    hero->m_t_user_state = std::make_shared<Database::game::t_user_state>();
    hero->m_t_character = std::make_shared<Database::game::t_character>();
    // Sets both the id and the level to 1.
    hero->m_t_character->character_id = hero->m_t_character->level = 1;
    auto out = StandInServer::Success<Characters>();
    out.server_info_list.Items().push_back(hero);
    return out;
  });
  ASSERT_TRUE(player.Touches("OK"));
  EXPECT_TRUE(player.WaitsFor("Set sail")) << player.Reads();
}
