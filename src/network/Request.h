#pragma once
#include "core/DataManager.h"
#include "core/Global.h"
#include "network/NetworkManager.h"
#include "protocol/GameServer.h"
#include "protocol/PlayerState.h"

// One request to the game server: what is sent, and what each result leads to. Callbacks in the handlers hold their
// screens weakly. Token, counters and the player's uid are filled in for each try, and the player's state has changed
// before a handler runs.
template <class Op>
struct Request {
  using Out = typename Op::Out;
  using Handler = std::function<void(const Out&)>;

  typename Op::In in;
  std::map<GameSlice::eErrorCode, Handler> results = {};
  RequestFailed exception = {};  // all other results that the engine has no answer to; nobody hears without it
  std::function<void(typename Op::In&)> refresh = nullptr;  // reads anew for each try what else the state may change
  Handler delivered = nullptr;                              // takes over what comes with every result
  std::function<void()> forcedAction = nullptr;             // in place of `results`
  bool IsNeedCommunication_rtn = true;                      // without it no result leads to anything
  bool ControlLoadingWidget = true;
  std::string packet = std::string(Op::info.name) + "Async";
};

// Token, counters and uid, as far as an operation has them.
void FillCommonInputs(const Type& type, void* in);
// The result, and the changes of the player's state and guild. A screen that fails to show a change is logged.
void TakeReply(NetworkCommunicator& request, const ::Operation& operation, const void* out);
// Runs `deliver`; a failure is logged, since it must not undo the answer.
void Deliver(const NetworkCommunicator& request, const std::function<void()>& deliver);

template <class Op>
void Start(Request<Op> row) {
  using Out = typename Op::Out;
  const auto out = std::make_shared<Out>();
  typename Op::In in;  // shares no list with the caller, who may go on with it while it is on its way
  CopyValue(Op::info.in.type, &row.in, &in);
  const auto request = std::make_shared<NetworkCommunicator>();
  request->packet = std::move(row.packet);
  request->exceptionAction = std::move(row.exception);
  request->forcedAction = std::move(row.forcedAction);
  request->IsNeedCommunication_rtn = row.IsNeedCommunication_rtn;
  request->ControlLoadingWidget = row.ControlLoadingWidget;
  for (auto& [code, handler] : row.results) {
    request->conditions[code] = [handler = std::move(handler), out] {
      if (handler) handler(*out);
    };
  }
  request->networkAction = [in = std::move(in), refresh = std::move(row.refresh), delivered = std::move(row.delivered),
                            out](const Rpc::ObjectPrx& session, const std::shared_ptr<NetworkCommunicator>& self) {
    typename Op::In values = in;
    FillCommonInputs(Op::info.in.type, &values);
    if (refresh) refresh(values);
    const auto take = [self, out, delivered](const Out& reply) {
      if (self->isOver) return;
      *out = reply;
      TakeReply(*self, Op::info, out.get());
      if (delivered) Deliver(*self, [&] { delivered(*out); });
    };
    return Rpc::Call<Op>(session, std::move(values), take,
                         [self](const std::exception_ptr& failure) { self->Communication_excb = failure; });
  };
  Global::NetworkManager()->NetworkCommunication(request);
}

// The common results: failure and success lead to `received(isDone, out)` or `received(isDone)`. What didn't come is
// empty.
template <class Op, class Received>
std::map<GameSlice::eErrorCode, typename Request<Op>::Handler> CommonResults(Received received) {
  const auto answer = [&received](bool isDone) {
    return [received, isDone](const typename Op::Out& out) {
      if constexpr (std::invocable<const Received&, bool, const typename Op::Out&>) {
        received(isDone, out);
      } else {
        received(isDone);
      }
    };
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
  for (const eErrorCode code : results) request.results[code] = [=](const auto& out) { answer(code, out); };
  Start(std::move(request));
}
