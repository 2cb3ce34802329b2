#pragma once
#include "rpc/invocation/ObjectPrx.h"

#include <functional>

namespace RpcInternal {

// How objects are reached whose proxies don't say it: a locator knows where they are, a router stands in between. What
// asks them runs on the network thread, and so do the answers.
class Route {
 public:
  struct Found {
    std::vector<Endpoint> endpoints;
    bool isCached = false;  // they may be out of date
    std::exception_ptr failure;
  };

  virtual ~Route() = default;
  virtual const Rpc::ObjectPrx& getProxy() const = 0;  // of the locator or router itself
  virtual void getEndpoints(const Rpc::ObjectPrx& proxy, std::function<void(Found)> answer) = 0;
  // Before the first request for an object.
  virtual void addProxy(const Rpc::ObjectPrx& proxy, std::function<void(std::exception_ptr failure)> answer) = 0;
  virtual void clearCache(const Reference& reference) = 0;
};

// What a communicator does beyond calls. Nothing of it exists before a property or a proxy asks for it.
class Services {
 public:
  virtual ~Services() = default;
  virtual std::shared_ptr<Route> getLocator(const Rpc::ObjectPrx& locator) = 0;  // none for none
  virtual std::shared_ptr<Route> getRouter(const Rpc::ObjectPrx& router) = 0;
  virtual void Start() = 0;    // what properties name; throws what ends the communicator's start
  virtual void destroy() = 0;  // before the connections end
  // The object that others look after the communicator with; none where no property wants it.
  virtual Rpc::ObjectPrx getAdmin() = 0;
};

}  // namespace RpcInternal
