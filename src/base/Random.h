#pragma once
#include <concepts>
#include <cstdint>
#include <span>
#include <type_traits>

// The one random generator: PCG32, 64 bits of state. The same seed gives the same draws on every device.
class Random {
 public:
  explicit Random(std::uint64_t seed = 0) { Seed(seed); }

  void Seed(std::uint64_t seed) {
    state_ = 0;
    Next();
    state_ += seed;
    Next();
  }

  std::uint32_t Next() {
    const std::uint64_t old = state_;
    state_ = old * 6364136223846793005u + 1442695040888963407u;
    const auto mixed = static_cast<std::uint32_t>(((old >> 18) ^ old) >> 27);
    const auto turn = static_cast<std::uint32_t>(old >> 59);
    return (mixed >> turn) | (mixed << (-turn & 31));
  }

  // Both bounds included, in either order.
  float Between(float a, float b) { return a + (b - a) * (static_cast<float>(Next() >> 8) / 16777215.0f); }

  // Without the upper bound; the lower one when there is nothing between.
  template <std::integral Whole>
  Whole Between(Whole low, Whole high) {
    if (high <= low) return low;
    const auto count = static_cast<std::uint64_t>(high) - static_cast<std::uint64_t>(low);
    const std::uint64_t draw = count >> 32 ? (std::uint64_t{Next()} << 32 | Next()) % count : Next() * count >> 32;
    return static_cast<Whole>(static_cast<std::uint64_t>(low) + draw);
  }

 private:
  std::uint64_t state_ = 0;
};

// From the system's secure source, for passwords and identities.
void SecureRandomBytes(std::span<std::uint8_t> bytes);
