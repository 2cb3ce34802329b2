#pragma once
#include "engine/Forward.h"

#include <cmath>

// Left-handed, x right, y up, z forward. Angles are in degrees: positive yaw turns right, positive pitch looks down.
namespace Engine {

struct Vector2 {
  float x = 0, y = 0;
};

struct Vector3 {
  float x = 0, y = 0, z = 0;
};

struct Quaternion {
  float x = 0, y = 0, z = 0, w = 1;
};

struct Color {
  float r = 0, g = 0, b = 0, a = 0;
};

struct Rect {
  float x = 0, y = 0, width = 0, height = 0;
};

}  // namespace Engine
