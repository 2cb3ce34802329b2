#pragma once
#include <cstdint>
#include <string>

namespace DynamicWeatherSystem {

// Draws for what is only seen: they leave the game's own generator alone.
struct RandomMath {
  static int GetRandomInt(int max) { return GetRandomInt(0, max); }
  static int GetRandomInt(int min, int max);  // without the upper bound
  static double GetRandomDouble(double max) { return GetRandomDouble(0, max); }
  static double GetRandomDouble(double min, double max);
  static std::string GetRandomString(int length, bool lowerCase);
  static std::string GetRandomPassword();  // from the secure source
};

// Noise from -1 to below 1 that belongs to whole numbers.
struct PerlinNoiseMath {
  std::int32_t prime0, prime1, prime2;

  double Noise1D(std::int32_t x, std::int32_t offset = 0) const;
  double Noise2D(std::int32_t x, std::int32_t y, std::int32_t offset = 0) const;
  double Noise3D(std::int32_t x, std::int32_t y, std::int32_t z, std::int32_t offset = 0) const;
  static double Interpolate(double a, double b, double t);
  double SoftNoise1D(std::int32_t x) const;  // 65536 are one step
};

struct DefaultPerlinNoiseMath {
  static constexpr PerlinNoiseMath m_perlinNoise{19379, 819233, 1266122899};
};

}  // namespace DynamicWeatherSystem
