// The picture without its colours.
#include image
#ifndef VERTEX
void main() {
  vec4 seen = texture(mainTexture, coords);
  result = vec4(vec3(dot(seen.rgb, vec3(0.299, 0.587, 0.114))), seen.a);
}
#endif
