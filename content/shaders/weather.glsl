// What fills the air. A particle's place follows from its number and the time, in a space that repeats without an end:
// the part around `center` is drawn, so nothing moves when that does.
// FALLS: drops, long and thin. DRIFTS: flakes. FLIES: lights that wander and go out. SPLASHES: where drops hit the ground.
// size: of the space. speed: of the slowest and the fastest, and how far they wander. shape: width, length.
uniform mat4 toClip;
uniform vec4 cameraPosition, center, size, speed, shape, color, corner, _MainColor;
uniform float time, _windForce, _FXGlobalIntensity;
uniform sampler2D mainTexture;
#ifdef VERTEX
out vec2 coords;
out float light;
float random(inout uint seed) {
  seed = seed * 747796405u + 2891336453u;
  uint mixed = ((seed >> ((seed >> 28) + 4u)) ^ seed) * 277803737u;
  return float(((mixed >> 22) ^ mixed) >> 8) / 16777216.0;
}
void main() {
  uint number = uint(gl_VertexID / 6), seed = number * 9781u + 17u;
  int k = gl_VertexID % 6;
  vec2 side = vec2(k == 1 || k == 2 || k == 4 ? 1.0 : -1.0, k == 2 || k == 4 || k == 5 ? 1.0 : -1.0);
  float own = random(seed), life = 0.0;
  light = 1.0;
#ifdef SPLASHES
  life = time / speed.x + own;
  seed += uint(life) * 7919u;
  life = fract(life);
#endif
  vec3 place = vec3(random(seed), random(seed), random(seed)) * size.xyz;
  vec3 way = vec3(_windForce, -mix(speed.x, speed.y, own), _windForce * 0.3);
#ifdef FALLS
  place += way * time;
#elif defined(DRIFTS)
  place += way * time + speed.z * sin(time * (0.5 + own) + vec3(own * 40.0, 0.0, own * 70.0));
#elif defined(FLIES)
  place += speed.z * sin(time * vec3(0.23, 0.41, 0.19) * (0.6 + own) + own * vec3(90.0, 50.0, 130.0));
  light = pow(max(sin(time * (0.8 + own * 0.9) + own * 60.0), 0.0), 2.0);
#endif
  vec3 around = mod(place - center.xyz + size.xyz * 0.5, max(size.xyz, vec3(0.001))) - size.xyz * 0.5;
  place = center.xyz + around;
#ifdef FLIES
  place.y += size.y * 0.5;  // above the ground
#endif
  vec3 away = place - cameraPosition.xyz;
  float far = length(away);
  vec3 toEye = -away / max(far, 0.001), x = normalize(cross(vec3(0, 1, 0), toEye)), y = cross(toEye, x);
  float wide = shape.x, high = shape.y;
#ifdef FALLS
  y = normalize(way);
  x = normalize(cross(y, toEye));
  wide *= 0.6 + 0.05 * far;  // as thin as a pixel can show
#elif defined(SPLASHES)
  if ((number & 1u) == 0u) {  // a ring on the ground, or what jumps up
    x = vec3(1, 0, 0), y = vec3(0, 0, 1);
    wide = high = shape.x * (0.3 + life);
    light = 1.0 - life;
  } else {
    y = vec3(0, 1, 0);
    place.y += shape.y * sin(life * 3.1416);
    wide = high = shape.x * 0.22;
  }
#else
  wide = high = shape.x * (0.6 + 0.8 * own);
#endif
  // Nothing appears at once, neither at the border of the space nor in front of the eye.
  vec2 out_ = abs(around.xz) / (size.xz * 0.5);
  light *= (1.0 - smoothstep(0.75, 1.0, max(out_.x, out_.y))) * smoothstep(0.5, 2.5, far);
  coords = corner.xy + (side * vec2(0.49, -0.49) + 0.5) * vec2(0.25, 0.5);
#ifdef SPLASHES
  if ((number & 1u) == 0u) coords.x += 0.25;  // the ring follows the drop
#endif
  gl_Position = toClip * vec4(place + x * side.x * wide + y * side.y * high, 1);
}
#else
in vec2 coords;
in float light;
out vec4 result;
void main() {
  vec4 seen = texture(mainTexture, coords) * color * _MainColor;
  result = vec4(seen.rgb * _FXGlobalIntensity, seen.a * light);
}
#endif
