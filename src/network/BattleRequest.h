#pragma once
#include "network/Request.h"
#include "network/requests/SingleGameRequests.h"
#include "protocol/Battles.h"

// What the requests of all battle modes share.

// As `Ask`, for what begins a battle: with success its monsters get their AI before `received` hears.
template <class Op, class Received>
void AskForBattle(typename Op::In in, Received received, RequestFailed exception) {
  auto results = CommonResults<Op>(std::move(received));
  auto& success = results[GameSlice::eErrorCode::SUCCESS];
  success = Taking<typename Op::Out>([begin = std::move(success)](const typename Op::Out& out) {
    Requests<SingleGameRequests>().ReplaceMonsterAi(out.out_waveMonsterAi.get());
    begin(&out);
  });
  Start(Request<Op>{.in = std::move(in), .results = std::move(results), .exception = std::move(exception)});
}

// For callers that want to hear the code too.
inline auto WithCode(Callback<GameSlice::eErrorCode, bool> received) {
  return [received = std::move(received)](bool isDone) {
    received(isDone ? GameSlice::eErrorCode::SUCCESS : GameSlice::eErrorCode::FAILURE, isDone);
  };
}

// The id of the game that a record of the player's state has open, or empty.
template <class Record>
std::string GameOf(std::shared_ptr<Record> Database::game::GameTables::* record) {
  const auto& state = Global::DataManager()->GameDataTable();
  return state && (*state).*record ? ((*state).*record)->game_aoid : "";
}

// The same, but throws where there is none, which ends a request.
template <class Record>
std::string OpenGame(std::shared_ptr<Record> Database::game::GameTables::* record) {
  std::string game = GameOf(record);
  if (game.empty()) throw std::runtime_error("The player has no such game open.");
  return game;
}

// For what hears of a battle's start: where only the answer was lost, the battle is open and paid for, and lacks
// nothing but the AI of its monsters.
template <class Record, class Received>
auto OrOpened(std::shared_ptr<Record> Database::game::GameTables::* record, int waveGroup, Received received,
              RequestFailed exception) {
  return [=, before = GameOf(record)](bool isDone) {
    const std::string game = GameOf(record);
    const bool isOpen = Global::NetworkManager()->IsAnswerLost() && !game.empty() && game != before;
    if (isDone || !isOpen || waveGroup == 0) return received(isDone);
    auto& battles = Requests<SingleGameRequests>();
    battles.ClearMonsterAi();
    battles.RequestMonsterAiAsync(waveGroup, {Global::SceneObject(), received}, exception);
  };
}
