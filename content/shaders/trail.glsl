// The ribbon behind a blow: a white core in its colour, thinner and fainter towards its old end.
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
  float inner = mix(0.80, 0.0, smoothstep(0.0, 0.55, fresh));  // it narrows to the outer edge
  float band = smoothstep(inner, mix(inner, 1.0, 0.55), across) * (1.0 - smoothstep(0.94, 1.0, across));
  float core = smoothstep(0.62, 0.80, across) * (1.0 - smoothstep(0.86, 0.95, across)) * smoothstep(0.15, 0.6, fresh);
  float light = smoothstep(0.0, 0.35, fresh) * max(0.85 * band, core);
  result = vec4(mix(color.rgb, vec3(1), core), light * color.a);
}
#endif
