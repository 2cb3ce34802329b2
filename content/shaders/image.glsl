// The triangle over the whole picture that all image effects draw.
uniform mediump sampler2D mainTexture;  // colours: half the digits are enough
#ifdef VERTEX
layout(location = 0) in vec3 position;
out vec2 coords;
void main() {
  coords = position.xy * 0.5 + 0.5;
  gl_Position = vec4(position.xy, 0, 1);
}
#else
in vec2 coords;
out mediump vec4 result;
#endif
