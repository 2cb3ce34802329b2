/*
 * Provides random draws for the weather schedule, and noise computed from whole numbers. The draws
 * share one generator, while the noise keeps no state: the same input and primes give the same
 * value.
 */
#include "battle/environment/WeatherRandom.h"

#include "base/DateTime.h"
#include "base/Random.h"
#include "core/util/StringUtil.h"

#include <cmath>
#include <numbers>

namespace DynamicWeatherSystem {

static Random& Generator() {
  // Created and seeded from the clock at the first draw, then shared by all later ones.
  static Random random(static_cast<std::uint32_t>(DateTime::Now().Ticks()));
  return random;
}

int RandomMath::GetRandomInt(int min, int max) { return Generator().Between(min, max); }

double RandomMath::GetRandomDouble(double min, double max) {
  return min + (max - min) * (static_cast<double>(Generator().Next()) / 4294967296.0);
}

std::string RandomMath::GetRandomString(int length, bool lowerCase) {
  return StringUtil::RandomString(length, lowerCase);
}
std::string RandomMath::GetRandomPassword() { return StringUtil::RandomPassword(); }

// Wraps around as 32 bits do.
static double Hash(const PerlinNoiseMath& primes, std::uint32_t k) {
  const std::uint32_t n = k ^ (k << 13);
  const std::uint32_t mixed =
      n * (n * n * static_cast<std::uint32_t>(primes.prime0) + static_cast<std::uint32_t>(primes.prime1)) +
      static_cast<std::uint32_t>(primes.prime2);
  // Dropping the top bit leaves 0 to 2^31 - 1; dividing by 2^30 and taking away 1 brings that to
  // -1 up to just below 1.
  return static_cast<double>(mixed & 0x7FFFFFFF) / 1073741824.0 - 1;
}

double PerlinNoiseMath::Noise1D(std::int32_t x, std::int32_t offset) const { return Noise3D(x, 0, 0, offset); }
double PerlinNoiseMath::Noise2D(std::int32_t x, std::int32_t y, std::int32_t offset) const {
  return Noise3D(x, y, 0, offset);
}
double PerlinNoiseMath::Noise3D(std::int32_t x, std::int32_t y, std::int32_t z, std::int32_t offset) const {
  // The offset is simply added to x, so offset 1 gives the value of the next whole number.
  // `SoftNoise1D` relies on this to join its steps without a jump.
  return Hash(*this, static_cast<std::uint32_t>(x) + 57 * static_cast<std::uint32_t>(y) +
                         149 * static_cast<std::uint32_t>(z) + static_cast<std::uint32_t>(offset));
}

// Follows a half cosine that is flat at both ends: t = 0.25 gives b a weight of about 0.15.
double PerlinNoiseMath::Interpolate(double a, double b, double t) {
  const double f = (1 - std::cos(t * std::numbers::pi)) * 0.5;
  return a * (1 - f) + b * f;
}

double PerlinNoiseMath::SoftNoise1D(std::int32_t x) const {
  // The upper 16 bits are the step and the lower 16 the place within it: 98304 is halfway between
  // steps 1 and 2. The shift rounds down, so -1 lies at the very end of step -1.
  const std::int32_t whole = x >> 16;
  return Interpolate(Noise1D(whole), Noise1D(whole, 1), static_cast<double>(x & 0xFFFF) / 65536);
}

}  // namespace DynamicWeatherSystem
