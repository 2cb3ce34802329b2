// The triangle over the whole picture that all image effects draw.
uniform sampler2D mainTexture;
#ifdef VERTEX
layout(location = 0) in vec3 position;
out vec2 coords;
void main() {
  coords = position.xy * 0.5 + 0.5;
  gl_Position = vec4(position.xy, 0, 1);
}
#else
in vec2 coords;
out vec4 result;
#endif
