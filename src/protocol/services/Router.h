#pragma once
#include "rpc/invocation/Services.h"

#include <set>

namespace RpcInternal {

// One router: it forwards the requests for objects that it was told of. Its functions run on the network thread.
class RouterInfo final : public Route, public std::enable_shared_from_this<RouterInfo> {
 public:
  explicit RouterInfo(Rpc::ObjectPrx router) : router_(std::move(router)) {}

  const Rpc::ObjectPrx& getProxy() const override { return router_; }
  void getEndpoints(const Rpc::ObjectPrx& proxy, std::function<void(Found)> answer) override;
  void addProxy(const Rpc::ObjectPrx& proxy, std::function<void(std::exception_ptr)> answer) override;
  void clearCache(const Reference& reference) override;

  void destroy();

 private:
  void Added(const std::string& identity, const std::vector<std::string>& evicted);

  const Rpc::ObjectPrx router_;
  std::optional<std::vector<Endpoint>> clientEndpoints_;  // none until they are known
  std::set<std::string> identities_;                      // that it knows
  std::multiset<std::string> evictedIdentities_;          // that it forgot before this side heard that they were added
};

}  // namespace RpcInternal
