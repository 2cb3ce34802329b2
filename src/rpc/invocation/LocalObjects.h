#pragma once
#include "rpc/transport/IncomingRequest.h"

namespace RpcInternal {

struct Reference;

// Objects of this process. Calls reach them without a connection.
class LocalObjects {
 public:
  virtual ~LocalObjects() = default;
  virtual const std::string& getName() const = 0;
  virtual bool isLocal(const Reference& reference) const = 0;
  // As the requests of a connection. Runs on the network thread, or that of a caller who waits for the answer.
  virtual void Serve(IncomingRequest request) = 0;
  virtual void updateConnectionObservers() = 0;
  virtual void deactivate() = 0;  // nobody reaches them any more
};

}  // namespace RpcInternal
