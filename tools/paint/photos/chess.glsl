#define STRIDE 0.75
#define REACH 18.0
#define BOUNCES 3
#define LAMPS 1
#include "trace.glsl"

// A piece is a turned profile: radius by height.
float turnedWood(vec3 p, int kind) {
  float r = length(p.xz), y = p.y;
  float d = max(r - 0.34, abs(y - 0.07) - 0.07) - 0.02;
  d = min(d, max(r - 0.27, abs(y - 0.19) - 0.04) - 0.02);
  float tall = kind == 0 ? 0.62 : kind == 1 ? 0.82 : kind == 2 ? 1.05 : 1.28;
  float waist = mix(0.25, 0.105 + 0.02 * float(kind), smoothstep(0.18, tall * 0.75, y));
  d = smoothMin(d, max(r - waist, max(0.1 - y, y - tall)), 0.05);
  d = min(d, max(r - 0.20 - 0.015 * float(kind), abs(y - tall) - 0.012) - 0.02);
  if (kind == 0) return min(d, length(p - vec3(0, tall + 0.15, 0)) - 0.175);
  if (kind == 1) { // rook
    float t = max(r - 0.21, abs(y - tall - 0.16) - 0.15) - 0.01;
    t = max(t, -max(r - 0.14, tall + 0.15 - y));
    return min(d, max(t, -max(abs(abs(fract(atan(p.x, p.z) / (2.0 * PI) * 5.0) - 0.5)) - 0.14, tall + 0.22 - y)));
  }
  if (kind == 2) { // bishop
    float t = ellipsoid(p - vec3(0, tall + 0.20, 0), vec3(0.165, 0.23, 0.165));
    vec3 c = p - vec3(0.09, tall + 0.30, 0);
    c.xy = turned(0.6) * c.xy;
    return min(min(d, max(t, -box(c, vec3(0.02, 0.14, 0.3), 0.0))), length(p - vec3(0, tall + 0.46, 0)) - 0.045);
  }
  float t = cone(p, vec3(0, tall + 0.04, 0), vec3(0, tall + 0.26, 0), 0.12, 0.19);
  t = max(t, p.y - tall - 0.30);
  t = min(t, length((p - vec3(0, tall + 0.31, 0)) * vec3(1, 1.6, 1)) - 0.14);
  return min(min(d, t), min(box(p - vec3(0, tall + 0.52, 0), vec3(0.03, 0.13, 0.03), 0.01), box(p - vec3(0, tall + 0.54, 0), vec3(0.10, 0.03, 0.03), 0.01)));
}
void piece(vec3 p, vec2 place, int kind, int colour_) {
  p -= vec3(place.x, 0, place.y);
  float hull = max(length(p.xz) - 0.40, p.y - 2.1);
  if (hull > 0.3) put(hull, 0);
  else put(turnedWood(p, kind) * 0.9, colour_);
}
float map(vec3 p) {
  nothing();
  put(p.y, 0);
  piece(p, vec2(-0.5, 0.5), 3, 1);
  piece(p, vec2(1.5, -1.5), 3, 2);
  piece(p, vec2(0.5, 1.5), 0, 1);
  piece(p, vec2(-1.5, 1.5), 2, 1);
  piece(p, vec2(0.5, -0.5), 0, 2);
  piece(p, vec2(-1.5, -1.5), 1, 2);
  piece(p, vec2(-2.5, -0.5), 0, 2);
  piece(p, vec2(2.5, -2.5), 2, 2);
  piece(p, vec2(2.5, 0.5), 0, 1);
  piece(p, vec2(-0.5, -3.5), 1, 2);
  vec3 q = p - vec3(1.55, 0.19, 1.35); // a fallen pawn
  q.xz = turned(0.7) * q.xz;
  q.xy = turned(-1.45) * q.xy;
  put(turnedWood(q + vec3(0.02, 0.3, 0), 0) * 0.9, 2);
  return nearest;
}
Matter matter(vec3 p, vec3 normal) {
  if (part == 0) {
    vec2 c = floor(p.xz);
    vec3 t = mod(c.x + c.y, 2.0) < 0.5 ? wood(p.xz * 0.9 + c * 3.0, rgb(0x24140d), rgb(0x4a2a1a)) : wood(p.zx * 0.9 + c * 5.0, rgb(0xb88a58), rgb(0xe0bc88));
    return glazed(t, 0.045, 0.16);
  }
  if (part == 1) return glazed(mix(rgb(0xe0b878), rgb(0xf4dcae), noise(p * vec3(3.0, 22.0, 3.0))), 0.05, 0.22);
  return glazed(mix(rgb(0x1c0f0a), rgb(0x3a2014), noise(p * vec3(3.0, 22.0, 3.0))), 0.05, 0.20);
}
vec3 sky(vec3 d) { return rgb(0x1a1210) + rgb(0xc88a50) * 0.25 * smoothstep(-0.2, 0.8, d.y) + 5.0 * rgb(0xffe0b0) * smoothstep(0.25, 0.15, abs(d.x + 0.5)) * smoothstep(0.3, 0.2, abs(d.y - 0.45)) * step(0.0, d.z); }
Lamp lamp(int i) { return Lamp(normalize(vec3(0.85, 0.75, -0.75)), vec3(3.4, 2.5, 1.6), 0.10); }
vec3 picture(vec2 at) { return photograph(vec3(-1.7, 2.4, 6.2), vec3(-0.15, 0.78, 0.3), 2.35, 0.13, at); }
