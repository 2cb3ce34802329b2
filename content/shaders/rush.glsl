// The picture drawn out towards its middle, most at its edges.
#include image
#ifndef VERTEX
const int STEPS = 12;
void main() {
  vec2 way = (0.5 - coords) * length(coords - 0.5) * 0.12;
  result = vec4(0);
  for (int i = 0; i < STEPS; ++i) result += texture(mainTexture, coords + way * float(i) / float(STEPS));
  result /= float(STEPS);
}
#endif
