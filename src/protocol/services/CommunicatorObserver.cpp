/*
 * Counts connections, dispatches, invocations, threads and the like in metrics records, and passes
 * the same events on to an observer of the program if there is one. `Observe` gathers the matching
 * entry of each view's map and wraps them, with the program's observer, in a `Counting` object
 * that the runtime then reports to. When the views change, `Update` replaces the maps and has the
 * updater ask again for the observers of connections and threads. These bring their predecessor
 * along, so counting goes on without a break. The maps and the updater are shared between threads
 * under `mutex_`.
 */
#include "protocol/services/CommunicatorObserver.h"

#include "protocol/services/MetricsHelpers.h"
#include "rpc/invocation/Instance.h"
#include "rpc/invocation/Logger.h"
#include "rpc/invocation/Retry.h"

#include <chrono>

namespace RpcInternal {

using namespace Rpc::Instrumentation;
using RpcMX::MetricsMap;

namespace {

// Maps within each invocation record; the last value names the field that holds the children.
// `InvocationObserverI` looks them up by these names, so the texts must agree.
constexpr RpcMX::MetricsKind requestKinds[] = {
    {"Remote", Rpc::MakeObject<RpcMX::RemoteMetrics>, &RpcMX::InvocationMetrics::remotes},
    {"Collocated", Rpc::MakeObject<RpcMX::CollocatedMetrics>, &RpcMX::InvocationMetrics::collocated}};
// As the observer numbers them.
constexpr RpcMX::MetricsKind metricsKinds[] = {
    {"Connection", Rpc::MakeObject<RpcMX::ConnectionMetrics>},
    {"Dispatch", Rpc::MakeObject<RpcMX::DispatchMetrics>},
    {"Invocation", Rpc::MakeObject<RpcMX::InvocationMetrics>, nullptr, requestKinds},
    {"Thread", Rpc::MakeObject<RpcMX::ThreadMetrics>},
    {"ConnectionEstablishment", Rpc::MakeObject<RpcMX::Metrics>},
    {"EndpointLookup", Rpc::MakeObject<RpcMX::Metrics>}};

using Entries = std::vector<std::shared_ptr<MetricsMap::Entry>>;

// Keeps the records of one thing that goes on, in all views, and tells the program's own observer too.
template <class Record, class Of>
class Counting : public Of {
 public:
  using Interface = Of;

  // One that takes the place of another for the same thing goes on from there.
  void init(Entries entries, std::shared_ptr<Of> delegate, Counting* previous) {
    // Call it before `attach`. Afterwards `previous` must not be detached any more, as the entries
    // that both share go on under this observer.
    entries_ = std::move(entries);
    delegate_ = std::move(delegate);
    if (!previous) return;
    // The time so far is carried over: a predecessor that brought 2 s along and has run for 3 s
    // leaves 5,000,000 microseconds here.
    previousDelay_ = previous->Lifetime();
    for (const auto& entry : previous->entries_) {
      // Ends only what the new observer doesn't continue. With {a, b} before and {b, c} now, a is
      // detached, b goes on and c is new. Entries are compared by pointer, so continuing means
      // having the same object.
      if (std::ranges::find(entries_, entry) == entries_.end()) entry->detach(previousDelay_);
    }
  }

  void attach() override {
    // A repeated call keeps the first start, so the lifetime isn't cut short.
    if (!start_) start_ = Clock::now();
    if (delegate_) delegate_->attach();
  }
  void detach() override {
    // Taken once, so that all views record the same duration. The entries stay in the list, so an
    // observer is to be detached only once.
    const std::int64_t lifetime = Lifetime();
    for (const auto& entry : entries_) entry->detach(lifetime);
    if (delegate_) delegate_->detach();
  }
  void failed(std::string_view exceptionName) override {
    for (const auto& entry : entries_) entry->failed(exceptionName);
    if (delegate_) delegate_->failed(exceptionName);
  }

