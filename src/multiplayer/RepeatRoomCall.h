#pragma once
#include "core/Global.h"
#include "engine/Time.h"
#include "network/NetworkManager.h"
#include "protocol/ResultCodes.h"
#include "rpc/bridge/Call.h"

// Why a room couldn't do what the player wanted, in words for him.
struct RoomRefusal : std::runtime_error {
  explicit RoomRefusal(GameSlice::eErrorCode code);
  GameSlice::eErrorCode code;
};
std::string TextForPlayer(const std::exception_ptr& failure);

// What follows an answer other than success. A call that nobody has answered in time is made again at once, always.
struct RoomCallRule {
  bool isAskedAgain = true;       // after a refusal; else that is the answer
  double pause = 1;               // seconds before that
  bool outlivesFailures = false;  // a failed call too is made again, unless the room is gone
  bool tellsRefusal = false;      // when time is over: the last one, in place of a mere failure
};

bool IsRoomGone(const std::exception_ptr& failure);

template <class Op>
Task RepeatInto(std::shared_ptr<typename Op::Out> place, typename Op::In in, RoomCallRule rule) {
  using enum GameSlice::eErrorCode;
  const double end = Time().sinceStart + Global::NetworkManager()->Setting()->RepeatTimeout / 1000.0;
  GameSlice::eErrorCode last = FAILURE;
  while (Time().sinceStart < end) {
    const auto& session = Global::NetworkManager()->NetworkGameSessionProxy();
    const Rpc::ObjectPrx room = session ? session->GameChannelRoomPrx() : Rpc::ObjectPrx();
    if (!room) {
      co_await NextFrame();
      continue;
    }
    const auto answer = std::make_shared<typename Op::Out>();
    const auto failure = std::make_shared<std::exception_ptr>();
    co_await Rpc::Call<Op>(
        room, in, [answer](const auto& out) { *answer = out; },
        [failure](const std::exception_ptr& error) { *failure = error; });
    if (*failure) {
      if (NameOf(*failure) == "InvocationTimeoutException") continue;
      if (!rule.outlivesFailures || IsRoomGone(*failure)) std::rethrow_exception(*failure);
    } else if (answer->ret == SUCCESS || !rule.isAskedAgain) {
      *place = *answer;
      co_return;
    } else {
      last = answer->ret;
      // No room of this battle is left for the player.
      if (last == NO_ENTER_GAME_ROOM) throw RoomRefusal(last);
    }
    co_await RealSeconds(rule.pause);
  }
  throw RoomRefusal(rule.tellsRefusal ? last : FAILURE);
}

// Calls the battle's room until it agrees, as long as requests are tried again; also the time without a connection
// counts. Throws where it doesn't.
//
//   const auto out = co_await RepeatRoomCall<GameChannelRoom::RequestChannelJoinCompleted>({});
template <class Op>
Engine::Wanted<typename Op::Out> RepeatRoomCall(typename Op::In in, RoomCallRule rule = {}) {
  const auto place = std::make_shared<typename Op::Out>();
  return {RepeatInto<Op>(place, std::move(in), rule), place};
}
