/*
 * Plays a raid or a duel with other clients as a chain of coroutines, with a Guest component
 * receiving the room's events. PlayParty turns on auto battle, then StartRaidTogether or
 * StartDuelTogether leads from the first request through the room to the start of the battle.
 * Answers to requests are written into a shared Way, events of the room into the fields of Guest.
 * The coroutines watch both through WaitFor, which throws when its time runs out. While the battle
 * lasts, TellPositions runs beside it and logs where the characters stand.
 */
#include "app/Party.h"

#include "base/Random.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/character/Character.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "engine/Log.h"
#include "engine/SceneObject.h"
#include "engine/Time.h"
#include "multiplayer/NetworkSceneManager.h"
#include "multiplayer/RoomBattles.h"
#include "network/NetworkManager.h"
#include "network/requests/MatchRequests.h"
#include "network/requests/PartyRaidRequests.h"
#include "protocol/Characters.h"
#include "protocol/Matches.h"
#include "protocol/PlayerState.h"
#include "screens/rooms/RoomSessions.h"
#include "tables/MonsterAssaultTable.h"

#include <chrono>
#include <fmt/format.h>

namespace {

using TBL::MonsterAssaultTable::MonsterDen;
using RoomPlayer = std::shared_ptr<GameSlice::DisplayGameTables>;

// Seconds on the clock of Time().sinceStart: two minutes for each single wait, twenty for the
// whole battle.
constexpr double kLongestWait = 120, kLongestBattle = 1200;

// Sits in the room where others see a page.
class Guest final : public Component, public RoomEvents {
 public:
  // Keyed by network_scene_id, the same id that the events for leaving pass on.
  RoomPlayers players;
  RoomMonsters monsters;
  // Zero until the join is complete; the waits for a place in the room test for more than zero.
  std::int64_t room = 0;
  int host = 0;
  bool isLoading = false;

