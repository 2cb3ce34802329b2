/*
 * Gives callers a connection to one of several endpoints, reusing a live one where it can. A
 * request first looks among the live connections, then joins a recent attempt that shares an
 * endpoint with it, and else begins its own. An attempt goes through its endpoints, looks up their
 * addresses and starts one connection after another until one is validated; then its own request
 * and those waiting are dealt with. The lists of connections and attempts need no lock, since
 * public calls post their work to the network thread. Shutting down fails the attempts, lets
 * connections close and then ends that thread.
 */
#include "rpc/transport/ConnectionFactory.h"

#include "rpc/encoding/Exceptions.h"
#include "rpc/transport/ConnectionI.h"
#include "rpc/transport/Instrumentation.h"
#include "rpc/transport/Resolver.h"
#include "rpc/transport/TraceUtil.h"

#include <fmt/format.h>
#include <future>

namespace RpcInternal {

using std::chrono::milliseconds;

namespace {

std::exception_ptr Destroyed() { return std::make_exception_ptr(Rpc::CommunicatorDestroyedException()); }

// One connection serves endpoints that only differ in whether requests are compressed.
bool IsShared(Endpoint a, Endpoint b) {
  a.compress = b.compress = false;
  return a == b;
}

bool ShareAny(const std::vector<Endpoint>& some, const std::vector<Endpoint>& others) {
  return std::ranges::find_first_of(some, others, IsShared) != some.end();
}

}  // namespace

// All but the constructor runs on the network thread.
struct ConnectionFactory::State {
  struct Request {
    std::vector<Endpoint> endpoints;
    Answer answer;
    bool isRandom = false;  // the order of a host's addresses
  };
  // Goes through the addresses of the endpoints until one gives a connection. Others who want one of them wait for it.
  struct Attempt {
    explicit Attempt(Request request) : request(std::move(request)) {}

    Request request;
    const std::chrono::steady_clock::time_point began = std::chrono::steady_clock::now();
    // Index of the endpoint to look up next. The one in progress is at nextEndpoint - 1, because
    // LookUp moves on before it asks.
    std::size_t nextEndpoint = 0;
    std::vector<Address> addresses;  // of the last endpoint, the next at the end
    Address proxy;                   // where there is one
    // Number of the current look-up. An answer that carries another number comes too late and is
    // dropped.
    int lookUps = 0;
    std::shared_ptr<ConnectionI> connection;  // the one that is being started
    std::exception_ptr failure;
    std::vector<Request> waiting;
    std::shared_ptr<Rpc::Instrumentation::Observer> observer;  // of the present step; mostly none
  };
  using AttemptPointer = std::shared_ptr<Attempt>;
  static void Begin(Attempt& attempt, std::shared_ptr<Rpc::Instrumentation::Observer> observer) {
    if (observer) observer->attach();
    attempt.observer = std::move(observer);
  }
  using LookUpAnswer = std::function<void(std::vector<Address>, std::exception_ptr)>;

  explicit State(std::shared_ptr<const ConnectionShared> shared) : shared(std::move(shared)) {}

  void Connect(Request request);
  void Continue(AttemptPointer attempt);
  void LookUp(AttemptPointer attempt);
  void LookUpTarget(AttemptPointer attempt, const Endpoint& endpoint, const LookUpAnswer& answer);
  std::shared_ptr<Transport> MakeTransport(const Attempt& attempt, const Endpoint& endpoint,
                                           const Address& address) const;
  void Start(AttemptPointer attempt);
  void Started(AttemptPointer attempt, const std::exception_ptr& failure);
  void Succeed(AttemptPointer attempt);
  void EndOthers(const std::vector<Endpoint>& endpoints);
  void Fail(AttemptPointer attempt);
  void EndStep(Attempt& attempt, const std::exception_ptr& failure) const;
  void Forget(const std::shared_ptr<ConnectionI>& connection);
  void Shutdown(std::function<void()> done);
  void TraceFailure(std::string_view what, const Attempt& attempt) const;
  void Tell(const Request& request, std::shared_ptr<Connection> connection, bool compress,
            const std::exception_ptr& failure) const;

