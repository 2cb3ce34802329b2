#pragma once
#include "rpc/invocation/BatchRequestQueue.h"
#include "rpc/invocation/Logger.h"
#include "rpc/invocation/ObjectPrx.h"
#include "rpc/invocation/Properties.h"

#include <span>

namespace RpcInternal {
class Services;
}

namespace Rpc {

struct ObjectClass;

struct InitializationData {
  Properties properties;
  std::shared_ptr<Logger> logger;               // none for standard error
  std::span<const ObjectClass* const> classes;  // what messages may name: ProtocolClasses()
  // Made where a property asks for more than calls: ProtocolServices. Without it, such properties end the start.
  std::unique_ptr<RpcInternal::Services> (*services)(RpcInternal::Instance& instance) = nullptr;
  std::shared_ptr<Instrumentation::CommunicatorObserver> observer = {};
  BatchRequestInterceptor batchRequestInterceptor = {};
};

// The client's way to its servers: makes proxies, and ends all connections and calls with itself. All operations may be
// called from any thread, but `destroy` not from a callback of the run time.
class Communicator {
 public:
  explicit Communicator(const InitializationData& data);
  ~Communicator() { destroy(); }
  Communicator(const Communicator&) = delete;

  // Calls that are on their way fail with a CommunicatorDestroyedException. Their callbacks have been called when it
  // returns.
  void destroy();

  // Throws what names the fault in the text; an empty one gives no proxy.
  ObjectPrx stringToProxy(std::string_view text) const;

  // By a property with that name, and those below it, such as NAME.InvocationTimeout.
  ObjectPrx propertyToProxy(std::string_view name) const;

  Properties& getProperties() const;
  const std::shared_ptr<Logger>& getLogger() const;
  // The object that others look after this communicator with; none where no property wants it.
  ObjectPrx getAdmin() const;
  RpcInternal::Instance& getInstance() const { return *instance_; }

  // Within a message.
  ObjectPrx streamToProxy(RpcInternal::BasicStream& stream) const;
  static void proxyToStream(const ObjectPrx& proxy, RpcInternal::BasicStream& stream);

 private:
  std::shared_ptr<RpcInternal::Instance> instance_;
};

}  // namespace Rpc
