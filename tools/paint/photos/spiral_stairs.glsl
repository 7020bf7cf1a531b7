// Down the well of a staircase.
#define STRIDE 0.6
#define REACH 40.0
#define BOUNCES 3
#define LAMPS 1
#include "trace.glsl"

const float TURN_HEIGHT = 3.4;
float map(vec3 p) {
  nothing();
  float r = length(p.xz), a = atan(p.x, p.z) / (2.0 * PI);
  put(4.6 - r, 0);
  put(p.y + 17.0, 1);
  float spiral = p.y / TURN_HEIGHT - a;
  float y = (spiral - floor(spiral + 0.5)) * TURN_HEIGHT; // above the nearest winding
  float step_ = (fract(a * 26.0) - 0.5) * TURN_HEIGHT / 26.0;
  put(max(abs(y + step_ * 0.98 + 0.10) - 0.13, max(1.75 - r, r - 4.7)), 2);
  put(max(abs(y + 0.16) - 0.22, abs(r - 1.75) - 0.07) - 0.02, 3);
  put(length(vec2(r - 1.75, y - 0.98)) - 0.065, 4);
  float post = abs(fract(a * 52.0) - 0.5) * 2.0 * PI * r / 52.0;
  put(max(length(vec2(r - 1.75, post)) - 0.020, abs(y - 0.5) - 0.5), 5);
  return nearest;
}
Matter matter(vec3 p, vec3 normal) {
  if (part == 0) return plain(rgb(0xe8d8c0) * (0.92 + 0.1 * clouds(p * 2.0, 3)));
  if (part == 1) {
    vec2 q = turned(0.785) * p.xz, f = floor(q * 1.6);
    return glazed(mod(f.x + f.y, 2.0) < 0.5 ? rgb(0x1a1a1e) : rgb(0xe8e0d4), 0.05, 0.15);
  }
  if (part == 2) return glazed(mix(rgb(0xb8a48c), rgb(0xe4d6c0), normal.y * 0.5 + 0.5), 0.04, 0.35);
  if (part == 3) return plain(rgb(0xf0e6d6));
  if (part == 4) return glazed(rgb(0x6a2f18), 0.05, 0.2);
  return glazed(rgb(0x1c1a1a), 0.08, 0.3);
}
vec3 sky(vec3 d) { return vec3(2.6, 2.35, 2.0) * smoothstep(-0.2, 0.6, d.y); }
Lamp lamp(int i) { return Lamp(normalize(vec3(0.12, 1.0, 0.06)), vec3(2.2, 1.9, 1.5), 0.25); }
vec3 picture(vec2 at) {
  vec3 towards = normalize(vec3(at.x, -1.12, at.y));
  return trace(vec3(0.35, 2.2, -0.25), towards, vec3(0.5));
}
