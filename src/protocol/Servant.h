#pragma once
#include "protocol/Operation.h"
#include "rpc/encoding/Values.h"

#include <functional>
#include <memory>

namespace RpcInternal {
class Connection;
}

// What a server calls back over the connection that the game has opened to it. No other connection reaches it.
//
//   servant_ = std::make_unique<Servant>(connection, identity, GameCallback::P::info.interfaceId);
//   servant_->On<GameCallback::OnReady>([this](const auto& in) { ... in.ready ... });
//   Rpc::Call<GameChannelRoom::RegistNotify>(room, {identity}, ...);
//
// All handlers run on the game thread, in the order in which the server spoke, results of calls included. None runs
// after the servant's end, which any of them may bring about. What they throw is reported by the bridge.
class Servant {
 public:
  // Takes the place of whoever served the connection before.
  Servant(const std::shared_ptr<RpcInternal::Connection>& connection, Rpc::Identity identity,
          std::string_view interfaceId);
  Servant(const Servant&) = delete;

  // A push without a handler has no effect. Those that lack an instance are refused: a handler can rely on all of its
  // parameters, and on all elements of lists among them.
  template <class Push, class Handler>
  void On(Handler handler) {
    On(Push::info,
       [handler = std::move(handler)](const void* in) { handler(*static_cast<const typename Push::In*>(in)); });
  }
  void On(const ::Operation& push, std::function<void(const void* in)> handler);

  void OnHeartbeat(std::function<void()> handler);
  void OnClosed(std::function<void()> handler);  // the connection, whoever has closed it; also before this call

 private:
  struct Handlers;
  const std::shared_ptr<Handlers> handlers_;
};
