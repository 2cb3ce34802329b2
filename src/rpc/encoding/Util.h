#pragma once
#include <cstdint>
#include <string_view>
#include <utility>
#include <vector>

namespace RpcInternal::Time {

// Never goes back, whatever happens to the device's clock. From any thread.
std::int64_t currentMonotonicTimeMillis();

}  // namespace RpcInternal::Time

namespace RpcInternal::Util {

enum class ThreadPriority { Lowest, BelowNormal, Normal, AboveNormal, Highest };

// "Highest" or "ThreadPriority.Highest"; Normal for anything unknown.
ThreadPriority stringToThreadPriority(std::string_view s);

}  // namespace RpcInternal::Util

namespace RpcUtilInternal::Collections {

// Below `count`. All threads draw from one generator.
std::size_t RandomIndex(std::size_t count);

template <class T>
void Shuffle(std::vector<T>& list) {
  for (std::size_t i = 0; i + 1 < list.size(); ++i) std::swap(list[i], list[i + RandomIndex(list.size() - i)]);
}

}  // namespace RpcUtilInternal::Collections
