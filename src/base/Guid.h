#pragma once
#include <array>
#include <cstdint>

// 16 bytes that name one thing for good. The first three fields of the usual text form lie here with their lowest byte
// first, the last eight bytes as they are written.
struct Guid {
  std::array<std::uint8_t, 16> bytes{};

  static Guid New();  // a random one
  bool IsEmpty() const { return *this == Guid(); }
  bool operator==(const Guid&) const = default;
};
