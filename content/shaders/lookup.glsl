// Colours from a table: a row of 16 squares with red to the right and green downwards, one for each step of blue.
uniform sampler2D _ColorCorrectionLUT;
#include image
#ifndef VERTEX
vec3 square(vec3 seen, float number) {
  return texture(_ColorCorrectionLUT, vec2((number * 16.0 + 0.5 + seen.r * 15.0) / 256.0, (0.5 + seen.g * 15.0) / 16.0)).rgb;
}
void main() {
  vec4 seen = clamp(texture(mainTexture, coords), 0.0, 1.0);
  float blue = seen.b * 15.0, low = floor(blue);
  result = vec4(mix(square(seen.rgb, low), square(seen.rgb, min(low + 1.0, 15.0)), blue - low), seen.a);
}
#endif
