#define STRIDE 0.85
#define REACH 14.0
#define BOUNCES 3
#define LAMPS 1
#include "trace.glsl"

float bean(vec3 p, float i) {
  vec2 place = vec2(-1.22 + 0.36 * mod(i, 3.0) + 0.10 * hash(i), 1.02 + 0.26 * floor(i / 3.0) + 0.12 * hash(i + 9.0) - 0.1 * mod(i, 3.0));
  p -= vec3(place.x, 0.055, place.y);
  p.xz = turned(hash(i + 4.0) * 6.3) * p.xz;
  return max(ellipsoid(p, vec3(0.075, 0.055, 0.11)), 0.012 - abs(p.x + 0.01 * sin(p.z * 30.0)) - max(0.03 - p.y, 0.0));
}

float map(vec3 p) {
  nothing();
  put(p.y, 0);
  float r = length(p.xz);
  put((max(abs(p.y - 0.05 - 0.16 * square(max(r - 0.5, 0.0))) - 0.018, r - 1.12) - 0.012) * 0.8, 1);
  float wall = 0.36 + 0.32 * sqrt(clamp((p.y - 0.06) / 0.74, 0.0, 1.0));
  float cup = max(abs(r - wall) - 0.014, max(p.y - 0.80, 0.07 - p.y)) * 0.75 - 0.014;
  vec3 h = p - vec3(0.74, 0.48, 0.0);
  h.xy = turned(0.2) * h.xy;
  float handle = length(vec2(length(h.xy * vec2(1.1, 1)) - 0.18, h.z)) - 0.038;
  put(smoothMin(cup, max(handle, wall - r), 0.05), 1);
  put(max(p.y - 0.72, r - wall + 0.01) * 0.75, 2);
  vec3 s = p - vec3(-0.02, 0.155, 0.84);
  s.xz = turned(-0.5) * s.xz;
  s.y -= 0.05 * s.x * s.x;
  put(min(cone(s, vec3(-0.2, 0, 0), vec3(0.80, 0.06, 0), 0.016, 0.03), ellipsoid(s + vec3(0.36, 0, 0), vec3(0.2, 0.03, 0.12))) * 0.8, 3);
  for (float i = 0.0; i < 7.0; i++) put(bean(p, i) * 0.8, 4);
  return nearest;
}

// Milk poured as a leaf.
float milk(vec2 p) {
  p += 0.02 * vec2(noise(p * 9.0), noise(p * 9.0 + 5.0));
  float leaf = length(vec2(p.x * 1.25, p.y + 0.02)) - 0.44 + 0.16 * max(p.y, 0.0);
  float bow = p.y + 1.3 * abs(p.x) - 0.6 * p.x * p.x;
  float rows = smoothstep(-0.25, 0.25, sin(bow * 32.0));
  float stem = smoothstep(0.022, 0.010, abs(p.x));
  return smoothstep(0.02, -0.02, leaf) * max(rows, stem);
}

Matter matter(vec3 p, vec3 normal) {
  if (part == 0) return glazed(wood(p.xz * 0.8 + 3.3, rgb(0x24150e), rgb(0x5e3b25)), 0.03, 0.45);
  if (part == 1) return glazed(rgb(0x2f4a4c), 0.05, 0.18);
  if (part == 2) {
    vec2 q = turned(-0.6) * p.xz;
    return glazed(mix(mix(rgb(0x7a3f16), rgb(0xa8632b), clouds(q * 7.0, 4)), rgb(0xf3dfc2), milk(q)), 0.03, 0.30);
  }
  if (part == 3) return glazed(rgb(0xd9b36a), 0.7, 0.25);
  return glazed(rgb(0x3b1f12), 0.04, 0.4);
}
vec3 sky(vec3 d) { return mix(rgb(0x1d1a1c), rgb(0x9aa4b4), smoothstep(-0.2, 1.0, d.y - 0.6 * d.x)) * 0.8 + 5.0 * rgb(0xfff0dc) * smoothstep(0.12, 0.0, abs(d.x + 0.65) - 0.12) * smoothstep(0.1, 0.0, abs(d.y - 0.55) - 0.2); }
Lamp lamp(int i) { return Lamp(normalize(vec3(-0.9, 0.75, -0.55)), vec3(3.2, 2.6, 1.9), 0.09); }

vec3 picture(vec2 at) { return photograph(vec3(0.3, 4.6, 3.4), vec3(-0.05, 0.42, 0.28), 3.7, 0.07, at); }
