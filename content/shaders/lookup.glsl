// Colours from a table: a row of squares with red to the right and green downwards, one for each step of blue.
uniform sampler2D _ColorCorrectionLUT;
#include image
#ifndef VERTEX
// Of the table itself: its smaller copies mix squares that have nothing to do with each other.
vec3 square(vec3 seen, float number, float steps) {
  vec2 at = seen.rg * (steps - 1.0) + 0.5;
  return textureLod(_ColorCorrectionLUT, vec2(number + at.x / steps, at.y) / steps, 0.0).rgb;
}
void main() {
  result = texture(mainTexture, coords);
  float steps = float(textureSize(_ColorCorrectionLUT, 0).y);
  if (steps < 2.0) return;  // there is no table
  vec3 seen = clamp(result.rgb, 0.0, 1.0);
  float blue = seen.b * (steps - 1.0), low = min(floor(blue), steps - 2.0);
  result.rgb = mix(square(seen, low, steps), square(seen, low + 1.0, steps), blue - low);
}
#endif
