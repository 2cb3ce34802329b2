#include "rpc/transport/IncomingConnectionFactory.h"

#include "rpc/encoding/Exceptions.h"
#include "rpc/transport/ConnectionI.h"
#include "rpc/transport/TraceUtil.h"

#include <fmt/format.h>

namespace RpcInternal {

// All of it runs on the network thread, which may outlive the factory.
struct IncomingConnectionFactory::State : std::enable_shared_from_this<State> {
  State(std::shared_ptr<const ConnectionShared> shared, std::string adapterName, const ACM& acm, Dispatcher dispatcher,
        std::shared_ptr<Acceptor> acceptor)
      : shared(std::move(shared)),
        adapterName(std::move(adapterName)),
        acm(acm),
        dispatcher(std::move(dispatcher)),
        acceptor(std::move(acceptor)) {}

  void Trace(int level, std::string_view what) const;
  void Activate();
  void Accepted(std::shared_ptr<Transport> client, const std::exception_ptr& failure);
  void Serve(std::shared_ptr<Transport> transport);
  void Destroy();

  const std::shared_ptr<const ConnectionShared> shared;
  const std::string adapterName;
  const ACM acm;
  Dispatcher dispatcher;
  std::shared_ptr<Acceptor> acceptor;    // of connections
  std::shared_ptr<Transport> datagrams;  // or what receives without one
  Endpoint endpoint;
  bool isActive = false, isClosed = false;
  std::vector<std::shared_ptr<ConnectionI>> connections;
};

void IncomingConnectionFactory::State::Trace(int level, std::string_view what) const {
  if (!shared->Traces(&TraceLevels::network, level)) return;
  shared->settings.trace("Network", fmt::format(fmt::runtime(what), endpoint.protocol()) + acceptor->ToString());
}

void IncomingConnectionFactory::State::Activate() {
  if (isClosed || std::exchange(isActive, true)) return;
  if (datagrams) return Serve(datagrams);
  Trace(1, "accepting {} connections at ");
  acceptor->listen([weak = weak_from_this()](std::shared_ptr<Transport> client, const std::exception_ptr& failure) {
    if (const auto self = weak.lock()) self->Accepted(std::move(client), failure);
  });
}

// An acceptor that fails takes nobody else with it.
void IncomingConnectionFactory::State::Accepted(std::shared_ptr<Transport> client, const std::exception_ptr& failure) {
  if (isClosed) return;
  if (!failure) return Serve(std::move(client));
  shared->Warn(fmt::format("can't accept more connections:\n{}\n{}", TraceUtil::ToText(failure), acceptor->ToString()));
  acceptor->close();
}

void IncomingConnectionFactory::State::Serve(std::shared_ptr<Transport> transport) {
  const auto connection = std::make_shared<ConnectionI>(shared, endpoint, std::move(transport), adapterName);
  connections.push_back(connection);
  connection->setACM(acm);
  connection->SetDispatcher(dispatcher);
  const auto forget = [weak = weak_from_this(), ended = std::weak_ptr(connection)] {
    if (const auto self = weak.lock()) std::erase(self->connections, ended.lock());
  };
  connection->Start(
      [forget](const std::exception_ptr& failure) {
        if (failure) forget();
      },
      forget);
}

void IncomingConnectionFactory::State::Destroy() {
  if (std::exchange(isClosed, true)) return;
  if (acceptor) {
    Trace(1, "stopping to accept {} connections at ");
    acceptor->close();
  }
  if (datagrams && !isActive) datagrams->Close();
  const auto reason = std::make_exception_ptr(Rpc::ObjectAdapterDeactivatedException(adapterName));
  for (const auto& connection : std::vector(connections)) connection->Leave(reason);
  dispatcher = {};
}

IncomingConnectionFactory::IncomingConnectionFactory(std::shared_ptr<const ConnectionShared> shared, Endpoint endpoint,
                                                     std::string adapterName, const ACM& acm, Dispatcher dispatcher,
                                                     std::shared_ptr<Acceptor> acceptor)
    : endpoint_(std::move(endpoint)),
      state_(std::make_shared<State>(std::move(shared), std::move(adapterName), acm, std::move(dispatcher),
                                     std::move(acceptor))) {
  if (endpoint_.IsDatagram()) {
    state_->datagrams = BindUdpTransport(*state_->shared, endpoint_);
  } else if (!state_->acceptor) {
    throw Rpc::FeatureNotSupportedException(
        fmt::format("server endpoint not supported for `{}'", endpoint_.ToString()));
  }
  state_->endpoint = endpoint_;
}

void IncomingConnectionFactory::activate() {
  state_->shared->network->Post([state = state_] { state->Activate(); });
}

void IncomingConnectionFactory::updateConnectionObservers() {
  state_->shared->network->Post([state = state_] {
    for (const auto& connection : state->connections) connection->updateObserver();
  });
}

void IncomingConnectionFactory::destroy() {
  state_->shared->network->Post([state = state_] { state->Destroy(); });
}

}  // namespace RpcInternal
