// Gold and black spheres under a soft lamp.
#define STRIDE 1.0
#define REACH 16.0
#define BOUNCES 4
#define LAMPS 1
#include "trace.glsl"

float map(vec3 p) {
  nothing();
  put(p.y, 0);
  for (float z = -5.0; z <= 3.0; z++)
    for (float x = -3.0; x <= 3.0; x++) {
      float r = 0.20 + 0.30 * hash(vec2(x * 3.0, z));
      vec2 c = vec2(x, z) * 0.95 + 0.35 * (hash2(vec2(x, z) + 4.0) - 0.5);
      if (hash(vec2(x, z) + 9.0) > 0.12) put(length(p - vec3(c.x, r, c.y)) - r, 1 + int(hash(vec2(z, x * 7.0)) * 4.0));
    }
  return nearest;
}
Matter matter(vec3 p, vec3 normal) {
  if (part == 0) return glazed(rgb(0x0e0d10), 0.06, 0.16);
  if (part == 1) return glazed(rgb(0x0a0a0c), 0.08, 0.05);
  if (part == 2) return glazed(vec3(1.0, 0.66, 0.27), 0.82, 0.12);
  if (part == 3) return glazed(vec3(0.95, 0.58, 0.22), 0.75, 0.42);
  return glazed(rgb(0xe8e0d4), 0.05, 0.25);
}
vec3 sky(vec3 d) { return rgb(0x14131a) + 5.5 * rgb(0xffe8c8) * smoothstep(0.35, 0.25, abs(d.x + 0.35)) * smoothstep(0.25, 0.15, abs(d.y - 0.7)) * step(d.z, 0.3) + 1.2 * rgb(0x5a78b0) * smoothstep(0.2, 0.9, d.x) * smoothstep(0.0, 0.4, d.y); }
Lamp lamp(int i) { return Lamp(normalize(vec3(-0.5, 0.9, -0.3)), vec3(1.7, 1.4, 1.05), 0.25); }
vec3 picture(vec2 at) { return photograph(vec3(0.4, 4.4, 5.2), vec3(0.0, 0.25, 0.0), 3.0, 0.16, at); }
