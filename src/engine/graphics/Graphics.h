#pragma once
#include "engine/assets/Asset.h"

#include <functional>
#include <map>
#include <string>

namespace Engine {

// What drawing reads. Setting it is all that game code does.
struct Graphics {
  int qualityLevel = 2;
  int maximumShaderDetail = 2000;
  int verticalSync = 0;  // frames of the display for each of ours; 0 doesn't wait
  std::map<std::string, float, std::less<>> shaderFloats;
  std::map<std::string, Ref<Texture>, std::less<>> shaderTextures;
};

Graphics& RenderState();

}  // namespace Engine
