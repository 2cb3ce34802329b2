#pragma once
#include "engine/Math.h"

// Where a blow meets a body.
struct HitInfo {
  Vector3 hitPoint;
  Vector3 hitNormal{0, 1, 0};
};
