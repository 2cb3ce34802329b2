// A picture of a body that has gone on: its edges glow, its colours fade.
uniform mat4 world, toClip;
uniform vec4 cameraPosition, _FresnelColor;
uniform float _Opacity, _Saturate;
#ifdef VERTEX
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 6) in vec4 tint;
out vec3 at, facing;
out vec4 paint;
void main() {
  vec4 p = world * vec4(position, 1);
  at = p.xyz;
  facing = mat3(world) * normal;
  paint = tint;
  gl_Position = toClip * p;
}
#else
in vec3 at, facing;
in vec4 paint;
out vec4 result;
void main() {
  float edge = pow(1.0 - abs(dot(normalize(facing), normalize(cameraPosition.xyz - at))), 1.5);
  vec3 grey = vec3(dot(paint.rgb, vec3(0.3, 0.6, 0.1)));
  vec3 body = mix(paint.rgb, grey, _Saturate) * _FresnelColor.rgb;
  result = vec4(mix(body, _FresnelColor.rgb * 1.3, edge), (0.25 + 0.75 * edge) * _Opacity);
}
#endif
