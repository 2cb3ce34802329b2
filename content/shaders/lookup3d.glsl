// Colours from a table with depth.
uniform float _Scale, _Offset;
uniform sampler3D _ColorCorrectionLUT3D;
#include image
#ifndef VERTEX
void main() {
  vec4 seen = clamp(texture(mainTexture, coords), 0.0, 1.0);
  result = vec4(texture(_ColorCorrectionLUT3D, seen.rgb * _Scale + _Offset).rgb, seen.a);
}
#endif
