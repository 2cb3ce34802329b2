#pragma once
#include "rpc/encoding/Values.h"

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

// What follows after a try that failed. `wasSent`: the server may have acted on it, so that only some calls may be
// repeated. `retries` counts those of one call. A connection that the server closed in order earns one retry beyond the
// `intervals`.
RetryDecision DecideRetry(const std::exception_ptr& failure, bool wasSent, Rpc::OperationMode mode,
                          std::span<const std::int32_t> intervals, std::int32_t& retries);

// What logs say about a failure of any kind.
std::string TextOf(const std::exception_ptr& failure);

}  // namespace RpcInternal
