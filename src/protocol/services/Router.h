#pragma once
#include "rpc/invocation/LocalObjects.h"
#include "rpc/invocation/Services.h"

#include <mutex>
#include <set>

namespace RpcInternal {

// One router: it forwards the requests for objects that it was told of. Its functions run on the network thread but for
// those that say otherwise.
class RouterInfo final : public Route, public std::enable_shared_from_this<RouterInfo> {
 public:
  explicit RouterInfo(Rpc::ObjectPrx router) : router_(std::move(router)) {}

  const Rpc::ObjectPrx& getProxy() const override { return router_; }
  void getEndpoints(const Rpc::ObjectPrx& proxy, std::function<void(Found)> answer) override;
  void addProxy(const Rpc::ObjectPrx& proxy, const std::shared_ptr<Connection>& connection,
                std::function<void(std::exception_ptr)> answer) override;
  void clearCache(const Reference& reference) override;

  // Where the router's own clients reach this program. Waits for it, so not on the network thread.
  std::vector<Endpoint> getServerEndpoints();
  // Who serves what the router calls back over the client's connections. From any thread.
  void setAdapter(std::weak_ptr<LocalObjects> adapter);
  void destroy();

 private:
  void Added(const std::string& identity, const std::vector<std::string>& evicted);

  const Rpc::ObjectPrx router_;
  std::optional<std::vector<Endpoint>> clientEndpoints_;  // none until they are known
  std::set<std::string> identities_;                      // that it knows
  std::multiset<std::string> evictedIdentities_;          // that it forgot before this side heard that they were added
  std::mutex mutex_;                                      // guards what follows
  std::optional<std::vector<Endpoint>> serverEndpoints_;
  std::weak_ptr<LocalObjects> adapter_;
};

}  // namespace RpcInternal