  const std::shared_ptr<Of>& getDelegate() const { return delegate_; }
  // Finds the entry that belongs to a view's map, so that a successor can continue it. Null for a
  // map that this observer doesn't count in, such as that of a new view.
  std::shared_ptr<MetricsMap::Entry> getEntry(const std::shared_ptr<MetricsMap>& map) const {
    const auto found = std::ranges::find(entries_, map, &MetricsMap::Entry::getMap);
    return found == entries_.end() ? nullptr : *found;
  }

 protected:
  // The cast is unchecked: `Record` must be the class, or a base of it, that the factory in
  // `metricsKinds` or `requestKinds` makes for this kind. Whoever changes one has to change the
  // other.
  template <class Update>
  void ForEach(Update update) {
    for (const auto& entry : entries_) {
      entry->execute([&](RpcMX::Metrics& metrics) { update(static_cast<Record&>(metrics)); });
    }
  }

  Entries entries_;
  std::shared_ptr<Of> delegate_;  // mostly none

 private:
  using Clock = std::chrono::steady_clock;
  std::int64_t Lifetime() const {
    // Before `attach` no time is running, and only what was carried over counts. The steady clock
    // keeps changes of the system time out of the result.
    const auto running = start_ ? Clock::now() - *start_ : Clock::duration(0);
    return previousDelay_ + std::chrono::duration_cast<std::chrono::microseconds>(running).count();
  }

  std::optional<Clock::time_point> start_;
  std::int64_t previousDelay_ = 0;  // microseconds
};

using ObserverI = Counting<RpcMX::Metrics, Observer>;

class ConnectionObserverI : public Counting<RpcMX::ConnectionMetrics, ConnectionObserver> {
 public:
  void sentBytes(std::int64_t count) override {
    ForEach([&](auto& metrics) { metrics.sentBytes += count; });
    if (delegate_) delegate_->sentBytes(count);
  }
  void receivedBytes(std::int64_t count) override {
    ForEach([&](auto& metrics) { metrics.receivedBytes += count; });
    if (delegate_) delegate_->receivedBytes(count);
  }
};

class ThreadObserverI : public Counting<RpcMX::ThreadMetrics, ThreadObserver> {
 public:
  void stateChanged(ThreadState oldState, ThreadState newState) override {
    // Both counts move within one update of the record, so the thread isn't seen as counted in
    // both states or in neither.
    ForEach([&](auto& metrics) {
      ThreadHelper::Count(metrics, oldState, -1);
      ThreadHelper::Count(metrics, newState, 1);
    });
    if (delegate_) delegate_->stateChanged(oldState, newState);
  }
};

class DispatchObserverI : public Counting<RpcMX::DispatchMetrics, DispatchObserver> {
 public:
  void userException() override {
    ForEach([](auto& metrics) { ++metrics.userException; });
    if (delegate_) delegate_->userException();
  }
  void reply(std::int32_t size) override {
    ForEach([&](auto& metrics) { metrics.replySize += size; });
    if (delegate_) delegate_->reply(size);
  }
};

class ChildObserverI : public Counting<RpcMX::ChildInvocationMetrics, ChildInvocationObserver> {
 public:
  void reply(std::int32_t size) override {
    ForEach([&](auto& metrics) { metrics.replySize += size; });
    if (delegate_) delegate_->reply(size);
  }
};

class InvocationObserverI : public Counting<RpcMX::InvocationMetrics, InvocationObserver> {
 public:
  void retried() override {
    ForEach([](auto& metrics) { ++metrics.retry; });
    if (delegate_) delegate_->retried();
  }
  void userException() override {
    ForEach([](auto& metrics) { ++metrics.userException; });
    if (delegate_) delegate_->userException();
  }
  std::shared_ptr<ChildInvocationObserver> getRemoteObserver(std::shared_ptr<const Rpc::ConnectionInfo> connection,
                                                             const Endpoint& endpoint, std::int32_t requestId,
                                                             std::int32_t size) override {
    // Must come before the next line, which moves `connection` away; the program's observer would
    // otherwise get an empty pointer.
    auto delegate = delegate_ ? delegate_->getRemoteObserver(connection, endpoint, requestId, size) : nullptr;
    // The helper only points to the endpoint, which is enough because it is used up before this
    // call returns.
    return Child("Remote", {std::move(connection), &endpoint, "", requestId, size}, std::move(delegate));
  }
  std::shared_ptr<ChildInvocationObserver> getCollocatedObserver(const std::string& adapterName, std::int32_t requestId,
                                                                 std::int32_t size) override {
    auto delegate = delegate_ ? delegate_->getCollocatedObserver(adapterName, requestId, size) : nullptr;
    // A call within the process has no connection and no endpoint, so only the adapter's name
    // describes the other side.
    return Child("Collocated", {nullptr, nullptr, adapterName, requestId, size}, std::move(delegate));
  }

