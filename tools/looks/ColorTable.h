#pragma once
#include "engine/Math.h"
#include "engine/assets/Asset.h"

#include <algorithm>
#include <functional>

// A table for ColorCorrectLUT that turns each colour into another one: 16 squares in a row, red to the right, green
// downwards, and a square for each step of blue.
inline Ref<Texture> MakeColorTable(const std::function<Vector3(const Vector3&)>& change) {
  constexpr int kSteps = 16;
  const Ref<Texture> table = CreateAsset<Texture>("Colours");
  table->width = kSteps * kSteps;
  table->height = kSteps;
  const auto part = [](int step) { return static_cast<float>(step) / (kSteps - 1); };
  for (int y = 0; y < table->height; ++y) {
    for (int x = 0; x < table->width; ++x) {
      const Vector3 to = change({part(x % kSteps), part(y), part(x / kSteps)});
      for (const float channel : {to.x, to.y, to.z, 1.f}) {
        table->pixels.push_back(static_cast<std::uint8_t>(std::clamp(channel, 0.f, 1.f) * 255 + 0.5f));
      }
    }
  }
  return table;
}
