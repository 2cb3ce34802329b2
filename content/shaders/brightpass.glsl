// What is brighter than white, which the alpha tells, and a little of everything.
uniform float _GlowThreshold, _GlowPreIntensity, _BloomIntensity, _OutputRatio;
#include image
#ifndef VERTEX
void main() {
  mediump vec4 seen = texture(mainTexture, coords);
  float bright = 1.0 + seen.a / max(_OutputRatio, 0.01);
  result = vec4(seen.rgb * (max(bright - _GlowThreshold, 0.0) * _GlowPreIntensity + _BloomIntensity), 1);
}
#endif