  void OnJoinComplete(std::int64_t room_index, std::int64_t, const RoomMonsters& monsterInfoList,
                      const RoomPlayers& present) override {
    room = room_index;
    monsters = monsterInfoList;
    players = present;
  }
  void OnJoinCompleteForQuickJoin(std::int64_t room_index, std::int64_t owner, const RoomMonsters& none,
                                  const RoomPlayers& present) override {
    // Both ways of joining fill the same fields, so whoever waits needn't know which one was
    // taken.
    OnJoinComplete(room_index, owner, none, present);
  }
  // Assigning by id replaces the entry of a player who is announced twice. A second entry would
  // make the party seem larger than it is.
  void OnJoinCallback(const RoomPlayer& player) override { players.Items()[player->network_scene_id] = player; }
  void OnReadyCallback(std::int64_t player_uid, bool isready) override {
    // The event names the player by uid, which isn't the key of the map, so the entries have to be
    // searched.
    for (const auto& [id, player] : players) {
      if (player->uid == player_uid) player->is_ready = isready;
    }
  }
  void OnChannelLeaveCallback(std::int64_t, std::int64_t, const std::string&, int id) override {
    players.Items().erase(id);
  }
  void OnRoomExitCallback(std::int64_t, std::int64_t, int id) override { players.Items().erase(id); }
  void OnStartLoadingCallback(int hostId, const List<std::shared_ptr<GameSlice::MultiPlayerInfo>>&) override {
    host = hostId;
    isLoading = true;
  }
};

// An answer with an empty address means that no room was found. In a raid this client then creates
// the party itself; in a duel it asks again.
struct Way {  // into a room
  bool isAnswered = false;
  std::int64_t room = 0;
  std::string address;
};

// The condition is tested once more after the wait, so one that comes true just as time runs out
// still counts as met. The text and the function are taken by value and thus live in the coroutine
// for as long as it waits.
Task WaitFor(std::string what, std::function<bool()> condition, double longest = kLongestWait) {
  const double end = Time().sinceStart + longest;
  co_await Until([&] { return condition() || Time().sinceStart > end; });
  if (!condition()) throw std::runtime_error("There is no " + what + ".");
}

Task Answered(std::shared_ptr<Way> way) {
  co_await WaitFor("answer of the game server", [way] { return way->isAnswered; });
  // Also waits until the network manager has finished processing, so that the caller's next
  // request doesn't start in the middle of this one.
  co_await Until([] { return !Global::NetworkManager()->IsNotworkProcessing(); });
}

auto Take(const std::shared_ptr<Way>& way) {
  *way = {};
  // The way is emptied before each request, or the previous answer would satisfy the next wait at
  // once. The callback shares ownership of it, so an answer that comes after the wait was given up
  // still has a place to go. isAnswered takes over isDone: a request reported as not done leaves
  // it false, and Answered then runs out of time.
  return Callback<bool, std::int64_t, const std::string&>(
      Global::NetworkManager(),
      [way](bool isDone, std::int64_t room, const std::string& address) { *way = {isDone, room, address}; });
}

// ---- A raid

Task StartRaidTogether(Ref<Guest> guest, int count) {
  const MonsterDen::Handle den = MonsterDen::Find(1);  // the shortest one
  auto& requests = Requests<PartyRaidRequests>();
  const auto way = std::make_shared<Way>();
  requests.RequestMonsterAssaultDenQuickJoinPart(den->MonsterDenRaid_ID, Take(way), {});
  co_await Answered(way);
  // Must be settled before the next request, because Take empties the way. The role decides the
  // rest: the owner opens the room and starts the game, the others report that they are ready.
  const bool isOwner = way->address.empty();
  if (isOwner) {
    requests.RequestMonsterAssaultDenCreateParty(den->MonsterDenRaid_ID, Take(way), {});
    co_await Answered(way);
  }
  const auto session = Global::NetworkManager()->GetNetworkGameSessionProxy<LowRaidSessionProxy>();
  // The guest has to be connected before joining, since the news of the join reaches it as an
  // event; guest->room would otherwise stay zero.
  session->ConnectActionHandler({guest.Get(), guest.Get()});
  session->JoinRoom(den, way->room, way->address);
  co_await WaitFor("place in the room", [guest] { return guest->room > 0; });
  LogMessage(fmt::format("party: in room {}", guest->room));
  const std::int64_t own = Global::DataManager()->GameDataTable()->uid;
  if (isOwner) {
    session->RequestRoomPublic();
    // The owner sends no Ready for himself, so his own entry counts as ready by its uid. With a
    // count of 4, the game is requested once at least four players are listed and all but the
    // owner have is_ready set.
    const auto isReady = [own](const auto& each) { return each.second->uid == own || each.second->is_ready; };
    co_await WaitFor(
        "party", [=] { return std::ssize(guest->players) >= count && std::ranges::all_of(guest->players, isReady); });
    session->RequestGameStart();
  } else {
    session->Ready(own, true);
  }
  co_await WaitFor("start", [guest] { return guest->isLoading; });
  // Shared with the callback, which may outlive this coroutine if the wait ends in an exception.
  const auto isAllowed = std::make_shared<bool>(false);
  requests.RequestMonsterAssaultDenStartLoding(
      den->MonsterDenRaid_ID,
      {Global::NetworkManager(), [isAllowed](bool isDone, const auto&) { *isAllowed = isDone; }}, {});
  co_await WaitFor("permission to fight", [isAllowed] { return *isAllowed; });
  // Comes after the wait for loading, as the event that sets isLoading also brings the host's id.
  if (!StartRaid(den, guest->room, guest->players, guest->host, guest->monsters))
    throw std::runtime_error("The raid can't begin.");
}

// ---- A duel

Task StartDuelTogether(Ref<Guest> guest) {
  auto& requests = Requests<MatchRequests>();
  const auto way = std::make_shared<Way>();
  const auto take = [way] {
    *way = {};
    // An answer without a table, or without any content, gives room 0 and an empty address, but
    // still counts as answered. The loop below takes that as no opponent yet.
    return MatchRequests::OpponentReceived(Global::NetworkManager(), [way](bool isDone, const auto& found) {
      *way = {isDone, found && found->table ? found->room_index : 0, found && found->table ? found->room_proxy : ""};
    });
  };
  requests.RequestArenaDualMatchGameStartAsync(take(), {});
  co_await Answered(way);
  // Asks again after a pause of a second until an address comes. The time is compared between
  // requests, so the last one may end somewhat after the limit.
  for (const double end = Time().sinceStart + kLongestWait; way->address.empty() && Time().sinceStart < end;) {
    co_await RealSeconds(1);
    requests.RequestArenaDualMatchMatchupdateAsync(take(), {});
    co_await Answered(way);
  }
  if (way->address.empty()) throw std::runtime_error("There is no opponent.");
  const auto session = Global::NetworkManager()->GetNetworkGameSessionProxy<DualMatchCombatProxy>();
  session->ConnectActionHandler({guest.Get(), guest.Get()});
  session->QuickJoin(way->room, way->address);
  // A duel has no owner and no call to Ready: once joined, the client waits for loading. The
  // room's number is required too, because StartDuel is given it.
  co_await WaitFor("start", [guest] { return guest->isLoading && guest->room > 0; });
  if (!StartDuel(guest->room, guest->players, guest->host)) throw std::runtime_error("The duel can't begin.");
}

// ---- The battle

std::string Standing(const NetworkSceneManager& scene, const std::function<std::string(Character&)>& describe) {
  // Players without a character, or whose character has no Battle, are left out. Each entry begins
  // with its own separator, so the result can be appended to another text as it is, and it is
  // empty if there is nobody to describe.
  std::string text;
  for (const auto& [id, player] : scene.AlreadyExistsPlayers()) {
    const Ref<Character> character = scene.CharacterOf(id);
    if (character && character->Battle) text += fmt::format("; {} {}", player->name, describe(*character));
  }
  return text;
}

// All clients of this machine tell it at the same moments.
Task TellPositions() {
  using namespace std::chrono;
  const NetworkSceneManager& scene = *Global::NetworkSceneManager();
  const auto second = [] { return duration_cast<seconds>(system_clock::now().time_since_epoch()).count(); };
  for (auto last = second(); !Global::IsGameOver; co_await NextFrame()) {
    if (std::exchange(last, second()) == last) continue;
    const std::string text = Standing(scene, [](Character& character) {
      const Vector3 at = character.Host()->Position();
      // Gives x and z without the height, such as "1.50 -3.25 own", where "own" marks a character
      // over which this client has authority.
      return fmt::format("{:.2f} {:.2f}{}", at.x, at.z, character.HasAuthority() ? " own" : "");
    });
    if (!text.empty()) LogMessage(fmt::format("party: at {}{}", last, text));
  }
}

}  // namespace

