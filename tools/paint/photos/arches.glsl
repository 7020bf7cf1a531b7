// An arcade of clay in the late sun, the sea behind it.
#define STRIDE 0.9
#define REACH 60.0
#define BOUNCES 3
#define LAMPS 1
#include "trace.glsl"

float map(vec3 p) {
  nothing();
  float floor_ = p.y;
  put(floor_, 0);
  // walls with an arch in each bay
  vec3 q = p;
  q.z = mod(p.z, 3.0) - 1.5;
  float arch = min(length(vec2(q.z, max(p.y - 2.3, 0.0))) - 1.05, 9.0);
  float wall = max(abs(p.x - 2.2) - 0.35, -arch);
  wall = max(wall, p.y - 4.6);
  put(wall, 1);
  put(max(max(abs(p.x + 2.2) - 0.3, p.y - 4.6), -max(length(vec2(mod(p.z, 3.0) - 1.5, max(p.y - 2.6, 0.0))) - 0.45, 1.3 - p.y)), 1);
  put(box(p - vec3(0, 4.75, 0), vec3(2.6, 0.2, 60.0), 0.02), 1);
  float last = length(vec2(p.x, max(p.y - 2.4, 0.0))) - 1.25;
  put(max(abs(p.z + 13.0) - 0.4, -last), 1);
  return nearest;
}
Matter matter(vec3 p, vec3 normal) {
  float rough = clouds(p * 2.2, 5);
  if (part == 0) {
    vec2 t = p.xz * 1.25, f = abs(fract(t) - 0.5);
    vec3 c = mix(rgb(0xb5724a), rgb(0xd79a6c), hash(floor(t)) * 0.5 + rough * 0.5);
    return glazed(c * mix(1.0, 0.6, smoothstep(0.475, 0.49, max(f.x, f.y))), 0.04, 0.35);
  }
  return plain(mix(rgb(0xcf8259), rgb(0xeab48a), rough));
}
vec3 sky(vec3 d) {
  vec3 c = mix(rgb(0xffd9b0), rgb(0x6fa3c8), smoothstep(0.0, 0.45, d.y)) * 2.2;
  return d.y < 0.0 ? mix(rgb(0xcfe3e0), rgb(0x2b7f94), smoothstep(0.0, 0.1, -d.y)) : c;
}
Lamp lamp(int i) { return Lamp(normalize(vec3(0.95, 0.62, -0.40)), vec3(5.2, 3.7, 2.3), 0.02); }
vec3 picture(vec2 at) { return photograph(vec3(-0.5, 1.65, 6.0), vec3(0.05, 2.0, -6.0), 1.45, 0.0, at); }
