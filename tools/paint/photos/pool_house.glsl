// A pink wall, a round opening, and water.
#define STRIDE 0.85
#define REACH 50.0
#define BOUNCES 3
#define LAMPS 1
#include "trace.glsl"

float map(vec3 p) {
  nothing();
  float pool = box(p.xz - vec2(0.4, 1.6), vec2(2.6, 2.4), 0.02);
  put(max(p.y, -pool), 0);
  put(max(p.y + 0.16, pool), 1);
  float wall = max(abs(p.z + 2.6) - 0.22, p.y - 3.5);
  put(max(wall, 1.35 - length(p.xy - vec2(1.15, 1.75))), 2);
  put(box(p - vec3(-3.3, 1.2, 0.4), vec3(0.22, 3.1, 3.4), 0.0), 3);
  for (float i = 0.0; i < 5.0; i++) put(box(p - vec3(-2.75, 0.14 + 0.28 * i, -0.35 - 0.48 * i), vec3(0.55, 0.14, 0.26), 0.0), 4);
  put(box(p - vec3(1.4, 3.62, -2.2), vec3(4.5, 0.12, 1.3), 0.0), 5);
  vec3 b = p - vec3(1.7, -0.05, 2.0); // a ring floats
  put(torus(b, 0.42, 0.14), 6);
  vec3 t = p - vec3(2.3, 0, -5.2); // a palm behind
  put(cone(t, vec3(0, 0, 0), vec3(-0.35, 3.0, 0), 0.15, 0.09) + 0.02 * sin(t.y * 22.0), 7);
  vec3 c = t - vec3(-0.35, 3.05, 0);
  for (float i = 0.0; i < 9.0; i++) {
    vec3 l = c;
    l.xz = turned(i * 0.698 + 0.2) * l.xz;
    float x = clamp(l.x, 0.0, 1.75);
    float sag = 0.45 * x - 0.52 * x * x;
    float wide = 0.30 * sin(clamp(x / 1.75, 0.0, 1.0) * 2.9 + 0.15);
    put((max(abs(l.y - sag + 0.6 * abs(l.z)) - 0.02, max(abs(l.z) - wide * (0.72 + 0.28 * step(0.4, fract(x * 9.0))), abs(l.x - 0.87) - 0.87))) * 0.55, 8);
  }
  return nearest;
}
Matter matter(vec3 p, vec3 normal) {
  float rough = clouds(p * 1.8, 5);
  if (part == 0) return plain(rgb(0xe8c8a8) * (0.94 + 0.08 * rough) * mix(0.75, 1.0, smoothstep(0.0, 0.02, abs(fract(p.x * 0.8) - 0.5)) * smoothstep(0.0, 0.02, abs(fract(p.z * 0.8) - 0.5))));
  if (part == 1) {
    vec2 q = p.xz * 2.3 + 0.7 * vec2(noise(p.xz * 2.0), noise(p.xz * 2.0 + 7.0));
    float net = pow(1.0 - abs(noise(q * 1.4) * 2.0 - 1.0), 6.0) + pow(1.0 - abs(noise(q * 2.3 + 4.0) * 2.0 - 1.0), 6.0);
    return glazed(mix(rgb(0x1c8a9c), rgb(0x8ae0dc), clamp(net * 0.6, 0.0, 1.0)), 0.04, 0.06 + 0.06 * noise(p.xz * 6.0));
  }
  if (part == 2) return plain(rgb(0xe87a74) * (0.93 + 0.1 * rough));
  if (part == 3) return plain(rgb(0xf0b04a) * (0.93 + 0.1 * rough));
  if (part == 4) return plain(rgb(0xf4e2cc));
  if (part == 5) return plain(rgb(0xf0907a) * (0.93 + 0.1 * rough));
  if (part == 6) return glazed(fract(atan(p.x - 1.7, p.z - 2.0) / PI * 4.0) < 0.5 ? rgb(0xe84a3c) : rgb(0xfaf4ea), 0.05, 0.2);
  if (part == 7) return plain(rgb(0x9a7450));
  return plain(rgb(0x4a8a44));
}
vec3 sky(vec3 d) { return mix(rgb(0xbfe0ea), rgb(0x3f94c4), smoothstep(0.0, 0.6, d.y)); }
Lamp lamp(int i) { return Lamp(normalize(vec3(0.75, 0.85, 0.62)), vec3(3.5, 3.05, 2.45), 0.012); }
vec3 picture(vec2 at) { return photograph(vec3(0.2, 1.75, 9.0), vec3(0.05, 1.35, 0.0), 2.35, 0.0, at); }
