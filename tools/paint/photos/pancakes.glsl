#define STRIDE 0.75
#define REACH 14.0
#define BOUNCES 3
#define LAMPS 1
#include "trace.glsl"

void berry(vec3 p, float r, int i) {
  float d = length(p) - r;
  if (i == 31) d = max(d, -(length(p - vec3(0.0, r * 1.02, 0.0)) - r * 0.32)) + 0.02 * r * sin(atan(p.x, p.z) * 5.0) * smoothstep(0.6 * r, r, p.y);
  else d = d * 0.9 + 0.20 * r * (0.5 + 0.5 * sin(p.x / r * 8.0) * sin(p.y / r * 8.0) * sin(p.z / r * 8.0)) - 0.08 * r;
  put(d * 0.8, i);
}
float map(vec3 p) {
  nothing();
  put(p.y, 1);
  float r = length(p.xz);
  put((max(abs(p.y - 0.09 - 0.10 * square(max(r - 1.3, 0.0))) - 0.025, r - 2.05) - 0.015) * 0.85, 2);
  for (float i = 0.0; i < 6.0; i++) {
    vec3 q = p - vec3(0.06 * sin(i * 2.4), 0.26 + 0.235 * i, 0.06 * cos(i * 3.1));
    float wide = 1.16 + 0.05 * sin(i * 4.0);
    put((length(vec2(max(length(q.xz) - wide + 0.10 + 0.02 * sin(atan(q.x, q.z) * 3.0 + i), 0.0), q.y)) - 0.112) * 0.9, 10 + int(i));
  }
  float a = atan(p.x, p.z);
  float pool = smoothMax(length(p.xz) - 0.95 - 0.10 * sin(a * 4.0), abs(p.y - 1.57) - 0.025, 0.05);
  float drip = 9.0; // syrup runs down
  for (float i = 0.0; i < 7.0; i++) {
    vec2 out_ = vec2(sin(i * 0.9 + 0.3 * sin(i * 4.0)), cos(i * 0.9 + 0.3 * sin(i * 4.0)));
    float low = 1.35 - 0.75 * hash(i + 3.0);
    float one = cone(p, vec3(out_.x * 0.9, 1.57, out_.y * 0.9), vec3(out_.x * 1.17, 1.52, out_.y * 1.17), 0.07, 0.06);
    one = smoothMin(one, cone(p, vec3(out_.x * 1.17, 1.52, out_.y * 1.17), vec3(out_.x * 1.21, low, out_.y * 1.21), 0.045, 0.075), 0.06);
    drip = min(drip, one);
  }
  put(smoothMin(pool, drip, 0.12) * 0.6, 20);
  vec3 b = p - vec3(-0.12, 1.70, -0.15);
  b.xz = turned(0.5) * b.xz;
  put(box(b, vec3(0.24, 0.09, 0.20), 0.06), 21);
  for (float i = 0.0; i < 7.0; i++) {
    float t = i * 2.4, o = i < 5.0 ? 0.60 : 0.34;
    vec3 c = vec3(o * sin(t) + 0.12, 1.72 + (i > 4.0 ? 0.02 : 0.0), o * cos(t) + 0.12);
    berry(p - c, i < 4.0 ? 0.125 : 0.155, i < 4.0 ? 31 : 30);
  }
  for (float i = 0.0; i < 5.0; i++) berry(p - vec3(1.50 * sin(0.2 + i * 0.28), 0.24, 1.50 * cos(0.2 + i * 0.28)), mod(i, 2.0) < 0.5 ? 0.13 : 0.155, mod(i, 2.0) < 0.5 ? 31 : 30);
  return nearest;
}
Matter matter(vec3 p, vec3 normal) {
  if (part == 1) return plain(rgb(0x6c7f88) * (0.9 + 0.12 * noise(vec2(p.x * 90.0, p.z * 6.0)) + 0.1 * noise(vec2(p.x * 6.0, p.z * 90.0))));
  if (part == 2) return glazed(rgb(0xf4efe6), 0.05, 0.2);
  if (part == 20) { Matter m = glazed(rgb(0x9a4a12), 0.06, 0.08); m.under = vec3(0.4, 0.15, 0.0); return m; }
  if (part == 21) { Matter m = glazed(rgb(0xffe49a), 0.05, 0.25); m.under = vec3(0.3, 0.25, 0.1); return m; }
  if (part == 30) { Matter m = glazed(rgb(0xd0243c), 0.05, 0.3); m.under = vec3(0.3, 0.05, 0.05); return m; }
  if (part == 31) return glazed(mix(rgb(0x2c3566), rgb(0x6a7ab0), noise(p * 9.0)), 0.04, 0.45);
  float side = smoothstep(0.085, 0.02, abs(p.y - 0.26 - 0.235 * float(part - 10)));
  vec3 c = mix(rgb(0xb8682a), rgb(0xf6d59a), side);
  return plain(c * (0.85 + 0.25 * clouds(p * 9.0, 4)));
}
vec3 sky(vec3 d) { return mix(rgb(0x4a5258), rgb(0xf4f6ff), smoothstep(-0.2, 0.9, d.y - 0.3 * d.x)) * 0.72 + 4.0 * smoothstep(0.25, 0.15, abs(d.x + 0.5)) * smoothstep(0.3, 0.2, abs(d.y - 0.5)); }
Lamp lamp(int i) { return Lamp(normalize(vec3(-0.85, 0.75, -0.25)), vec3(3.1, 2.65, 2.1), 0.10); }
vec3 picture(vec2 at) { return photograph(vec3(0.5, 3.5, 6.6), vec3(0.0, 0.92, 0.1), 3.1, 0.09, at); }
