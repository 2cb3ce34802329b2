#include "rpc/encoding/Util.h"

#include "base/DateTime.h"
#include "base/Random.h"

#include <algorithm>
#include <chrono>
#include <mutex>

std::int64_t RpcInternal::Time::currentMonotonicTimeMillis() {
  using Clock = std::chrono::steady_clock;
  static const Clock::time_point start = Clock::now();
  return std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - start).count();
}

RpcInternal::Util::ThreadPriority RpcInternal::Util::stringToThreadPriority(std::string_view s) {
  constexpr std::string_view prefix = "ThreadPriority.";
  constexpr std::string_view names[] = {"Lowest", "BelowNormal", "Normal", "AboveNormal", "Highest"};
  if (s.starts_with(prefix)) s.remove_prefix(prefix.size());
  const auto found = std::ranges::find(names, s);
  return found == std::end(names) ? ThreadPriority::Normal : static_cast<ThreadPriority>(found - names);
}

std::size_t RpcUtilInternal::Collections::RandomIndex(std::size_t count) {
  static std::mutex mutex;
  static Random random(static_cast<std::uint64_t>(DateTime::Now().Ticks()));
  const std::lock_guard lock(mutex);
  return random.Between<std::size_t>(0, count);
}
