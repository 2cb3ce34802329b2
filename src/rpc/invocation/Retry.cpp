#include "rpc/invocation/Retry.h"

#include "rpc/encoding/Exceptions.h"
#include "rpc/transport/TraceUtil.h"

#include <fmt/format.h>

namespace RpcInternal {

namespace {

template <class... Exceptions>
bool IsAny(const Rpc::Exception& exception) {
  return (dynamic_cast<const Exceptions*>(&exception) || ...);
}

RetryDecision Decide(const Rpc::LocalException& failure, Fate fate, Rpc::OperationMode mode,
                     std::span<const std::int32_t> intervals, std::int32_t& retries) {
  if (fate == Fate::Unknown && mode == Rpc::OperationMode::Normal) return {};
  const bool hasMoved = fate == Fate::Unserved && IsAny<Rpc::ObjectNotExistException>(failure);
  if (!hasMoved &&
      IsAny<Rpc::RequestFailedException, Rpc::MarshalException, Rpc::CommunicatorDestroyedException,
            Rpc::ObjectAdapterDeactivatedException, Rpc::InvocationTimeoutException, Rpc::InvocationCanceledException>(
          failure)) {
    return {};
  }
  const bool wasClosed = IsAny<Rpc::CloseConnectionException>(failure);
  const auto count = std::ssize(intervals);
  ++retries;
  std::int32_t wait = 0;
  if (retries <= count) {
    wait = intervals[static_cast<std::size_t>(retries) - 1];
  } else if (retries > count + 1 || !wasClosed) {
    return {{}, "cannot retry operation call because retry limit has been exceeded\n" + failure.ToString()};
  }
  const std::string when = wait > 0 ? fmt::format(" in {}ms", wait) : "";
  return {wait, fmt::format("retrying operation call{} because of exception\n{}", when, failure.ToString())};
}

}  // namespace

RetryDecision DecideRetry(const std::exception_ptr& failure, Fate fate, Rpc::OperationMode mode,
                          std::span<const std::int32_t> intervals, std::int32_t& retries) {
  try {
    std::rethrow_exception(failure);
  } catch (const Rpc::LocalException& exception) {
    return Decide(exception, fate, mode, intervals, retries);
  } catch (...) {
    return {};
  }
}

std::string NameOf(const std::exception_ptr& failure) { return TraceUtil::NameOf(failure); }
std::string TextOf(const std::exception_ptr& failure) { return TraceUtil::ToText(failure); }

}  // namespace RpcInternal
