// Shows on a face which of its regions a touch moves: the part _MaskStartAndEnd of the picture, where _MainTex_ST puts it.
uniform mat4 world, toClip;
uniform vec4 _MainTex_ST, _MaskStartAndEnd;
uniform sampler2D mainTexture;
uniform float time;
#ifdef VERTEX
layout(location = 0) in vec3 position;
layout(location = 2) in vec2 uv;
#ifdef SKINNED
layout(location = 3) in uvec4 bones;
layout(location = 4) in vec4 weights;
layout(std140) uniform Bones { vec4 rows[384]; };
#endif
out vec2 coords;
void main() {
  vec4 p = vec4(position, 1);
#ifdef SKINNED
  vec3 moved = vec3(0);
  for (int i = 0; i < 4; ++i) {
    int b = int(bones[i]) * 3;
    moved += vec3(dot(rows[b], p), dot(rows[b + 1], p), dot(rows[b + 2], p)) * weights[i];
  }
  p.xyz = moved;
#endif
  coords = uv * _MainTex_ST.xy + _MainTex_ST.zw;
  gl_Position = toClip * world * p;
  gl_Position.z -= 0.0005 * gl_Position.w;
}
#else
in vec2 coords;
out vec4 result;
void main() {
  vec4 drawn = texture(mainTexture, mix(_MaskStartAndEnd.xy, _MaskStartAndEnd.zw, clamp(coords, 0.0, 1.0)));
  float inside = coords == clamp(coords, 0.0, 1.0) ? 1.0 : 0.0;
  result = vec4(drawn.rgb, drawn.a * inside * (0.75 + 0.25 * sin(time * 5.0)));
}
#endif
