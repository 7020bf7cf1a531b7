// White walls, a blue door and the sea.
#define STRIDE 0.85
#define REACH 70.0
#define BOUNCES 3
#define LAMPS 1
#include "trace.glsl"

float map(vec3 p) {
  nothing();
  float step_ = floor(p.z * 1.5);
  float stairs = p.y - min(-step_ * 0.30, 3.0);
  float next = max(p.y - min(-(step_ - 1.0) * 0.30, 3.0), (fract(p.z * 1.5)) / 1.5);
  put(max(min(stairs, next) * 0.7, abs(p.x) - 1.3), 1);
  put(box(p - vec3(-2.3, 1.0, -2.0), vec3(1.05, 3.6, 6.0), 0.12), 2);
  put(box(p - vec3(2.6, -0.6, -2.6), vec3(1.35, 3.1, 2.7), 0.12), 2);
  put(box(p - vec3(1.55, 0.0, 2.2), vec3(0.28, 1.0, 2.3), 0.14), 2);
  put(length((p - vec3(2.7, 2.45, -2.8)) * vec3(1, 1, 1)) - 1.12, 3);
  put(cylinder(p - vec3(2.7, 3.68, -2.8), 0.10, 0.24, 0.03), 2);
  float door = box(p - vec3(-1.24, 0.75, -0.55), vec3(0.06, 0.95, 0.42), 0.02);
  door = min(door, max(length(p.yz - vec2(1.70, -0.55)) - 0.42, abs(p.x + 1.24) - 0.06));
  put(door, 4);
  vec3 pot = p - vec3(-0.92, -0.02, 0.72);
  put(max(cone(pot, vec3(0, 0.0, 0), vec3(0, 0.32, 0), 0.17, 0.24), pot.y - 0.36), 5);
  vec3 f = p - vec3(-0.95, 0.75, 0.70);
  if (length(f) < 1.1) put((length(f * vec3(1, 0.85, 1)) - 0.46 - 0.20 * noise(f * 6.5) + 0.08 * noise(f * 17.0)) * 0.55, 6);
  else put(length(f) - 0.8, 6);
  vec3 v = p - vec3(-1.25, 4.35, 1.2); // it climbs over the wall
  if (length(v * vec3(1, 1, 0.55)) < 1.5) put((length(v * vec3(1.3, 1.1, 0.55)) - 0.62 - 0.35 * noise(v * 4.5) + 0.10 * noise(v * 15.0)) * 0.5, 6);
  else put(length(v * vec3(1, 1, 0.55)) - 1.2, 6);
  return nearest;
}
Matter matter(vec3 p, vec3 normal) {
  if (part == 1) {
    float edge = smoothstep(0.10, 0.06, fract(p.z * 1.5 + 0.001)) * step(0.5, normal.y);
    return plain(mix(rgb(0xd8d4d0) * (0.82 + 0.2 * clouds(p * 5.0, 4)), rgb(0xfaf8f4), edge));
  }
  if (part == 2) return plain(rgb(0xf7f4ee) * (0.95 + 0.06 * clouds(p * 3.0, 4)));
  if (part == 3) return glazed(rgb(0x2468b0), 0.04, 0.4);
  if (part == 4) return glazed(rgb(0x1f5fa0) * mix(0.65, 1.0, smoothstep(0.04, 0.08, abs(fract(p.z * 4.8) - 0.5))), 0.04, 0.4);
  if (part == 5) return plain(rgb(0xc86a42));
  float bloom = noise(p * 13.0) + 0.3 * noise(p * 30.0);
  return plain(mix(rgb(0x3a7a34), rgb(0xe0307a), smoothstep(0.42, 0.55, bloom)));
}
vec3 sky(vec3 d) {
  vec3 c = mix(rgb(0xbfdcf0), rgb(0x3a80c8), smoothstep(0.0, 0.5, d.y)) * 1.05;
  if (d.y < 0.02) {
    float way = 1.0 / (0.03 - d.y);
    c = mix(rgb(0x2f80b0), rgb(0x0e4a86), smoothstep(0.0, 0.15, -d.y)) * (0.85 + 0.3 * noise(vec2(d.x * way * 5.0, way * 9.0)));
  }
  float puff = clouds(d.xy * vec2(4.0, 11.0) + 3.0, 5);
  return mix(c, vec3(1.05), smoothstep(0.56, 0.8, puff) * smoothstep(0.02, 0.1, d.y) * 0.7);
}
Lamp lamp(int i) { return Lamp(normalize(vec3(0.75, 0.95, 0.55)), vec3(3.6, 3.2, 2.65), 0.012); }
vec3 picture(vec2 at) { return photograph(vec3(0.85, 1.9, 6.0), vec3(-0.25, 1.75, -2.0), 1.75, 0.0, at); }
