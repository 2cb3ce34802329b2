#pragma once
#include "protocol/services/MetricsAdmin.h"
#include "rpc/transport/Instrumentation.h"

namespace RpcInternal {

// Counts what a communicator does for the views that there are, and passes everything on to the observer that the
// program brought, if any. What no view counts, that one doesn't hear of either.
class CommunicatorObserverI : public Rpc::Instrumentation::CommunicatorObserver {
 public:
  CommunicatorObserverI(Instance& instance, std::shared_ptr<CommunicatorObserver> delegate);

  const std::shared_ptr<RpcMX::MetricsAdminI>& getFacet() const { return metrics_; }

  std::shared_ptr<Rpc::Instrumentation::Observer> getConnectionEstablishmentObserver(
      const Endpoint& endpoint, const std::string& connector) override;
  std::shared_ptr<Rpc::Instrumentation::Observer> getEndpointLookupObserver(const Endpoint& endpoint) override;
  std::shared_ptr<Rpc::Instrumentation::ConnectionObserver> getConnectionObserver(
      std::shared_ptr<const Rpc::ConnectionInfo> connection, const Endpoint& endpoint,
      Rpc::Instrumentation::ConnectionState state,
      const std::shared_ptr<Rpc::Instrumentation::ConnectionObserver>& previous) override;
  std::shared_ptr<Rpc::Instrumentation::ThreadObserver> getThreadObserver(
      const std::string& parent, const std::string& id, Rpc::Instrumentation::ThreadState state,
      const std::shared_ptr<Rpc::Instrumentation::ThreadObserver>& previous) override;
  std::shared_ptr<Rpc::Instrumentation::InvocationObserver> getInvocationObserver(const Rpc::ObjectPrx& proxy,
                                                                                  std::string_view operation,
                                                                                  const Rpc::Context& context) override;
  std::shared_ptr<Rpc::Instrumentation::DispatchObserver> getDispatchObserver(const Rpc::Current& current,
                                                                              std::int32_t size) override;
  void setObserverUpdater(std::shared_ptr<Rpc::Instrumentation::ObserverUpdater> updater) override;

 private:
  enum Kind { Connection, Dispatch, Invocation, Thread, ConnectionEstablishment, EndpointLookup, kinds };
  using Maps = std::vector<std::shared_ptr<RpcMX::MetricsMap>>;

  void Update();
  Maps MapsOf(Kind kind) const;
  template <class Kept, class Get>
  auto Observe(Kind kind, const RpcMX::MetricsHelper& helper, const std::shared_ptr<typename Kept::Interface>& previous,
               Get getDelegate) -> std::shared_ptr<typename Kept::Interface>;

  Instance& instance_;
  const std::shared_ptr<CommunicatorObserver> delegate_;
  std::atomic<unsigned> enabled_ = 0;  // a bit for each kind that some view counts
  mutable std::mutex mutex_;           // guards what follows
  std::array<Maps, kinds> maps_;
  std::shared_ptr<Rpc::Instrumentation::ObserverUpdater> updater_;
  std::shared_ptr<RpcMX::MetricsAdminI> metrics_;
};

}  // namespace RpcInternal