 private:
  std::shared_ptr<ChildInvocationObserver> Child(std::string_view subMap, const ChildInvocationHelper& helper,
                                                 std::shared_ptr<ChildInvocationObserver> delegate) const {
    Entries entries;
    // Each view that counts the invocation is asked for a child record below its own entry. Views
    // that don't want this request give none and are left out.
    for (const auto& entry : entries_) {
      if (auto matching = entry->getMatching(subMap, helper)) entries.push_back(std::move(matching));
    }
    // Nothing to count, so the program's observer is returned unwrapped, or null if there is none.
    if (entries.empty()) return delegate;
    const auto child = std::make_shared<ChildObserverI>();
    child->init(std::move(entries), std::move(delegate), nullptr);
    return child;
  }
};

}  // namespace

CommunicatorObserverI::CommunicatorObserverI(Instance& instance, std::shared_ptr<CommunicatorObserver> delegate)
    : instance_(instance),
      delegate_(std::move(delegate)),
      metrics_(std::make_shared<RpcMX::MetricsAdminI>(instance, metricsKinds, [this] { Update(); })) {
  // Done in the body because `Update`, which the views call back, uses `metrics_`, and that isn't
  // set while its own initializer runs.
  metrics_->updateViews();
}

// The views have changed: connections and threads, which last, are to be counted anew.
void CommunicatorObserverI::Update() {
  std::array<Maps, kinds> maps;
  unsigned enabled = 0;
  // The index is both the place in `metricsKinds` and the bit: views for Connection (0) and Thread
  // (3) alone give 1 | 8 = 9.
  for (std::size_t i = 0; i < maps.size(); ++i) {
    maps[i] = metrics_->getMaps(metricsKinds[i].name);
    if (!maps[i].empty()) enabled |= 1u << i;
  }
  std::shared_ptr<ObserverUpdater> updater;
  {
    // The lock covers only the exchange. The updater is called after it is released, since the
    // observers it requests go through `MapsOf`, which takes the same mutex.
    const std::lock_guard lock(mutex_);
    maps_ = std::move(maps);
    updater = updater_;
  }
  // Set once the new maps are in place and before the updater runs, because `Observe` looks at
  // these bits first.
  enabled_ = enabled;
  if (!updater) return;
  updater->updateConnectionObservers();
  updater->updateThreadObservers();
}

CommunicatorObserverI::Maps CommunicatorObserverI::MapsOf(Kind kind) const {
  // Gives a copy, so the caller can go through the maps without the lock while `Update` replaces
  // them.
  const std::lock_guard lock(mutex_);
  return maps_[kind];
}

// `getDelegate` asks the program's observer, with the one that it gave before.
template <class Kept, class Get>
auto CommunicatorObserverI::Observe(Kind kind, const RpcMX::MetricsHelper& helper,
                                    const std::shared_ptr<typename Kept::Interface>& previous, Get getDelegate)
    -> std::shared_ptr<typename Kept::Interface> {
  // Null without a predecessor, but also when the predecessor is the program's observer itself,
  // which is handed out unwrapped when no view matched.
  const auto own = std::dynamic_pointer_cast<Kept>(previous);
  // A cheap way out without the lock for kinds that no view counts. The program's observer isn't
  // asked either in that case.
  if (!(enabled_ & 1u << kind)) {
    if (previous) previous->detach();  // no view counts it any more
    return {};
  }
  try {
    // The program's observer is given its own predecessor and never our wrapper. `getDelegate`
    // runs only if `delegate_` is set, so the functions passed in may use it unchecked.
    auto delegate = delegate_ ? getDelegate(own ? own->getDelegate() : previous) : nullptr;
    Entries entries;
    for (const auto& map : MapsOf(kind)) {
      // The former entry for the same map goes along, so that the map can return it again and its
      // record continues. A null result means that this view doesn't count the thing.
      if (auto entry = map->getMatching(helper, own ? own->getEntry(map) : nullptr))
        entries.push_back(std::move(entry));
    }
    if (entries.empty()) {
      if (own) own->detach();
      return delegate;
    }
    const auto observer = std::make_shared<Kept>();
    // The predecessor's remaining entries are ended in here, so it needs no `detach` of its own on
    // this path.
    observer->init(std::move(entries), std::move(delegate), own.get());
    return observer;
  } catch (...) {
    // A failure while counting is logged and goes no further; what was to be observed carries on
    // without an observer.
    instance_.logger->error("unexpected exception trying to obtain observer:\n" + TextOf(std::current_exception()));
    return {};
  }
}

std::shared_ptr<Observer> CommunicatorObserverI::getConnectionEstablishmentObserver(const Endpoint& endpoint,
                                                                                    const std::string& connector) {
  // Passes no predecessor: an attempt to connect is observed once from start to end and isn't
  // renewed when views change.
  return Observe<ObserverI>(ConnectionEstablishment, EndpointHelper(endpoint, connector), {}, [&](const auto&) {
    return delegate_->getConnectionEstablishmentObserver(endpoint, connector);
  });
}

std::shared_ptr<Observer> CommunicatorObserverI::getEndpointLookupObserver(const Endpoint& endpoint) {
  return Observe<ObserverI>(EndpointLookup, EndpointHelper(endpoint, ""), {},
                            [&](const auto&) { return delegate_->getEndpointLookupObserver(endpoint); });
}

std::shared_ptr<ConnectionObserver> CommunicatorObserverI::getConnectionObserver(
    std::shared_ptr<const Rpc::ConnectionInfo> connection, const Endpoint& endpoint, ConnectionState state,
    const std::shared_ptr<ConnectionObserver>& previous) {
  // `known` is the predecessor as the program's observer made it. The connection is copied for the
  // helper and for the delegate, as both need it.
  return Observe<ConnectionObserverI>(
      Connection, ConnectionHelper(connection, endpoint, state), previous,
      [&](const auto& known) { return delegate_->getConnectionObserver(connection, endpoint, state, known); });
}

std::shared_ptr<ThreadObserver> CommunicatorObserverI::getThreadObserver(
    const std::string& parent, const std::string& id, ThreadState state,
    const std::shared_ptr<ThreadObserver>& previous) {
  return Observe<ThreadObserverI>(Thread, ThreadHelper(parent, id, state), previous, [&](const auto& known) {
    return delegate_->getThreadObserver(parent, id, state, known);
  });
}

std::shared_ptr<InvocationObserver> CommunicatorObserverI::getInvocationObserver(const Rpc::ObjectPrx& proxy,
                                                                                 std::string_view operation,
                                                                                 const Rpc::Context& context) {
  // The observer returned here also creates those for the remote or collocated requests that the
  // invocation leads to.
  return Observe<InvocationObserverI>(Invocation, InvocationHelper(proxy, operation, context), {}, [&](const auto&) {
    return delegate_->getInvocationObserver(proxy, operation, context);
  });
}

std::shared_ptr<DispatchObserver> CommunicatorObserverI::getDispatchObserver(const Rpc::Current& current,
                                                                             std::int32_t size) {
  return Observe<DispatchObserverI>(Dispatch, DispatchHelper(current, size), {},
                                    [&](const auto&) { return delegate_->getDispatchObserver(current, size); });
}

void CommunicatorObserverI::setObserverUpdater(std::shared_ptr<ObserverUpdater> updater) {
  {
    const std::lock_guard lock(mutex_);
    // Copied and not moved, because the program's observer gets the same updater below. That call
    // is made without the lock, so it may lead back into this object.
    updater_ = updater;
  }
  if (delegate_) delegate_->setObserverUpdater(std::move(updater));
}

}  // namespace RpcInternal
