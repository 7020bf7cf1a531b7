// Books, a candle, and rain outside.
#define STRIDE 0.75
#define REACH 18.0
#define BOUNCES 3
#define LAMPS 1
#include "trace.glsl"

const vec3 FLAME = vec3(0.95, 1.32, 0.35);
float book(vec3 p, vec3 half_, float turn, int i) {
  p.xz = turned(turn) * p.xz;
  float pages = box(p, half_ - vec3(0.02, 0.03, 0.03), 0.01);
  float cover = max(box(p, half_, 0.02), -box(p - vec3(0.06, 0, 0), half_ - vec3(0.0, 0.028, -0.2), 0.0));
  put(cover, 10 + i);
  put(pages, 20);
  return cover;
}
float map(vec3 p) {
  nothing();
  put(p.y, 0);
  put(p.z + 2.2, 1);
  book(p - vec3(-0.55, 0.16, 0.0), vec3(1.0, 0.16, 0.70), 0.10, 0);
  book(p - vec3(-0.50, 0.44, 0.0), vec3(0.92, 0.12, 0.66), -0.14, 1);
  book(p - vec3(-0.58, 0.72, 0.02), vec3(0.86, 0.16, 0.62), 0.22, 2);
  vec3 c = p - vec3(-0.62, 0.89, 0.0); // a cup on top
  float r = length(c.xz);
  float cup = max(abs(r - 0.30) - 0.02, abs(c.y - 0.27) - 0.27) - 0.012;
  cup = min(cup, max(r - 0.30, abs(c.y - 0.03) - 0.02));
  cup = smoothMin(cup, max(length(vec2(length(c.xy - vec2(0.33, 0.27)) - 0.15, c.z)) - 0.032, 0.3 - r), 0.04);
  put(cup * 0.9, 2);
  put(max(r - 0.29, abs(c.y - 0.42) - 0.01), 3);
  vec3 w = p - vec3(0.95, 0, 0.35);
  float wax = cylinder(w - vec3(0, 0.52, 0), 0.27, 0.52, 0.03);
  wax = smoothMax(wax, -ellipsoid(w - vec3(0, 1.10, 0), vec3(0.22, 0.13, 0.22)), 0.05);
  wax = smoothMin(wax, cone(w, vec3(0.20, 1.0, 0.18), vec3(0.21, 0.55, 0.19), 0.035, 0.05), 0.03);
  put(wax, 4);
  put(capsule(w, vec3(0, 0.95, 0), vec3(0.015, 1.14, 0), 0.012), 5);
  vec3 f = p - FLAME;
  put(ellipsoid(f, vec3(0.055 * smoothstep(0.20, -0.1, f.y) + 0.008, 0.17, 0.055 * smoothstep(0.20, -0.1, f.y) + 0.008)) * 0.6, 6);
  vec3 g = p - vec3(0.25, 0.045, 1.15); // spectacles
  g.xz = turned(0.35) * g.xz;
  vec3 q = vec3(abs(g.x) - 0.24, g.yz);
  put(length(vec2(length(q.xz) - 0.17, q.y)) - 0.014, 7);
  put(min(capsule(g, vec3(-0.07, 0.02, 0), vec3(0.07, 0.02, 0), 0.012), capsule(vec3(abs(g.x), g.yz), vec3(0.41, 0, 0), vec3(0.36, 0.0, -0.75), 0.011)), 7);
  return nearest;
}
Matter matter(vec3 p, vec3 normal) {
  if (part == 0) return glazed(wood(p.zx * 0.8, rgb(0x3a2216), rgb(0x7a5034)), 0.04, 0.35);
  if (part == 1) { // the window, wet
    vec2 q = p.xy - vec2(0.2, 2.0);
    vec2 pane = abs(fract(q * vec2(0.55, 0.5)) - 0.5);
    if (max(pane.x, pane.y) > 0.475) return plain(rgb(0x2a2220));
    vec3 c = mix(rgb(0x1a2a44), rgb(0x4a6484), smoothstep(-1.6, 1.8, q.y)) * 0.55;
    for (float i = 0.0; i < 22.0; i++) {
      float d = length(q - vec2(hash(i) * 7.0 - 3.5, hash(i + 20.0) * 1.9 - 1.7)) / (0.12 + 0.16 * hash(i + 4.0));
      c += mix(rgb(0xff9a40), rgb(0xffe0b0), hash(i + 6.0)) * 0.45 * smoothstep(1.0, 0.85, d);
    }
    c += vec3(0.10) * smoothstep(0.72, 0.8, noise(q * vec2(16.0, 13.0)));
    return Matter(vec3(0.02), 0.04, 0.2, c, vec3(0));
  }
  if (part == 2) return glazed(rgb(0xe0d4c0), 0.05, 0.25);
  if (part == 3) return glazed(rgb(0x5a2a12), 0.05, 0.1);
  if (part == 4) return Matter(rgb(0xf4e4c4), 0.04, 0.35, vec3(1.0, 0.42, 0.10) * 0.75 * exp(-max(FLAME.y - 0.2 - p.y, 0.0) * 3.2), vec3(0.3, 0.2, 0.1));
  if (part == 5) return plain(vec3(0.01));
  if (part == 6) return Matter(vec3(0), 0.0, 1.0, mix(vec3(9.0, 4.6, 1.4), vec3(14.0, 10.0, 5.0), smoothstep(0.08, -0.05, p.y - FLAME.y)), vec3(0));
  if (part == 7) return glazed(vec3(0.9, 0.6, 0.28), 0.65, 0.25);
  if (part == 20) return plain(rgb(0xead8b8) * (0.75 + 0.3 * noise(p.y * 160.0)));
  return glazed(part == 10 ? rgb(0x1f4a4a) : part == 11 ? rgb(0xa8762c) : rgb(0x6a2430), 0.035, 0.5);
}
vec3 sky(vec3 d) { return mix(rgb(0x2a1a14), rgb(0x4a3a38), 0.5 + 0.5 * d.y) * 0.8; }
Lamp lamp(int i) { return Lamp(normalize(vec3(0.85, 0.62, 0.55)), vec3(1.5, 0.88, 0.42), 0.22); }
vec3 picture(vec2 at) { return photograph(vec3(0.3, 1.9, 7.6), vec3(0.1, 0.88, 0.2), 3.2, 0.10, at); }
