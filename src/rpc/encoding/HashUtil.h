#pragma once
#include "base/Members.h"

// The one hash of the run time: it works for every value that a member table describes. What AreEqual finds equal
// has the same, but for -0.0 and numbers that are none.
namespace RpcInternal::HashUtil {

std::int32_t GetHashCode(const Type& type, const void* value);
// Mixes a value into a hash that began with 5381. An absent list leaves it as it is.
void hashAdd(std::int32_t& hash, const Type& type, const void* value);

template <class T>
std::int32_t GetHashCode(const T& value) {
  return GetHashCode(TypeFor<T>::type, &value);
}
template <class T>
void hashAdd(std::int32_t& hash, const T& value) {
  hashAdd(hash, TypeFor<T>::type, &value);
}

}  // namespace RpcInternal::HashUtil
