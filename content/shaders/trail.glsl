// The ribbon behind a blow: brightest along its outer edge, and thinner and fainter towards its old end.
uniform mat4 world, toClip;
uniform vec4 color;
#ifdef VERTEX
layout(location = 0) in vec3 position;
layout(location = 2) in vec2 uv;
out vec2 coords;
void main() {
  coords = uv;
  gl_Position = toClip * world * vec4(position, 1);
}
#else
in vec2 coords;
out vec4 result;
void main() {
  float fresh = 1.0 - coords.x, across = coords.y;
  float inner = mix(0.9, 0.0, sqrt(fresh));  // it narrows to the outer edge
  float band = smoothstep(inner, 1.0, across);
  float edge = smoothstep(0.70, 0.94, across);
  float light = smoothstep(0.0, 0.5, fresh) * (0.85 * band + 0.6 * edge) * (1.0 - smoothstep(0.98, 1.0, across));
  result = vec4(mix(color.rgb, vec3(1), max(edge * fresh, band * band * 0.6)), min(light, 1.0) * color.a);
}
#endif
