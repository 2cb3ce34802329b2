#pragma once
#include "rpc/transport/Connection.h"

#include <cstdint>
#include <exception>
#include <optional>
#include <span>
#include <string>

namespace RpcInternal {

struct RetryDecision {
  std::optional<std::int32_t> wait;  // milliseconds before the next try; none ends the call
  std::string trace;                 // empty where there is nothing to say
};

// What follows after a try that failed. Where the server may have acted on it, only some calls may be repeated.
// `retries` counts those of one call. A connection that was closed in order earns one retry beyond the `intervals`.
RetryDecision DecideRetry(const std::exception_ptr& failure, Fate fate, Rpc::OperationMode mode,
                          std::span<const std::int32_t> intervals, std::int32_t& retries);

// What logs say about a failure of any kind, and the name of its class.
std::string TextOf(const std::exception_ptr& failure);
std::string NameOf(const std::exception_ptr& failure);

}  // namespace RpcInternal
