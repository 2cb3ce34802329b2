#pragma once
#include "core/DataManager.h"
#include "core/Global.h"
#include "engine/Log.h"
#include "network/NetworkManager.h"
#include "protocol/GameServer.h"
#include "protocol/PlayerState.h"

// One row of the requests: what is sent, and what each result leads to. Callbacks in the handlers hold their screens
// weakly. Common parameters are filled in for each try, and the player's state has changed before a handler runs.
template <class Op>
struct Request {
  using Out = typename Op::Out;
  using Handler = std::function<void(const Out&)>;

  typename Op::In in;
  std::map<GameSlice::eErrorCode, Handler> results;
  RequestFailed exception;      // all other results, as far as the engine has no answer of its own
  Handler delivered = nullptr;  // takes over what comes with every result
};

template <class Op>
void Start(NetworkManager& network, Request<Op> row) {
  using Out = typename Op::Out;
  const auto out = std::make_shared<Out>();
  const auto request = std::make_shared<NetworkCommunicator>();
  request->packet = std::string(Op::info.name) + "Async";
  request->exceptionAction = row.exception;
  for (const auto& [code, handler] : row.results) {
    request->conditions[code] = [handler, out] { handler(*out); };
  }
  request->networkAction = [in = row.in, delivered = row.delivered, out](
                               const Rpc::ObjectPrx& session, const std::shared_ptr<NetworkCommunicator>& self) {
    typename Op::In values = in;
    if constexpr (std::derived_from<typename Op::In, GameSlice::GameServer::Session>) {
      const auto& state = *Global::DataManager()->GameDataTable();
      static_cast<GameSlice::GameServer::Session&>(values) = {
          Global::NetworkManager()->Access_token(), state.last_update_increment, state.mail_box_last_update_increment,
          state.etc_last_update_increment, state.uid};
    }
    const auto take = [self, out, delivered](const Out& reply) {
      if (self->isOver) return;
      *out = reply;
      self->Communication_rtn = reply.ret;
      self->Communication_excb = nullptr;
      try {  // a screen that fails to show a change must not undo the answer
        if constexpr (requires { Global::DataManager()->MergeGameDataTable(reply.game_tables); }) {
          Global::DataManager()->MergeGameDataTable(reply.game_tables);
        }
      } catch (const std::exception& error) {
        LogError(fmt::format("{}: a change of the player's state wasn't shown: {}", self->packet, error.what()));
      }
      if (delivered) delivered(reply);
    };
    return Rpc::Call<Op>(session, std::move(values), take,
                         [self](const std::exception_ptr& failure) { self->Communication_excb = failure; });
  };
  network.NetworkCommunication(request);
}
