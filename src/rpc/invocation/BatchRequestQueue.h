#pragma once
#include "rpc/encoding/BasicStream.h"

#include <functional>
#include <memory>
#include <mutex>
#include <string_view>

namespace Rpc {

// Asked whether a request joins its batch: what is called, the bytes that it takes, and how many requests and bytes
// wait already. It must not block.
using BatchRequestInterceptor =
    std::function<bool(std::string_view operation, std::int32_t size, std::int32_t queued, std::int32_t queuedSize)>;

}  // namespace Rpc

namespace RpcInternal {

// The requests of a batch proxy, until they are sent together.
class BatchRequestQueue {
 public:
  struct Batch {
    BasicStream message;  // with its header; the connection adds the number of requests
    std::int32_t count = 0;
  };

  // Queues one request. Where the batch would become too long with it, the others come back, to be sent first.
  std::unique_ptr<Batch> Add(const BasicStream& request, std::string_view operation,
                             const Rpc::BatchRequestInterceptor& interceptor, std::int32_t sizeMax);
  std::unique_ptr<Batch> Take();  // none when it is empty

 private:
  std::mutex mutex_;
  std::unique_ptr<Batch> batch_;
};

}  // namespace RpcInternal
