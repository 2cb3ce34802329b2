/*
 * Scales a value between two bounds to 0 to 1, straight or along a cubic curve.
 */
#include "core/util/MathDS.h"

#include "engine/Math.h"

float MathDS::LinearStep(float a, float b, float x) {
  const float low = std::min(a, b);
  return Clamp01((x - low) / (std::max(a, b) - low));
}

float MathDS::Smoothstep(float a, float b, float x) {
  const float t = LinearStep(a, b, x);
  // A quarter of the way gives 0.15625, half gives 0.5.
  return t * t * (3 - 2 * t);
}
