#pragma once
#include "rpc/invocation/Logger.h"
#include "rpc/invocation/ObjectPrx.h"
#include "rpc/invocation/Properties.h"

#include <span>

namespace Rpc {

struct ObjectClass;

struct InitializationData {
  Properties properties;
  std::shared_ptr<Logger> logger;               // none for standard error
  std::span<const ObjectClass* const> classes;  // what messages may name: ProtocolClasses()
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

  // Within a message.
  ObjectPrx streamToProxy(RpcInternal::BasicStream& stream) const;
  static void proxyToStream(const ObjectPrx& proxy, RpcInternal::BasicStream& stream);

 private:
  std::shared_ptr<RpcInternal::Instance> instance_;
};

}  // namespace Rpc
