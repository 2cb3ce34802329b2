#pragma once
#include "rpc/encoding/Current.h"

#include <map>
#include <memory>
#include <mutex>
#include <string_view>
#include <thread>

namespace RpcInternal {

// What a communicator adds to the contexts of its requests: the same for all, or for those of each thread.
class ImplicitContext {
 public:
  // By the value of "Rpc.ImplicitContext": "Shared", "PerThread", or none. Throws Rpc::InitializationException.
  static std::unique_ptr<ImplicitContext> create(std::string_view kind);

  // Of the calling thread, where each has its own.
  void Set(Rpc::Context context);
  // With what a proxy says, which wins.
  Rpc::Context combine(const Rpc::Context& proxys) const;

 private:
  explicit ImplicitContext(bool isPerThread) : isPerThread_(isPerThread) {}
  std::thread::id Key() const { return isPerThread_ ? std::this_thread::get_id() : std::thread::id(); }

  const bool isPerThread_;
  mutable std::mutex mutex_;
  std::map<std::thread::id, Rpc::Context> contexts_;
};

}  // namespace RpcInternal
