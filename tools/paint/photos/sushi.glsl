#define STRIDE 0.8
#define REACH 14.0
#define BOUNCES 3
#define LAMPS 1
#include "trace.glsl"

void nigiri(vec3 p, int i) {
  if (length(p) > 1.1) { put(length(p) - 0.95, 0); return; }
  float bed = box(p - vec3(0, 0.20, 0), vec3(0.25, 0.19, 0.56), 0.17);
  put(bed - 0.02 + 0.030 * noise(p * vec3(24.0, 24.0, 16.0)), 2);
  vec3 q = p - vec3(0, 0.44, 0);
  q.y += 0.22 * q.z * q.z + 0.75 * q.x * q.x;
  put(box(q, vec3(0.32, 0.085, 0.72), 0.07) * 0.75, 10 + i);
  if (i == 2) put(box(p - vec3(0, 0.26, 0), vec3(0.335, 0.32, 0.09), 0.15) * 0.9, 3);
}
void roll(vec3 p, int i) {
  if (length(p) > 0.8) { put(length(p) - 0.62, 0); return; }
  float r = length(p.xz);
  put(max(r - 0.36, abs(p.y - 0.26) - 0.25) - 0.012, 3);
  put(max(r - 0.335, abs(p.y - 0.26) - 0.265) - 0.012 + 0.020 * noise(p * 26.0), 2);
  put(box(vec3(p.x - 0.03, p.y - 0.26, p.z), vec3(0.15, 0.275, 0.13), 0.05) - 0.01, 20 + i);
}
float map(vec3 p) {
  nothing();
  put(p.y, 1);
  put(box(p - vec3(0, 0.06, 0), vec3(2.15, 0.07, 1.55), 0.05) + 0.012 * clouds(p * 3.0, 4), 4);
  vec3 q = p - vec3(0, 0.13, 0);
  q.xz = turned(0.28) * q.xz;
  for (int i = 0; i < 3; i++) nigiri(q - vec3(-1.25 + 0.92 * float(i), 0.0, -0.38), i);
  for (int i = 0; i < 3; i++) roll(q - vec3(-1.15 + 0.86 * float(i), 0.0, 0.84 - 0.02 * float(i)), i);
  vec3 w = q - vec3(1.50, 0.12, -0.20);
  put(ellipsoid(w, vec3(0.21, 0.17, 0.21)) + 0.02 * noise(w * 14.0), 5);
  vec3 g = q - vec3(1.48, 0.02, 0.62);
  for (float k = 0.0; k < 3.0; k++) {
    vec3 s = g - vec3(0.06 * k, 0.05 + 0.055 * k, 0.10 * k - 0.1);
    s.y += 0.35 * s.x * s.x - 0.1 * sin(s.z * 9.0 + k);
    put((max(length(s.xz * vec2(1, 1.3)) - 0.27, abs(s.y) - 0.012) - 0.01) * 0.7, 6);
  }
  vec3 c = p - vec3(0.1, 0.22, 1.95);
  c.xz = turned(-0.10) * c.xz;
  put(min(cone(c, vec3(-2.4, 0, 0), vec3(2.1, 0, 0.02), 0.030, 0.052), cone(c, vec3(-2.4, 0, 0.16), vec3(2.1, 0, 0.20), 0.030, 0.052)), 7);
  return nearest;
}
Matter matter(vec3 p, vec3 normal) {
  vec3 q = p;
  q.xz = turned(0.28) * q.xz;
  if (part == 1) return glazed(wood(p.zx * 0.8 + 1.0, rgb(0x2c1d15), rgb(0x5c4030)), 0.03, 0.5);
  if (part == 2) { Matter m = glazed(rgb(0xf6f1e6), 0.04, 0.35); m.under = vec3(0.15); return m; }
  if (part == 3) return glazed(rgb(0x12201a) * (0.7 + 0.6 * noise(p * 50.0)), 0.05, 0.35);
  if (part == 4) return glazed(rgb(0x24262a) * (0.7 + 0.6 * clouds(p * 7.0, 4)), 0.04, 0.5);
  if (part == 5) return plain(rgb(0x9ac05a));
  if (part == 6) return glazed(rgb(0xf4b0a0), 0.05, 0.25);
  if (part == 7) return glazed(rgb(0x7a2a20), 0.05, 0.2);
  vec3 c;
  if (part >= 20) c = part == 21 ? rgb(0x9ac84a) : rgb(0xf4682c);
  else if (part == 11) c = mix(rgb(0xb01c30), rgb(0xe05a60), 0.5 * noise(q * vec3(6.0, 2.0, 22.0)));
  else if (part == 12) c = rgb(0xf6c83a);
  else { // salmon and its lines
    float line = abs(fract((q.z + 0.9 * abs(q.x + 1.25) + 0.03 * sin(q.x * 9.0)) * 5.5) - 0.5);
    c = mix(rgb(0xffd2b0), rgb(0xf5743a), smoothstep(0.04, 0.16, line));
  }
  Matter m = glazed(c, 0.05, 0.22);
  m.under = vec3(0.2, 0.1, 0.08);
  return m;
}
vec3 sky(vec3 d) { return mix(rgb(0x14120f), rgb(0x7a828c), smoothstep(-0.2, 0.9, d.y)) * 0.8 + 4.5 * rgb(0xfff2e0) * smoothstep(0.3, 0.2, abs(d.x + 0.45)) * smoothstep(0.3, 0.2, abs(d.z + 0.45)) * step(0.0, d.y); }
Lamp lamp(int i) { return Lamp(normalize(vec3(-0.7, 0.9, -0.6)), vec3(2.9, 2.6, 2.2), 0.14); }
vec3 picture(vec2 at) { return photograph(vec3(0.2, 4.7, 4.6), vec3(0.0, 0.20, 0.34), 3.2, 0.05, at); }
