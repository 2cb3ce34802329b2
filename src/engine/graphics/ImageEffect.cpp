#include "engine/graphics/ImageEffect.h"

#include <algorithm>

namespace Engine {

int ImagePasses::Temporary(int width, int height) {
  pictures.push_back({std::max(1, width), std::max(1, height)});
  return static_cast<int>(pictures.size()) - 1;
}

}  // namespace Engine
