// A young dog that has heard its name.
#define STRIDE 0.75
#define REACH 14.0
#define BOUNCES 2
#define LAMPS 2
#include "trace.glsl"

vec3 inHead(vec3 p) {
  p -= vec3(0, 0.55, 0.2);
  p.xy = turned(0.22) * p.xy;
  p.yz = turned(-0.10) * p.yz;
  return p;
}
float map(vec3 p) {
  nothing();
  if (length(p - vec3(0, -0.2, 0)) > 2.6) return min(nearest, length(p - vec3(0, -0.2, 0)) - 2.3);
  vec3 h = inHead(p), q = vec3(abs(h.x), h.yz);
  float d = ellipsoid(h - vec3(0, 0.12, -0.05), vec3(0.80, 0.72, 0.74));
  d = smoothMin(d, ellipsoid(q - vec3(0.20, -0.34, 0.52), vec3(0.30, 0.24, 0.36)), 0.18); // muzzle
  d = smoothMin(d, ellipsoid(h - vec3(0, -0.50, 0.42), vec3(0.26, 0.13, 0.34)), 0.08);
  d = smoothMin(d, ellipsoid(h - vec3(0, -0.08, 0.62), vec3(0.16, 0.22, 0.22)), 0.2);
  d = smoothMax(d, -ellipsoid(q - vec3(0.30, 0.08, 0.76), vec3(0.14, 0.12, 0.13)), 0.10);
  d += 0.03 * exp(-square(h.x / 0.018)) * smoothstep(-0.24, -0.32, h.y) * smoothstep(0.5, 0.7, h.z);
  d += 0.03 * exp(-square((h.y + 0.46 - 0.55 * q.x * q.x) / 0.020)) * smoothstep(0.2, 0.4, h.z) * smoothstep(0.5, 0.35, q.x);
  vec3 e = q - vec3(0.72, 0.10, -0.10); // hanging ears
  e.xy = turned(-0.28) * e.xy;
  float ear = ellipsoid(e - vec3(0.06, -0.16, 0.06 + 0.10 * e.y), vec3(0.13, 0.56, 0.34));
  float neck = smoothMin(cone(p, vec3(0, 0.1, -0.05), vec3(0, -1.2, -0.15), 0.58, 0.74), ellipsoid(p - vec3(0, -1.7, -0.1), vec3(1.05, 1.0, 0.85)), 0.3);
  float fur = 0.014 * noise(h * vec3(30.0, 14.0, 30.0)) + 0.010 * noise(h * vec3(70.0, 34.0, 70.0));
  put(smoothMin(smoothMin(d, neck, 0.16), ear, 0.05) + fur, 1);
  put(length(q - vec3(0.29, 0.06, 0.555)) - 0.135, 2);
  put(smoothMin(ellipsoid(h - vec3(0, -0.17, 0.88), vec3(0.165, 0.105, 0.10)), length(h - vec3(0, -0.23, 0.88)) - 0.07, 0.05), 3);
  vec3 t = h - vec3(0.05, -0.58, 0.74);
  t.y += 0.35 * t.z * t.z;
  put(ellipsoid(t, vec3(0.13, 0.045, 0.22)) + 0.01 * exp(-square(t.x / 0.015)), 4);
  vec3 c = p - vec3(0, -0.52, -0.02);
  c.yz = turned(0.22) * c.yz;
  put((length(vec2(length(c.xz) - 0.74, c.y * 0.55)) - 0.055) * 0.9, 5);
  put(max(length(p.xy - vec2(0, -0.82)) - 0.13, abs(p.z - 0.72) - 0.02) - 0.01, 6);
  return nearest;
}
Matter matter(vec3 p, vec3 normal) {
  vec3 h = inHead(p), q = vec3(abs(h.x), h.yz);
  if (part == 2) {
    float r = length(q.xy - vec2(0.275, 0.07));
    return glazed(mix(rgb(0x0a0706), rgb(0x5a3014), smoothstep(0.055, 0.075, r) * smoothstep(0.12, 0.09, r)), 0.06, 0.06);
  }
  if (part == 3) return glazed(rgb(0x1a1412), 0.06, 0.28);
  if (part == 4) return glazed(rgb(0xe87a80), 0.05, 0.25);
  if (part == 5) return glazed(rgb(0x1f5f6a), 0.04, 0.4);
  if (part == 6) return glazed(vec3(1.0, 0.68, 0.3), 0.75, 0.25);
  vec3 c = mix(rgb(0xc07a3a), rgb(0xe8b070), 0.5 + 0.5 * noise(h * 5.0));
  float blaze = smoothstep(0.16 + 0.06 * noise(h * 9.0), 0.08, abs(h.x) - 0.25 * max(-h.y - 0.02, 0.0)) * step(0.0, h.z);
  float muzzle = smoothstep(0.02, -0.12, h.y + 0.10 + 0.07 * noise(h * 8.0)) * smoothstep(0.2, 0.42, h.z);
  float bib = smoothstep(0.62, 0.42, abs(p.x) + 0.12 * noise(p * 6.0)) * smoothstep(-0.4, -0.6, p.y) * step(0.0, p.z);
  c = mix(c, rgb(0xfbf2e4), clamp(max(max(blaze, muzzle), bib), 0.0, 1.0));
  if (q.x > 0.68 && h.y < 0.45) c *= 0.62;
  Matter m = plain(c * (0.8 + 0.35 * noise(h * vec3(60.0, 26.0, 60.0))));
  m.under = vec3(0.28, 0.2, 0.14);
  return m;
}
vec3 sky(vec3 d) { return mix(rgb(0x3a5a3a), rgb(0xfff4e0), smoothstep(-0.3, 0.9, d.y)) * 0.65 + 6.0 * smoothstep(0.22, 0.16, abs(d.x + 0.45)) * smoothstep(0.22, 0.16, abs(d.y - 0.45)) * step(0.0, d.z); }
Lamp lamp(int i) {
  if (i == 0) return Lamp(normalize(vec3(-0.7, 0.7, 0.7)), vec3(1.7, 1.5, 1.25), 0.25);
  return Lamp(normalize(vec3(0.8, 0.6, -0.6)), vec3(3.6, 2.6, 1.4), 0.15);
}
vec3 garden(vec2 at) {
  vec3 c = mix(rgb(0x2c5a2a), rgb(0xb8c860), smoothstep(-1.0, 1.2, at.y + 0.5 * at.x)) * 0.75;
  for (float i = 0.0; i < 46.0; i++) {
    vec2 p = vec2(hash(i * 1.3) * 2.6 - 1.3, hash(i * 2.9 + 2.0) * 3.0 - 1.3);
    float d = length(at - p) / (0.08 + 0.15 * hash(i + 5.0));
    c += mix(rgb(0x6a9a3a), rgb(0xffe080), hash(i + 9.0)) * 0.22 * smoothstep(1.0, 0.88, d) * (0.6 + 0.4 * smoothstep(0.5, 0.95, d)) * smoothstep(-1.2, 0.8, p.y);
  }
  return c;
}
vec3 picture(vec2 at) {
  vec3 eye = vec3(0, 0.1, 9.0), towards = normalize(vec3(at * 1.52 + vec2(0, -0.08), -9.0));
  return trace(eye + towards * 5.5, towards, garden(at));
}
