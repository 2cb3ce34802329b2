// What lies between the eye and a place: the haze of the distance, and the fog of the weather, which lies low.
// UpdateEnvironment writes the names with an underscore. LOW_SPEC takes a plainer fog.
uniform vec4 fogColor, fogRange, _fogInfo, _vfColGradBase, _vfColGradDelta, _fogColor_lowSpec;
uniform float _fotDistTweak_lowSpec, _LMAdd, _LMAddLS;
// How much of the sun the weather takes away, from 0 to 1.
float overcast() {
#ifdef LOW_SPEC
  return clamp(-_LMAddLS * 1.4, 0.0, 1.0);
#else
  return clamp(-_LMAdd * 1.4, 0.0, 1.0);
#endif
}
vec3 weatherColor(float through) {
#ifdef LOW_SPEC
  return _fogColor_lowSpec.rgb;
#else
  return _vfColGradBase.rgb + _vfColGradDelta.rgb * _fogInfo.z * through;
#endif
}
float weatherFog(vec3 away) {
#ifdef LOW_SPEC
  if (_fogInfo.w <= 0.0) return 0.0;  // most of the time: it is the same for all of a picture
  return 1.0 - exp2(-5.0 * _fogInfo.w * max(length(away) - _fotDistTweak_lowSpec * 0.25, 0.0));
#else
  if (_fogInfo.x <= 0.0) return 0.0;
  float climb = max(away.y * _fogInfo.y, -6.0);  // thinner the higher the way leads
  float along = abs(climb) > 0.001 ? (1.0 - exp(-climb)) / climb : 1.0;
  return 1.0 - exp2(-200.0 * _fogInfo.x * length(away) * along);
#endif
}
// With FAKE_HDR_ON, what is brighter than white keeps how much in its alpha, for the glow.
uniform float _OutputRatio;
vec4 shown(vec3 lit) {
#ifdef FAKE_HDR_ON
  return vec4(lit, clamp((max(max(lit.r, lit.g), lit.b) - 1.0) * _OutputRatio, 0.0, 1.0));
#else
  return vec4(lit, 1);
#endif
}
vec3 throughAir(vec3 lit, vec3 away) {
  float haze = clamp((length(away) - fogRange.x) / (fogRange.y - fogRange.x), 0.0, 1.0), fog = weatherFog(away);
  return mix(mix(lit, mix(fogColor.rgb, weatherColor(1.0), overcast()), haze), weatherColor(fog), fog);
}