  const std::shared_ptr<const ConnectionShared> shared;
  // Those that were validated and haven't ended: Succeed adds them and Forget removes them.
  std::vector<std::shared_ptr<ConnectionI>> connections;
  // An attempt that is no longer in here is over, and what its connection still reports is
  // ignored.
  std::vector<AttemptPointer> attempts;
  std::function<void()> destroyed;  // set once the end has begun
  std::once_flag ended;
};

void ConnectionFactory::State::Tell(const Request& request, std::shared_ptr<Connection> connection, bool compress,
                                    const std::exception_ptr& failure) const {
  // One who throws doesn't keep the others from hearing.
  shared->network->Run([&] { request.answer(std::move(connection), compress, failure); });
}

void ConnectionFactory::State::EndStep(Attempt& attempt, const std::exception_ptr& failure) const {
  const auto observer = std::exchange(attempt.observer, {});
  if (!observer) return;
  if (failure) observer->failed(TraceUtil::NameOf(failure));
  observer->detach();
}

void ConnectionFactory::State::TraceFailure(std::string_view what, const Attempt& attempt) const {
  if (!shared->Traces(&TraceLevels::retry, 2)) return;
  const bool hasMore = !attempt.addresses.empty() || attempt.nextEndpoint < attempt.request.endpoints.size();
  const std::string_view next = destroyed ? "" : hasMore ? ", trying next endpoint" : " and no more endpoints to try";
  shared->settings.trace("Retry", fmt::format("{}{}\n{}", what, next, TraceUtil::ToText(attempt.failure)));
}

void ConnectionFactory::State::Connect(Request request) {
  if (destroyed) return Tell(request, nullptr, false, Destroyed());
  for (const Endpoint& endpoint : request.endpoints) {
    for (const auto& connection : connections) {
      if (!connection->IsActive() || !IsShared(connection->endpoint(), endpoint)) continue;
      return Tell(request, connection, endpoint.compress, nullptr);
    }
  }
  // One that has been silent for long isn't worth waiting for.
  const auto tooLongAgo = std::chrono::steady_clock::now() - milliseconds(shared->settings.secondAttempt);
  for (const AttemptPointer& attempt : attempts) {
    // With 5000 ms for secondAttempt, an attempt begun 3 seconds ago is joined, while one begun 6
    // seconds ago is left alone and a second one starts beside it.
    if (attempt->began <= tooLongAgo || !ShareAny(attempt->request.endpoints, request.endpoints)) continue;
    attempt->waiting.push_back(std::move(request));
    return;
  }
  attempts.push_back(std::make_shared<Attempt>(std::move(request)));
  Continue(attempts.back());
}

// The loop of an attempt, entered again after each step: first the addresses that are left, then
// the next endpoint, then failure.
void ConnectionFactory::State::Continue(AttemptPointer attempt) {
  if (!attempt->addresses.empty()) return Start(attempt);
  if (attempt->nextEndpoint < attempt->request.endpoints.size()) return LookUp(attempt);
  Fail(attempt);
}

void ConnectionFactory::State::LookUp(AttemptPointer attempt) {
  const Endpoint& endpoint = attempt->request.endpoints[attempt->nextEndpoint++];
  // Nothing can be looked up for an opaque endpoint, so the next one has its turn. If all are
  // opaque, Fail reports a NoEndpointException.
  if (endpoint.IsOpaque()) return Continue(attempt);
  // The first answer counts, and the system may take too long for one.
  const auto answer = [this, weak = std::weak_ptr(attempt), lookUp = ++attempt->lookUps](std::vector<Address> addresses,
                                                                                         std::exception_ptr failure) {
    const AttemptPointer attempt = weak.lock();
    // Whichever comes second, time-out or resolver, finds another number here, as does an answer
    // whose attempt was ended by EndOthers.
    if (!attempt || attempt->lookUps != lookUp || destroyed) return;
    ++attempt->lookUps;
    EndStep(*attempt, failure);
    if (failure) {
      attempt->failure = failure;
      TraceFailure("couldn't resolve endpoint host", *attempt);
    }
    // Reversed, because Start takes from the end: A, B, C is stored as C, B, A and tried as A, B,
    // C. An empty list makes Continue go on to the next endpoint.
    attempt->addresses.assign(addresses.rbegin(), addresses.rend());
    Continue(attempt);
  };
  if (shared->context.observer) Begin(*attempt, shared->context.observer->getEndpointLookupObserver(endpoint));
  // An endpoint with 3000 waits 3 seconds; one with 0 or -1 takes connectTimeout, so that a
  // look-up can't wait for ever.
  const int timeout = endpoint.timeout > 0 ? endpoint.timeout : shared->settings.connectTimeout;
  shared->network->After(milliseconds(timeout),
                         [answer] { answer({}, std::make_exception_ptr(Rpc::ConnectTimeoutException())); });
  LookUpTarget(std::move(attempt), endpoint, answer);
}

// With a proxy there are two look-ups, first of the proxy's own host and then of the target's,
// under the same time-out and with one answer. Datagrams go past the proxy.
void ConnectionFactory::State::LookUpTarget(AttemptPointer attempt, const Endpoint& endpoint,
                                            const LookUpAnswer& answer) {
  const NetworkProxy* const proxy = endpoint.IsDatagram() ? nullptr : shared->settings.proxy.get();
  AddressRules rules = shared->settings.addresses;
  rules.isRandom = attempt->request.isRandom;
  const auto find = [this, host = endpoint.host, port = static_cast<std::uint16_t>(endpoint.port),
                     answer](const AddressRules& rules) { Resolve(shared->network, host, port, rules, answer); };
  if (!proxy) return find(rules);
  rules.mapsIPv4 = false;  // the proxy sees to that
  Resolve(shared->network, proxy->host, proxy->port, rules,
          [=, weak = std::weak_ptr(attempt)](const std::vector<Address>& addresses, const std::exception_ptr& failure) {
            const AttemptPointer attempt = weak.lock();
            if (failure || !attempt) return answer({}, failure);
            attempt->proxy = addresses.front();
            AddressRules ofTarget = rules;
            if (proxy->getProtocolSupport() != AddressRules::Both) ofTarget.support = proxy->getProtocolSupport();
            find(ofTarget);
          });
}

// Builds the layers from the inside out: TCP to the proxy or the target, then the proxy's layer,
// which is given the target's address, then WebSocket on top.
std::shared_ptr<Transport> ConnectionFactory::State::MakeTransport(const Attempt& attempt, const Endpoint& endpoint,
                                                                   const Address& address) const {
  if (endpoint.IsDatagram()) return MakeUdpTransport(*shared, endpoint, address);
  const auto& proxy = shared->settings.proxy;
  auto transport = MakeTcpTransport(*shared, proxy ? attempt.proxy : address, endpoint.sourceAddress);
  if (proxy) transport = MakeProxyTransport(proxy, address, std::move(transport));
  if (endpoint.type == Endpoint::Ws) transport = MakeWebSocketTransport(shared, endpoint, std::move(transport));
  return transport;
}

void ConnectionFactory::State::Start(AttemptPointer attempt) {
  const Endpoint& endpoint = attempt->request.endpoints[attempt->nextEndpoint - 1];
  const Address address = std::move(attempt->addresses.back());
  attempt->addresses.pop_back();
  const auto transport = MakeTransport(*attempt, endpoint, address);
  if (shared->Traces(&TraceLevels::network, 2)) {
    shared->settings.trace("Network", fmt::format("trying to establish {} connection to {}:{}", transport->protocol(),
                                                  address.ip, address.port));
  }
  if (const auto& observers = shared->context.observer) {
    Begin(*attempt,
          observers->getConnectionEstablishmentObserver(endpoint, fmt::format("{}:{}", address.ip, address.port)));
  }
  const auto connection = std::make_shared<ConnectionI>(shared, endpoint, transport);
  attempt->connection = connection;
  // The first callback holds the attempt, which holds the connection. That circle opens when the
  // connection gives the callback up, on being validated or ended. The second one holds the
  // connection weakly, since it stays for as long as the connection lives.
  connection->Start([this, attempt](const std::exception_ptr& failure) { Started(attempt, failure); },
                    [this, weak = std::weak_ptr(connection)] { Forget(weak.lock()); });
}

void ConnectionFactory::State::Started(AttemptPointer attempt, const std::exception_ptr& failure) {
  // Comes before the check below, so that the observer is also released for an attempt that has
  // lost.
  EndStep(*attempt, failure);
  if (std::ranges::find(attempts, attempt) == attempts.end()) return;  // another one was faster
  if (!failure) return Succeed(attempt);
  attempt->connection = nullptr;
  attempt->failure = failure;
  TraceFailure("connection to endpoint failed", *attempt);
  destroyed ? Fail(attempt) : Continue(attempt);
}

void ConnectionFactory::State::Succeed(AttemptPointer attempt) {
  // Out of the list before others are connected, or they would join an attempt that is over.
  std::erase(attempts, attempt);
  const auto connection = attempt->connection;
  // Must be listed before the waiting requests go through Connect, where they find it if it serves
  // one of their endpoints.
  connections.push_back(connection);
  // The flag is taken from the endpoint that answered, since the connection itself is shared
  // regardless of it.
  Tell(attempt->request, connection, attempt->request.endpoints[attempt->nextEndpoint - 1].compress, nullptr);
  for (Request& request : attempt->waiting) Connect(std::move(request));
  EndOthers(attempt->request.endpoints);
}

// Whoever waits for the same server has a connection now.
void ConnectionFactory::State::EndOthers(const std::vector<Endpoint>& endpoints) {
  // Walks a copy, because the loop removes attempts and Connect may add some.
  for (const AttemptPointer& attempt : std::vector(attempts)) {
    if (!ShareAny(attempt->request.endpoints, endpoints)) continue;
    std::erase(attempts, attempt);
    ++attempt->lookUps;
    // Reports to Started, which finds the attempt gone from the list and stops there.
    if (attempt->connection) attempt->connection->End(std::make_exception_ptr(Rpc::ConnectTimeoutException()));
    // Starts over for each request: it gets a live connection or begins a new attempt.
    Connect(std::move(attempt->request));
    for (Request& request : attempt->waiting) Connect(std::move(request));
  }
}

void ConnectionFactory::State::Fail(AttemptPointer attempt) {
  std::erase(attempts, attempt);
  if (!attempt->failure) attempt->failure = std::make_exception_ptr(Rpc::NoEndpointException());
  Tell(attempt->request, nullptr, false, attempt->failure);
  for (Request& request : attempt->waiting) {
    // What failed for one needn't be tried again by the next.
    std::erase_if(request.endpoints, [&](const Endpoint& endpoint) {
      return std::ranges::any_of(attempt->request.endpoints,
                                 [&](const Endpoint& failed) { return IsShared(failed, endpoint); });
    });
    // If A and B have failed, a request for B and C goes on with C alone, and one for B is told
    // the same failure.
    if (request.endpoints.empty()) {
      Tell(request, nullptr, false, attempt->failure);
    } else {
      Connect(std::move(request));
    }
  }
}

void ConnectionFactory::State::Forget(const std::shared_ptr<ConnectionI>& connection) {
  std::erase(connections, connection);
  if (destroyed && connections.empty()) destroyed();
}

void ConnectionFactory::State::Shutdown(std::function<void()> done) {
  constexpr milliseconds kPatience(500);
  // Set first: from here on Connect refuses requests, and a failing attempt doesn't go on to its
  // next address.
  destroyed = std::move(done);
  for (const AttemptPointer& attempt : std::vector(attempts)) {
    attempt->failure = Destroyed();
    // Ending a connection that is being started leads through Started to Fail; without one, Fail
    // is called directly.
    attempt->connection ? attempt->connection->End(Destroyed()) : Fail(attempt);
  }
  if (connections.empty()) return destroyed();
  // A copy, since a connection may end at once and is then removed from the list.
  for (const auto& connection : std::vector(connections)) connection->Leave(Destroyed());
  shared->network->After(kPatience, [this] {
    for (const auto& connection : std::vector(connections)) connection->End(Destroyed());
  });
}

ConnectionFactory::ConnectionFactory(StreamContext& context, TransportSettings settings) {
  // Made before the settings are moved from, as it needs their warning handler.
  const auto network = std::make_shared<NetworkThread>(settings.warning);
  state_ = std::make_unique<State>(std::make_shared<ConnectionShared>(context, std::move(settings), network));
}

ConnectionFactory::~ConnectionFactory() { destroy(); }

void ConnectionFactory::Connect(std::vector<Endpoint> endpoints, Answer answer, bool isRandom) {
  // The lambda copies the answer, which is still needed if the post is refused; then it runs on
  // the caller's thread. The bare pointer to the state holds, since the destructor ends the thread
  // before the state goes.
  const bool isPosted =
      Post([state = state_.get(), endpoints, answer, isRandom] { state->Connect({endpoints, answer, isRandom}); });
  if (!isPosted) answer(nullptr, false, Destroyed());
}

bool ConnectionFactory::Post(std::function<void()> action) { return state_->shared->network->Post(std::move(action)); }

const std::shared_ptr<const ConnectionShared>& ConnectionFactory::Shared() const { return state_->shared; }

void ConnectionFactory::updateObservers() {
  Post([state = state_.get()] {
    for (const auto& connection : state->connections) connection->updateObserver();
    if (const auto& observers = state->shared->context.observer) {
      state->shared->network->UpdateObserver(*observers);
    }
  });
}

bool ConnectionFactory::IsOwnThread() const { return state_->shared->network->IsOwnThread(); }

std::function<void()> ConnectionFactory::After(milliseconds delay, std::function<void()> action) {
  return state_->shared->network->After(delay, std::move(action));
}

// Blocks until the shutdown has come to its end on the network thread, hence a call on that thread
// would wait for itself. A second caller waits in call_once until the first is through.
void ConnectionFactory::destroy() {
  std::call_once(state_->ended, [this] {
    std::promise<void> done;
    Post([&] { state_->Shutdown([&] { done.set_value(); }); });
    done.get_future().wait();
    state_->shared->network->End();
  });
}

}  // namespace RpcInternal
