#define STRIDE 0.85
#define REACH 14.0
#define BOUNCES 3
#define LAMPS 1
#include "trace.glsl"

vec3 fruit(float i) { return vec3(mod(i, 3.0) * 1.25 - 1.25 + 0.12 * sin(i * 5.0), 0.0, floor(i / 3.0) * 1.22 - 1.6 + 0.12 * cos(i * 7.0)); }
float size_(float i) { return mod(i, 3.0) == 1.0 ? 0.60 : mod(i, 2.0) < 0.5 ? 0.54 : 0.47; }
float map(vec3 p) {
  nothing();
  put(p.y, 100);
  for (float i = 0.0; i < 12.0; i++) {
    vec3 c = fruit(i);
    float r = size_(i);
    if (length(p.xz - c.xz) > r + 0.2) { put(length(p.xz - c.xz) - r - 0.05, 100); continue; }
    if (mod(i * 7.0, 5.0) < 2.6) put(cylinder(p - c - vec3(0, 0.08, 0), r, 0.08, 0.04), int(i)); // a slice
    else put(length((p - c - vec3(0, r * 0.92, 0)) * vec3(1, 1.06, 1)) - r + 0.006 * noise(p * 34.0), 20 + int(i));
  }
  vec3 l = p - vec3(0.42, 0.16, -0.98);
  for (float k = 0.0; k < 3.0; k++) {
    vec3 q = l - vec3(0.5 * k - 0.2, 0.05 * k, 0.9 * k);
    q.xz = turned(0.8 + 1.9 * k) * q.xz;
    q.y += 0.6 * q.x * q.x - 0.10 * q.z * q.z;
    put(max(abs(q.y) - 0.008, length(vec2(abs(q.x) + 0.20, q.z)) - 0.36) * 0.6, 50);
  }
  return nearest;
}
Matter matter(vec3 p, vec3 normal) {
  if (part == 100) return plain(rgb(0xf0b8a0) * (0.97 + 0.06 * noise(p * 40.0)));
  if (part == 50) return glazed(mix(rgb(0x2f6a34), rgb(0x5a9a48), noise(p * 9.0)), 0.05, 0.25);
  float i = float(part % 20);
  float kind = mod(i, 3.0);
  vec3 peel = kind == 1.0 ? rgb(0xf07a3a) : kind == 0.0 ? rgb(0xf5a21c) : i > 6.0 ? rgb(0x9ac43a) : rgb(0xf7d23a);
  vec3 flesh = kind == 1.0 ? rgb(0xf0584a) : kind == 0.0 ? rgb(0xff9a1c) : i > 6.0 ? rgb(0xc8e06a) : rgb(0xffe26a);
  if (part >= 20) return glazed(peel * (0.9 + 0.15 * noise(p * 12.0)), 0.045, 0.36);
  vec3 c = fruit(i);
  vec2 q = (p.xz - c.xz) / size_(i);
  float r = length(q), a = atan(q.x, q.y) * 10.0 / (2.0 * PI) + i * 0.3, f = abs(fract(a) - 0.5);
  float wedge = (0.5 - f) * r * 0.63;
  float inside = min(wedge - 0.018, min(0.84 - r, r - 0.08));
  float drops = noise(vec2(fract(a) * 9.0, r * 5.0) + floor(a) * 7.0);
  vec3 m = mix(rgb(0xfff3dc), flesh * (0.78 + 0.4 * drops), smoothstep(0.0, 0.025, inside));
  if (normal.y < 0.7 || r > 0.955) m = peel;
  Matter out_ = glazed(m, 0.05, inside > 0.0 ? 0.14 : 0.4);
  out_.under = vec3(0.15, 0.1, 0.05);
  return out_;
}
vec3 sky(vec3 d) { return mix(rgb(0x9a7a74), rgb(0xfffaf2), smoothstep(-0.2, 0.9, d.y)) * 0.72 + 3.0 * smoothstep(0.2, 0.1, abs(d.x + 0.5)) * smoothstep(0.25, 0.15, abs(d.z + 0.2)); }
Lamp lamp(int i) { return Lamp(normalize(vec3(-0.9, 0.85, -0.55)), vec3(3.0, 2.7, 2.25), 0.035); }
vec3 picture(vec2 at) { return photograph(vec3(0.0, 7.6, 0.9), vec3(0.0, 0.1, 0.2), 4.6, 0.0, at); }
