#include "engine/graphics/ImageEffect.h"

#include <algorithm>

namespace Engine {

// A PNG file has its size in its first part, most significant byte first.
PictureSize SizeOf(const Texture& texture) {
  const std::string& png = texture.png;
  if (png.size() < 24) return {texture.width, texture.height};
  const auto number = [&png](std::size_t at) {
    int value = 0;
    for (std::size_t i = at; i < at + 4; ++i) value = value << 8 | static_cast<unsigned char>(png[i]);
    return value;
  };
  return {number(16), number(20)};
}

int ImagePasses::Temporary(int width, int height) {
  pictures.push_back({std::max(1, width), std::max(1, height)});
  return static_cast<int>(pictures.size()) - 1;
}

}  // namespace Engine
