// Colours from a table with depth. Without one _Scale is 0.
uniform float _Scale, _Offset;
uniform sampler3D _ColorCorrectionLUT3D;
#include image
#ifndef VERTEX
void main() {
  result = texture(mainTexture, coords);
  vec3 seen = clamp(result.rgb, 0.0, 1.0);
  if (_Scale > 0.0) result.rgb = texture(_ColorCorrectionLUT3D, seen * _Scale + _Offset).rgb;
}
#endif
