#include "engine/assets/Asset.h"

namespace Engine {

// A PNG file has its size in its first part, most significant byte first.
std::pair<int, int> Texture::Size() const {
  if (png.size() < 24) return {width, height};
  const auto number = [this](std::size_t at) {
    int value = 0;
    for (std::size_t i = at; i < at + 4; ++i) value = value << 8 | static_cast<unsigned char>(png[i]);
    return value;
  };
  return {number(16), number(20)};
}

}  // namespace Engine
