#pragma once

// Where x stands between two bounds, from 0 at the lower one to 1 at the higher one, whichever is named first.
// Bounds that are equal make a jump, and x at the jump itself gives not-a-number.
namespace MathDS {

float LinearStep(float a, float b, float x);
float Smoothstep(float a, float b, float x);  // begins and ends gently

}  // namespace MathDS
