// The picture with its glow, as it is exposed. 1 changes nothing; flashes of up to 100 are bright, some hundreds are white.
uniform float _GlowIntensity, _OutputIntensity, _Exposure;
uniform vec4 _distortIntensity;
uniform mediump sampler2D _BlurTex;
#include image
#ifndef VERTEX
void main() {
  vec2 out_ = coords - 0.5;
  vec2 at = 0.5 + out_ * (1.0 + _distortIntensity.x * dot(out_, out_)) * _distortIntensity.y;
  mediump vec3 seen = texture(mainTexture, at).rgb * _OutputIntensity + texture(_BlurTex, at).rgb * _GlowIntensity;
  seen *= _Exposure > 1.0 ? 1.0 + 0.35 * log2(_Exposure) : _Exposure;
  seen = mix(seen, 1.0 - exp(-1.3 * seen), smoothstep(1.0, 6.0, _Exposure));  // a flash by day leaves something to see
  result = vec4(mix(seen, vec3(1), smoothstep(80.0, 600.0, _Exposure)), 1);
}
#endif
