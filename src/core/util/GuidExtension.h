#pragma once
#include "base/DateTime.h"
#include "base/Guid.h"

#include <cstdint>
#include <span>
#include <string>

// Numbers and random picks drawn from GUIDs.
namespace Rpc::Extensions::GuidExtension {

// A number from 0 to below the type's highest. The same GUID gives the same number, but the empty one and those whose
// number is in `except` stand for a new random one.
std::int64_t ToLong(Guid guid, std::span<const std::int64_t> except = {});
std::int32_t ToInt(Guid guid, std::span<const std::int32_t> except = {});
std::int16_t ToShort(Guid guid, std::span<const std::int16_t> except = {});

// An index below `count`; throws for an empty list.
int RandomIndexBelow(std::size_t count);

template <class List>
int RandomIndex(const List& list) {
  return RandomIndexBelow(list.size());
}
template <class List>
decltype(auto) RandomValue(List& list) {
  return list[static_cast<std::size_t>(RandomIndex(list))];
}

std::string ToNormalString(DateTime time);  // 2016-03-05 07:08:09.12345

}  // namespace Rpc::Extensions::GuidExtension