Task PlayParty(PartyToPlay wanted) {
  // RegisterAllTypes can't name Guest, which is local to this code, so it is registered here
  // before Add makes one.
  RegisterComponent<Guest>();
  CurrentIngameSetting().LoadAutoBattleMode();
  CurrentIngameSetting().NetworkAutoBattleMode = true;
  const Ref<Guest> guest = Global::SceneObject()->Add<Guest>();
  if (wanted.isRaid) {
    co_await StartRaidTogether(guest, wanted.players);
  } else {
    co_await StartDuelTogether(guest);
  }
  // IngameManager is tested for null first, as the level may not be there yet.
  co_await WaitFor("battle", [] { return Level::IngameManager() && Level::IngameManager()->IsInBattle(); });
  // Seeded once the battle is on, so that numbers drawn on the way through the rooms don't shift
  // the sequence.
  if (wanted.seed) SharedRandom().Seed(static_cast<std::uint64_t>(*wanted.seed));
  const Task telling = Global::StartCoroutine(TellPositions());
  co_await WaitFor("end of the battle", [] { return Global::IsGameOver; }, kLongestBattle);
  // Indexed by the value of GameResult, so the order must be that of its enumerators: a value of 1
  // is told as "won".
  constexpr const char* results[] = {"lost", "won", "drawn", "left"};
  const std::string standing = Standing(*Global::NetworkSceneManager(), [](Character& character) {
    return character.IsDead() ? "dead" : std::to_string(character.Battle->HealthPoint());
  });
  LogMessage(fmt::format("party: {} after {:.0f} s{}", results[static_cast<int>(CurrentIngameSetting().GameResult)],
                         Level::IngameManager()->BattleElapsedTime, standing));
}
