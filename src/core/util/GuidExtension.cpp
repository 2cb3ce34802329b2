/*
 * Makes a whole number of 64, 32 or 16 bits from a GUID's first eight bytes. Numbers that the
 * caller excludes make it draw a new GUID and try again, and the random index is the remainder of
 * such a 32-bit number.
 */
#include "core/util/GuidExtension.h"

#include <algorithm>
#include <limits>
#include <stdexcept>

namespace Rpc::Extensions::GuidExtension {

namespace {

// The first eight bytes as a signed number with the lowest byte first, without its sign.
std::uint64_t Magnitude(const Guid& guid) {
  std::uint64_t number = 0;
  for (int i = 7; i >= 0; --i) number = number << 8 | guid.bytes[static_cast<std::size_t>(i)];
  // Unsigned negation can't overflow: the lowest signed number comes out as 2^63.
  return number >> 63 ? 0 - number : number;
}

template <class Whole>
Whole ToNumber(Guid guid, std::span<const Whole> except) {
  if (guid.IsEmpty()) guid = Guid::New();
  while (true) {
    // The remainder stays below the highest value: for 16 bits, 32766 is kept and 32767 becomes 0.
    const auto number = static_cast<Whole>(Magnitude(guid) % std::numeric_limits<Whole>::max());
    if (std::ranges::find(except, number) == except.end()) return number;
    guid = Guid::New();
  }
}

}  // namespace

std::int64_t ToLong(Guid guid, std::span<const std::int64_t> except) { return ToNumber(guid, except); }
std::int32_t ToInt(Guid guid, std::span<const std::int32_t> except) { return ToNumber(guid, except); }
std::int16_t ToShort(Guid guid, std::span<const std::int16_t> except) { return ToNumber(guid, except); }

int RandomIndexBelow(std::size_t count) {
  if (count == 0)
    throw std::invalid_argument("Nothing can be picked from an empty list: ask first whether it has any.");
  return static_cast<int>(static_cast<std::size_t>(ToInt(Guid::New())) % count);
}

std::string ToNormalString(DateTime time) { return time.ToText("yyyy-MM-dd HH:mm:ss.fffff"); }

}  // namespace Rpc::Extensions::GuidExtension
