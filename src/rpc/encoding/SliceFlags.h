#pragma once
#include <cstdint>

// The byte in front of each slice of an instance or exception in encoding 1.1.
namespace RpcInternal::Slice {

enum Flags : std::uint8_t {
  TypeText = 1,  // how the type is given; 0 for as the slice before
  TypeIndex = 2,
  CompactId = 3,
  TypeMask = 3,
  HasOptionals = 4,
  HasIndirection = 8,  // a table of the instances that its members refer to follows the slice
  HasSize = 16,
  IsLast = 32,
};

}  // namespace RpcInternal::Slice
