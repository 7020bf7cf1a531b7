#define STRIDE 0.8
#define REACH 14.0
#define BOUNCES 3
#define LAMPS 1
#include "trace.glsl"

float white(vec2 p) { // its edge
  float a = atan(p.x, p.y);
  return length(p) - 0.86 - 0.10 * sin(a * 3.0 + 1.0) - 0.05 * sin(a * 7.0) - 0.05 * noise(p * 6.0);
}
float map(vec3 p) {
  nothing();
  put(p.y, 1);
  float r = length(p.xz);
  float pan = max(r - 1.75 - 0.25 * p.y, abs(p.y - 0.28) - 0.26);
  pan = smoothMax(pan, -max(r - 1.66 - 0.25 * p.y, 0.10 - p.y), 0.05) * 0.9;
  put(pan, 2);
  vec3 h = p - vec3(1.55, 0.42, -1.25);
  h.xz = turned(0.68) * h.xz;
  put(box(h - vec3(1.2, 0.06, 0), vec3(1.2, 0.05, 0.14), 0.05), 3);
  vec2 egg = p.xz - vec2(-0.08, 0.10);
  float edge = white(egg);
  float high = 0.14 + 0.07 * smoothstep(0.0, -0.25, edge) + 0.06 * exp(-dot(egg, egg) * 4.0) + 0.015 * noise(p.xz * 7.0);
  put(smoothMax(edge * 0.7, p.y - high, 0.06) * 0.8, 4);
  put(ellipsoid(p - vec3(0.02, 0.24, 0.05), vec3(0.36, 0.20, 0.36)), 5);
  for (float i = 0.0; i < 5.0; i++) { // basil
    vec3 b = p - vec3(0.75 + 0.30 * sin(i * 2.5), 0.24 + 0.02 * i, 0.62 + 0.28 * cos(i * 2.5));
    b.xz = turned(i * 1.3) * b.xz;
    b.y += 0.5 * b.x * b.x - 0.25 * b.z * b.z;
    put(ellipsoid(b, vec3(0.13, 0.016, 0.22)) * 0.7, 6);
  }
  return nearest;
}
Matter matter(vec3 p, vec3 normal) {
  if (part == 1) {
    vec2 q = turned(0.5) * p.xz;
    float check = smoothstep(0.45, 0.55, fract(q.x * 1.1)) * 0.5 + smoothstep(0.45, 0.55, fract(q.y * 1.1)) * 0.5;
    float weave = 0.9 + 0.1 * sin(q.x * 190.0) * sin(q.y * 190.0);
    return plain(mix(rgb(0xefe6d8), rgb(0x6c8a96), check) * weave);
  }
  if (part == 2) return glazed(rgb(0x17181a), 0.06, 0.32);
  if (part == 3) return glazed(wood(p.zx, rgb(0x7a4a2a), rgb(0xb9804f)), 0.04, 0.4);
  if (part == 5) {
    Matter m = glazed(mix(rgb(0xff9d12), rgb(0xffb733), noise(p * 3.0)), 0.05, 0.14);
    m.under = vec3(0.3, 0.15, 0.0);
    return m;
  }
  if (part == 6) return glazed(rgb(0x3f7a2c) * (0.8 + 0.4 * noise(p * 20.0)), 0.05, 0.3);
  float edge = white(p.xz - vec2(-0.08, 0.10));
  vec3 c = mix(rgb(0xfbf6ec), rgb(0xb8712c), smoothstep(-0.07, 0.02, edge + 0.06 * noise(p.xz * 14.0)) * 0.9);
  c = mix(c, rgb(0x241a14), step(0.955, hash(floor(p.xz * 30.0))) * smoothstep(0.3, 0.2, length(fract(p.xz * 30.0) - 0.5)));
  Matter m = glazed(c, 0.04, 0.25);
  m.under = vec3(0.1);
  return m;
}
vec3 sky(vec3 d) { return mix(rgb(0x5c5048), rgb(0xf4f6ff), smoothstep(-0.2, 0.9, d.y)) * 0.7 + 4.0 * smoothstep(0.2, 0.1, abs(d.x + 0.5)) * smoothstep(0.25, 0.15, abs(d.z + 0.3)); }
Lamp lamp(int i) { return Lamp(normalize(vec3(-1.0, 0.95, -0.5)), vec3(2.8, 2.45, 2.0), 0.06); }
vec3 picture(vec2 at) { return photograph(vec3(0.2, 7.0, 2.0), vec3(0.12, 0.1, 0.0), 3.5, 0.05, at); }
