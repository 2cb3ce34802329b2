// The mean of four places around one.
uniform vec4 taps;
#include image
#ifndef VERTEX
void main() {
  result = 0.25 * (texture(mainTexture, coords + taps.xy) + texture(mainTexture, coords + taps.xy * vec2(-1, 1)) +
                   texture(mainTexture, coords + taps.xy * vec2(1, -1)) + texture(mainTexture, coords - taps.xy));
}
#endif
