#pragma once
#include <string>

// What is stored of a character's appearance.
namespace Custom {

struct CustomColor {
  float r = 0, g = 0, b = 0, a = 0;
};

// Where a bone stands in its parent. Angles are in degrees.
struct TransformData {
  std::string boneName;
  std::string tag;
  float localPosX = 0, localPosY = 0, localPosZ = 0;
  float localScaleX = 0, localScaleY = 0, localScaleZ = 0;
  float localEulerX = 0, localEulerY = 0, localEulerZ = 0;
};

}  // namespace Custom
