#pragma once
#include "protocol/Operation.h"
#include "rpc/encoding/Current.h"
#include "rpc/invocation/LocalObjects.h"
#include "rpc/invocation/ObjectPrx.h"
#include "rpc/transport/Connection.h"
#include "rpc/transport/Endpoint.h"

#include <unordered_map>

namespace RpcInternal {
class Acceptor;
class IncomingConnectionFactory;
}  // namespace RpcInternal

// What an object does for those who call it. An operation without a handler fails as if the interface had none.
class ObjectImpl {
 public:
  explicit ObjectImpl(std::string_view interfaceId) : interfaceId(interfaceId) {}
  virtual ~ObjectImpl() = default;
  ObjectImpl(const ObjectImpl&) = delete;

  const std::string_view interfaceId;

  std::shared_ptr<const void> Call(const Rpc::Current& current, const ::Operation& operation, const void* in);

 protected:
  // `handler` takes the parameters and a `Rpc::Current`, and gives the results. It runs on the network thread, or that
  // of a caller within the process, and may throw what the operation raises.
  template <class Op, class Handler>
  void On(Handler handler) {
    handlers_[&Op::info] = [handler = std::move(handler)](const Rpc::Current& current, const void* in) {
      const auto& values = *static_cast<const typename Op::In*>(in);
      const auto out = std::make_shared<typename Op::Out>();
      if constexpr (std::is_same_v<typename Op::Out, Nothing>) {
        handler(values, current);
      } else {
        *out = handler(values, current);
      }
      return std::shared_ptr<const void>(out);
    };
  }

 private:
  using Handler = std::function<std::shared_ptr<const void>(const Rpc::Current& current, const void* in)>;
  std::unordered_map<const ::Operation*, Handler> handlers_;
};

// Objects of this process, by identity and facet. Proxies of the same communicator reach them without a connection;
// others do where the adapter has endpoints. It may be used from any thread.
class ObjectAdapter : public RpcInternal::LocalObjects, public std::enable_shared_from_this<ObjectAdapter> {
 public:
  // With what stands below its name among the properties: NAME.Endpoints, NAME.AdapterId, and NAME.ACM.Timeout and the
  // like for the connections of others. Throws why an endpoint can't be served.
  static std::shared_ptr<ObjectAdapter> create(RpcInternal::Instance& instance, std::string name);
  ~ObjectAdapter() override;

  void activate();  // the endpoints take requests
  void deactivate() override;

  // Throw Rpc::IllegalIdentityException, Rpc::AlreadyRegisteredException, Rpc::NotRegisteredException, or
  // Rpc::ObjectAdapterDeactivatedException.
  Rpc::ObjectPrx addFacet(std::shared_ptr<ObjectImpl> object, const Rpc::Identity& identity, const std::string& facet);
  std::shared_ptr<ObjectImpl> removeFacet(const Rpc::Identity& identity, const std::string& facet);
  Rpc::ObjectPrx createProxy(const Rpc::Identity& identity) const;

  // Serves one more endpoint, with whoever accepts its clients.
  void AddEndpoint(RpcInternal::Endpoint endpoint, std::shared_ptr<RpcInternal::Acceptor> acceptor = {});
  // Refuses requests that come from other devices.
  void ServeOnlyThisDevice() { servesOnlyThisDevice_ = true; }

  const std::string& getName() const override { return name_; }
  bool isLocal(const RpcInternal::Reference& reference) const override;
  void Serve(RpcInternal::IncomingRequest request) override;
  void updateConnectionObservers() override;

 private:
  ObjectAdapter(RpcInternal::Instance& instance, std::string name);
  void CheckAlive() const;
  std::shared_ptr<ObjectImpl> Find(const Rpc::Identity& identity, const std::string& facet) const;
  void CheckCaller(const RpcInternal::Connection* connection) const;

  using Facets = std::map<std::string, std::shared_ptr<ObjectImpl>, std::less<>>;

  RpcInternal::Instance& instance_;  // ends later
  const std::string name_, id_;
  const RpcInternal::ACM acm_;
  std::atomic<bool> servesOnlyThisDevice_ = false;
  mutable std::mutex mutex_;
  bool isDeactivated_ = false;
  std::map<std::pair<std::string, std::string>, Facets> objects_;  // by category and name
  std::vector<std::unique_ptr<RpcInternal::IncomingConnectionFactory>> endpoints_;
  std::vector<RpcInternal::Endpoint> published_;  // as others know them
};
