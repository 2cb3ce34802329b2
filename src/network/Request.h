#pragma once
#include "core/DataManager.h"
#include "core/Global.h"
#include "network/NetworkManager.h"
#include "protocol/GameServer.h"
#include "protocol/PlayerState.h"

// One request to the game server: what is sent, and what each result leads to. Callbacks in the handlers hold their
// screens weakly. Token, counters and the player's uid are filled in for each try, and the player's state has changed
// before a handler runs.
using AnyHandler = std::function<void(const void* out)>;
using Results = std::map<GameSlice::eErrorCode, AnyHandler>;

// A handler of the results of type Out.
template <class Out, class Function>
AnyHandler Taking(Function function) {
  return [function = std::move(function)](const void* out) { function(*static_cast<const Out*>(out)); };
}

template <class Op>
struct Request {
  using Out = typename Op::Out;
  using Handler = std::function<void(const Out&)>;

  typename Op::In in;
  Results results = {};
  RequestFailed exception = {};  // all other results that the engine has no answer to; nobody hears without it
  std::function<void(typename Op::In&)> refresh = nullptr;  // reads anew for each try what else the state may change
  Handler delivered = nullptr;                              // takes over what comes with every result
  std::function<void()> forcedAction = nullptr;             // in place of `results`
  bool IsNeedCommunication_rtn = true;                      // without it no result leads to anything
  bool ControlLoadingWidget = true;
  std::string packet = std::string(Op::info.name) + "Async";
};

// Token, counters and uid, as far as an operation has them. Throws where it needs a player's state and there is none
// any more: nothing is sent then, and the request ends in its exception.
void FillCommonInputs(const Type& type, void* in);
// The result, and the changes of the player's state and guild. A screen that fails to show a change is logged.
void TakeReply(NetworkCommunicator& request, const ::Operation& operation, const void* out);
// Runs `deliver`; a failure is logged, since it must not undo the answer.
void Deliver(const NetworkCommunicator& request, const std::function<void()>& deliver);

// The same for whatever operation: its values go by their description.
struct AnyRequest {
  const ::Operation* operation;
  const void* in;
  Results results;
  RequestFailed exception;
  std::function<void(void* in)> refresh;
  AnyHandler delivered;
  std::function<void()> forcedAction;
  bool IsNeedCommunication_rtn;
  bool ControlLoadingWidget;
  std::string packet;
};
void Start(AnyRequest request);
// Changes nothing; its answer brings what the player's state has missed.
std::shared_ptr<NetworkCommunicator> MakeRequestForNews();

template <class Op>
void Start(Request<Op> row) {
  AnyRequest request{&Op::info,
                     &row.in,
                     std::move(row.results),
                     std::move(row.exception),
                     {},
                     {},
                     std::move(row.forcedAction),
                     row.IsNeedCommunication_rtn,
                     row.ControlLoadingWidget,
                     std::move(row.packet)};
  if (row.refresh) {
    request.refresh = [refresh = std::move(row.refresh)](void* in) { refresh(*static_cast<typename Op::In*>(in)); };
  }
  if (row.delivered) request.delivered = Taking<typename Op::Out>(std::move(row.delivered));
  Start(std::move(request));
}

// The common results: failure and success lead to `received(isDone, out)` or `received(isDone)`. What didn't come is
// empty.
template <class Op, class Received>
Results CommonResults(Received received) {
  const auto answer = [&received](bool isDone) {
    return Taking<typename Op::Out>([received, isDone](const typename Op::Out& out) {
      if constexpr (std::invocable<const Received&, bool, const typename Op::Out&>) {
        received(isDone, out);
      } else {
        received(isDone);
      }
    });
  };
  using GameSlice::eErrorCode;
  return {{eErrorCode::FAILURE, answer(false)}, {eErrorCode::SUCCESS, answer(true)}};
}

// The common request: all other results lead to `exception`.
template <class Op, class Received>
void Ask(typename Op::In in, Received received, RequestFailed exception,
         typename Request<Op>::Handler delivered = nullptr) {
  Start(Request<Op>{.in = std::move(in),
                    .results = CommonResults<Op>(std::move(received)),
                    .exception = std::move(exception),
                    .delivered = std::move(delivered)});
}

// The device's clock and frame rate, as battles tell them.
std::shared_ptr<GameSlice::AccelerateCheckInfo> TimingSample();

// For what the game server has no operation for, or what lacks a value to send: ends in `exception`.
void AskNothing(std::string packet, RequestFailed exception);

// Tells the answer FAILURE, SUCCESS and the other results given; all else leads to `exception`.
template <class Op>
void AskForCode(typename Op::In in, std::vector<GameSlice::eErrorCode> results,
                std::function<void(GameSlice::eErrorCode, const typename Op::Out&)> answer, RequestFailed exception) {
  using GameSlice::eErrorCode;
  Request<Op> request{.in = std::move(in), .exception = std::move(exception)};
  results.insert(results.end(), {eErrorCode::FAILURE, eErrorCode::SUCCESS});
  for (const eErrorCode code : results)
    request.results[code] = Taking<typename Op::Out>([=](const auto& out) { answer(code, out); });
  Start(std::move(request));
}
