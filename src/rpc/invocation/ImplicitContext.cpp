#include "rpc/invocation/ImplicitContext.h"

#include "rpc/encoding/Exceptions.h"

#include <fmt/format.h>

namespace RpcInternal {

std::unique_ptr<ImplicitContext> ImplicitContext::create(std::string_view kind) {
  if (kind.empty() || kind == "None") return nullptr;
  if (kind != "Shared" && kind != "PerThread") {
    throw Rpc::InitializationException(fmt::format("'{}' is not a valid value for Rpc.ImplicitContext", kind));
  }
  return std::unique_ptr<ImplicitContext>(new ImplicitContext(kind == "PerThread"));
}

void ImplicitContext::Set(Rpc::Context context) {
  const std::lock_guard lock(mutex_);
  if (context.empty()) {
    contexts_.erase(Key());
  } else {
    contexts_[Key()] = std::move(context);
  }
}

Rpc::Context ImplicitContext::combine(const Rpc::Context& proxys) const {
  Rpc::Context combined = proxys;
  const std::lock_guard lock(mutex_);
  const auto own = contexts_.find(Key());
  if (own != contexts_.end()) combined.insert(own->second.begin(), own->second.end());
  return combined;
}

}  // namespace RpcInternal
