#define STRIDE 0.75
#define REACH 16.0
#define BOUNCES 3
#define LAMPS 1
#include "trace.glsl"

void pot(vec3 p, float r, float h, int i) {
  float wide = mix(r * 0.74, r, clamp(p.y / h, 0.0, 1.0));
  float d = max(length(p.xz) - wide, abs(p.y - h * 0.5) - h * 0.5) - 0.02;
  d = min(d, max(abs(length(p.xz) - r - 0.02) - 0.045, abs(p.y - h) - 0.09) - 0.015);
  put(d * 0.9, i);
  put(max(length(p.xz) - r * 0.95, abs(p.y - h - 0.01) - 0.02) + 0.02 * noise(p * 30.0), 5);
}
float ribbed(vec3 p, float r, float h, float ribs) {
  float a = atan(p.x, p.z);
  return capsule(p, vec3(0), vec3(0, h, 0), r * (0.93 + 0.10 * abs(cos(a * ribs * 0.5))));
}
float map(vec3 p) {
  nothing();
  put(p.y, 0);
  put(p.z + 1.6, 1);
  if (p.y < 3.6) {
    pot(p - vec3(-1.25, 0, 0), 0.52, 0.82, 2);
    vec3 q = p - vec3(-1.25, 0.9, 0);
    float d = ribbed(q, 0.30, 1.55, 14.0);
    d = smoothMin(d, capsule(q, vec3(0.2, 0.6, 0), vec3(0.52, 0.68, 0), 0.13), 0.06);
    d = smoothMin(d, ribbed(q - vec3(0.55, 0.70, 0), 0.15, 0.50, 10.0), 0.08);
    put(d * 0.9, 10);
    pot(p - vec3(0.15, 0, 0.35), 0.62, 0.58, 3);
    q = p - vec3(0.15, 1.02, 0.35);
    put((length(q * vec3(1, 1.12, 1)) - 0.56 + 0.075 * abs(sin(atan(q.x, q.z) * 9.0))) * 0.8, 11);
    for (float k = 0.0; k < 3.0; k++) put(ellipsoid(q - vec3(0.15 * sin(k * 2.1), 0.50, 0.15 * cos(k * 2.1)), vec3(0.085, 0.10, 0.085)) + 0.02 * abs(sin(atan(q.x, q.z) * 6.0)), 6);
    pot(p - vec3(1.45, 0, -0.1), 0.46, 0.70, 4);
    for (float k = 0.0; k < 13.0; k++) { // a rosette of thick leaves
      float a = k * 2.4;
      vec3 l = p - vec3(1.45, 0.82, -0.1);
      l.xz = turned(a) * l.xz;
      l.yz = turned(-1.25 + 0.075 * k) * l.yz;
      put(ellipsoid(l - vec3(0, 0, 0.24 + 0.016 * k), vec3(0.11, 0.045, 0.26 + 0.013 * k)) * 0.85, 12);
    }
  }
  return nearest;
}
Matter matter(vec3 p, vec3 normal) {
  if (part == 0) return glazed(wood(p.zx * 0.7, rgb(0x8a5c3c), rgb(0xc8966a)), 0.04, 0.45);
  if (part == 1) return plain(rgb(0xe0a48a) * (0.95 + 0.08 * clouds(p * 4.0, 4)));
  if (part == 2) return plain(rgb(0xc46a42) * (0.9 + 0.15 * noise(p * 16.0)));
  if (part == 3) return glazed(p.y < 0.30 ? rgb(0xf2e8dc) : rgb(0x2f5a62), 0.05, 0.25);
  if (part == 4) return glazed(rgb(0xe8c06a), 0.05, 0.3);
  if (part == 5) return plain(rgb(0x4a3526) * (0.5 + noise(p * 40.0)));
  if (part == 6) return plain(rgb(0xf0608a));
  vec3 c = part == 10 ? rgb(0x3f7a4c) : part == 11 ? rgb(0x5a9458) : mix(rgb(0x8ac0a0), rgb(0xd88a94), smoothstep(0.30, 0.55, length(p.xz - vec2(1.45, -0.1))));
  if (part < 12) { // spines in dots along the ribs
    vec3 q = p - (part == 10 ? vec3(-1.25, 0, 0) : vec3(0.15, 0, 0.35));
    float turn = atan(q.x, q.z), a = part == 10 ? 1.0 - abs(cos(turn * 7.0)) : abs(sin(turn * 9.0));
    c = mix(c, rgb(0xf7efd0), smoothstep(0.16, 0.05, a) * smoothstep(0.34, 0.42, abs(fract(p.y * 9.0) - 0.5)));
  }
  Matter m = glazed(c, 0.035, 0.45);
  m.under = vec3(0.05, 0.12, 0.05);
  return m;
}
vec3 sky(vec3 d) { return mix(rgb(0x8a5a4a), rgb(0xfff2e4), smoothstep(-0.2, 0.9, d.y - 0.4 * d.x)) * 0.75; }
// the sun comes through a window with bars
Lamp lamp(int i) { return Lamp(normalize(vec3(-0.85, 0.75, 0.85)), vec3(3.1, 2.55, 1.9), 0.03); }
vec3 picture(vec2 at) { return photograph(vec3(0.3, 2.0, 8.6), vec3(0.08, 1.22, 0.0), 3.55, 0.06, at); }
