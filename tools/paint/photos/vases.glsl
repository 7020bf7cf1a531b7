#define STRIDE 0.75
#define REACH 18.0
#define BOUNCES 3
#define LAMPS 1
#include "trace.glsl"

float map(vec3 p) {
  nothing();
  put(p.y, 0);
  put(p.z + 1.5, 1);
  vec3 q = p - vec3(-0.85, 0, 0); // tall, narrow neck
  float y = q.y, r = length(q.xz);
  float d = smoothMin(ellipsoid(q - vec3(0, 0.62, 0), vec3(0.52, 0.66, 0.52)), max(r - 0.13 - 0.10 * square(max(y - 1.25, 0.0) * 2.2), abs(y - 1.25) - 0.38), 0.18);
  put(max(max(d, -y + 0.01), -max(r - 0.09, 1.3 - y)) + 0.006 * sin(y * 70.0), 2);
  q = p - vec3(0.35, 0.36, 0.55); // a bowl
  d = max(abs(length(q) - 0.50) - 0.022, q.y - 0.12);
  put(smoothMin(max(d, -0.36 - q.y), cylinder(q + vec3(0, 0.33, 0), 0.22, 0.04, 0.02), 0.05), 3);
  q = p - vec3(1.15, 0.78, -0.30); // a ring that stands
  put(length(vec2(length(q.xy) - 0.56, q.z)) - 0.205, 4);
  for (float i = 0.0; i < 9.0; i++) { // dry grass with plumes
    float a = (i - 4.0) * 0.13 + 0.04 * sin(i * 5.0), long_ = 1.75 + 0.5 * hash(i);
    vec3 s = p - vec3(-0.85, 1.45, 0);
    s.xy = turned(-a) * s.xy;
    s.yz = turned(0.12 * sin(i * 2.7)) * s.yz;
    s.x -= 0.06 * s.y * s.y * sign(a + 0.01);
    put(max(length(s.xz) - 0.010, max(-s.y, s.y - long_)) * 0.8, 5);
    float plume = ellipsoid(s - vec3(0, long_ - 0.28, 0), vec3(0.085, 0.42, 0.085));
    put(plume > 0.12 ? plume * 0.8 : (plume + 0.05 * noise(s * vec3(34.0, 13.0, 34.0)) + 0.02 * noise(s * 90.0)) * 0.5, 6);
  }
  return nearest;
}
Matter matter(vec3 p, vec3 normal) {
  if (part == 0) return plain(rgb(0xd8b89c) * (0.96 + 0.06 * noise(p * 30.0)));
  if (part == 1) return plain(rgb(0xcf9a7c) * (0.92 + 0.12 * clouds(p * 2.5, 5)));
  if (part == 2) return plain(rgb(0xf0e4d4) * (0.94 + 0.1 * noise(p * 34.0)));
  if (part == 3) return glazed(mix(rgb(0x2c4a50), rgb(0x6a9490), smoothstep(0.1, 0.45, p.y + 0.05 * noise(p * 12.0))), 0.05, 0.25);
  if (part == 4) return plain(rgb(0xa85438) * (0.92 + 0.14 * noise(p * 26.0)));
  Matter m = plain(mix(rgb(0xd8b480), rgb(0xf4dfba), noise(p * 20.0)));
  m.under = vec3(0.3, 0.22, 0.12);
  return m;
}
vec3 sky(vec3 d) { return mix(rgb(0x8a6450), rgb(0xfff2e2), smoothstep(-0.2, 0.9, d.y - 0.3 * d.x)) * 0.62; }
// the evening sun, through the bars of a window
Lamp lamp(int i) { return Lamp(normalize(vec3(-0.95, 0.60, 0.72)), vec3(3.8, 2.8, 1.85), 0.03); }
vec3 picture(vec2 at) { return photograph(vec3(0.2, 1.9, 9.5), vec3(0.05, 1.62, 0.0), 3.9, 0.0, at); }
