#define STRIDE 0.8
#define REACH 16.0
#define BOUNCES 3
#define LAMPS 1
#include "trace.glsl"

void ring(vec3 p, vec3 place, float i) {
  p -= place;
  p.xz = turned(i * 1.7) * p.xz;
  if (length(p) > 1.1) { put(length(p) - 0.95, 0); return; }
  float d = torus(p, 0.52, 0.27 + 0.012 * noise(p * 4.0));
  put(d, 10 + int(i));
  float a = atan(p.x, p.z);
  float edge = 0.02 + 0.05 * sin(a * 5.0 + i) + 0.035 * sin(a * 9.0 + 2.0 * i);
  float top = smoothMax(d - 0.028, edge - p.y, 0.05);
  put(top, 20 + int(i));
  // sprinkles: one in each cell round the ring
  vec2 across = vec2(length(p.xz) - 0.52, p.y);
  float b = atan(across.x, across.y);
  vec2 q = vec2(a * 5.2, b * 3.2), cell = floor(q);
  vec2 r = hash2(cell + i * 13.0);
  if (abs(b) < 0.95 && r.x > 0.25 && mod(i, 3.0) != 1.0) {
    vec2 off = (q - cell - 0.5) * vec2(0.52 / 5.2, 0.30 / 3.2);
    off = turned(r.y * 3.1) * off;
    float dd = length(vec3(max(abs(off.x) - 0.026, 0.0), off.y, d - 0.034)) - 0.011;
    put(dd, 30 + int(r.y * 4.0));
  }
}

float map(vec3 p) {
  nothing();
  put(p.y, 1);
  put(cylinder(p - vec3(0, 0.05, 0), 2.25, 0.05, 0.04), 2);
  ring(p, vec3(-0.95, 0.36, 0.55), 0.0);
  ring(p, vec3(0.95, 0.36, 0.62), 1.0);
  ring(p, vec3(0.0, 0.36, -1.0), 2.0);
  ring(p, vec3(0.02, 0.88, 0.10), 3.0);
  return nearest;
}
Matter matter(vec3 p, vec3 normal) {
  if (part == 1) return plain(rgb(0xd9a79c) * (0.95 + 0.1 * noise(p * 30.0)));
  if (part == 2) return glazed(rgb(0xf2ece4), 0.05, 0.2);
  if (part >= 30) return plain(part == 30 ? rgb(0xffd66b) : part == 31 ? rgb(0xf7f2ea) : part == 32 ? rgb(0x6fc3c0) : rgb(0xf07a8c));
  if (part >= 20) {
    vec3 c = part == 20 ? rgb(0xf3a0b4) : part == 21 ? rgb(0x4a2416) : part == 22 ? rgb(0xf6efe2) : rgb(0x8d5fa8);
    if (part == 21) c = mix(c, rgb(0xf3e2c8), smoothstep(0.25, 0.4, sin((p.x + p.z * 0.5) * 26.0) - 0.3));
    Matter m = glazed(c, 0.05, 0.2);
    m.under = vec3(0.15, 0.08, 0.08);
    return m;
  }
  return plain(mix(rgb(0xb8733a), rgb(0xe3b070), smoothstep(0.06, 0.0, abs(p.y - 0.36)) * 0.6 + 0.4 * noise(p * 8.0)));
}
vec3 sky(vec3 d) { return mix(rgb(0x8a6a66), rgb(0xfff4ea), smoothstep(-0.3, 0.9, d.y)) * 0.75 + 4.0 * smoothstep(0.2, 0.1, abs(d.x + 0.4)) * smoothstep(0.25, 0.15, abs(d.y - 0.75)); }
Lamp lamp(int i) { return Lamp(normalize(vec3(-0.8, 1.0, -0.35)), vec3(2.6, 2.35, 2.0), 0.10); }
vec3 picture(vec2 at) { return photograph(vec3(0.9, 4.3, 5.2), vec3(0.0, 0.40, 0.1), 3.25, 0.06, at); }
