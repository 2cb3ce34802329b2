#pragma once
#include "base/Members.h"

#include <compare>
#include <string>

// The small values that the run time itself defines.
namespace Rpc {

// Names an object of a server. Most have no category.
struct Identity {
  std::string name;
  std::string category;

  static const Type type;
  bool operator==(const Identity&) const = default;
};

struct ProtocolVersion {
  std::uint8_t major = 0;
  std::uint8_t minor = 0;

  static const Type type;
  bool operator==(const ProtocolVersion&) const = default;
};

struct EncodingVersion {
  std::uint8_t major = 0;
  std::uint8_t minor = 0;

  static const Type type;
  auto operator<=>(const EncodingVersion&) const = default;
};

// Whether a request may be sent again when its fate is unknown. Travels as a byte.
enum class OperationMode : std::uint8_t { Normal, Nonmutating, Idempotent };

// How class instances are written: the compact form can't be read by a peer that lacks a class, the sliced one can.
enum class FormatType : std::uint8_t { DefaultFormat, CompactFormat, SlicedFormat };

// How optional members are written. This client writes none, but reads past them.
enum class OptionalFormat : std::uint8_t { F1, F2, F4, F8, Size, VSize, FSize, Class };

namespace Util {
inline constexpr ProtocolVersion currentProtocol{1, 0};
inline constexpr EncodingVersion currentProtocolEncoding{1, 0};
inline constexpr EncodingVersion currentEncoding{1, 1};
inline constexpr EncodingVersion Encoding_1_0{1, 0};
inline constexpr EncodingVersion Encoding_1_1{1, 1};
}  // namespace Util

}  // namespace Rpc
