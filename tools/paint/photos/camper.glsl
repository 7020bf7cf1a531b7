// An old van at the edge of the desert, the day's last light on it.
#define STRIDE 0.8
#define REACH 60.0
#define BOUNCES 3
#define LAMPS 1
#include "trace.glsl"

vec3 inVan(vec3 p) {
  p -= vec3(0.2, 0, 0);
  p.xz = turned(0.55) * p.xz;
  return p;
}
float ground(vec2 p) { return 0.10 * clouds(p * 0.8, 3) + 0.02 * noise(p * 6.0) - 0.08; }
float map(vec3 p) {
  nothing();
  put((p.y - ground(p.xz)) * 0.8, 0);
  vec3 v = inVan(p);
  if (length(v - vec3(0, 1, 0)) > 3.2) put(length(v - vec3(0, 1, 0)) - 2.8, 0);
  else {
    vec3 q = v - vec3(0, 1.12, 0);
    q.z *= 1.0 + 0.10 * max(q.y, 0.0); // narrower at the roof
    float body = box(q, vec3(1.95, 0.80, 0.86), 0.30);
    float wheels = length(vec2(abs(v.x) - 1.18, v.y - 0.40)) - 0.44;
    body = smoothMax(body, -max(wheels, 0.35 - abs(v.z)), 0.03);
    float pane = 9.0;
    for (float i = -1.0; i <= 1.0; i++) pane = min(pane, box(vec2(v.x - i * 1.08 + 0.02, v.y - 1.46), vec2(0.44, 0.24), 0.08));
    float front = box(vec2(abs(v.z) - 0.36, v.y - 1.46), vec2(0.31, 0.25), 0.07);
    float glass = min(max(pane, 0.5 - abs(v.z)), max(front, 1.0 - abs(v.x)));
    put(body + 0.016 * smoothstep(0.02, -0.005, glass), glass < 0.0 ? 3 : v.y > 1.12 ? 1 : 2);
    put(max(abs(q.y) - 0.022, body - 0.022), 4);
    vec3 w = vec3(abs(v.x) - 1.18, v.y - 0.36, abs(v.z) - 0.74);
    put(length(vec2(max(length(w.xy) - 0.27, 0.0), max(abs(w.z) - 0.07, 0.0))) - 0.075, 5);
    put(max(length(w.xy) - 0.19, abs(w.z - 0.12) - 0.04), 4);
    vec3 l = vec3(v.x + 1.93, v.y - 0.86, abs(v.z) - 0.56);
    put(length(l * vec3(1.6, 1, 1)) - 0.15, 6);
    put(box(vec3(abs(v.x) - 2.0, v.y - 0.46, v.z), vec3(0.07, 0.08, 0.86), 0.05), 4);
    put(box(v - vec3(0.1, 2.06, 0), vec3(1.2, 0.03, 0.62), 0.02), 4);
    put(box(v - vec3(-0.3, 2.22, 0.1), vec3(0.42, 0.15, 0.28), 0.05), 7);
    put(box(v - vec3(0.55, 2.19, -0.05), vec3(0.32, 0.12, 0.36), 0.05), 8);
    vec3 s = v - vec3(0.25, 2.42, -0.34); // a board
    put(ellipsoid(s - vec3(0, 0.03 * s.x * s.x, 0), vec3(1.5, 0.05, 0.26)) * 0.8, 9);
  }
  for (float i = 0.0; i < 3.0; i++) { // cacti far off
    vec3 c = p - vec3(-4.6 + 5.6 * i, 0, -7.0 - 3.0 * i);
    float d = capsule(c, vec3(0), vec3(0, 2.2 + 0.5 * i, 0), 0.24);
    d = smoothMin(d, capsule(c, vec3(0, 1.1, 0), vec3(0.75, 1.2, 0), 0.16), 0.1);
    d = smoothMin(d, capsule(c, vec3(0.75, 1.2, 0), vec3(0.75, 1.9, 0), 0.16), 0.1);
    put(smoothMin(d, capsule(c, vec3(-0.6, 1.5, 0), vec3(-0.6, 2.1, 0), 0.14), 0.1), 10);
  }
  return nearest;
}
Matter matter(vec3 p, vec3 normal) {
  vec3 v = inVan(p);
  if (part == 0) return plain(mix(rgb(0xb8683c), rgb(0xe0a070), clouds(p.xz * 1.6, 5)));
  if (part == 1) return glazed(rgb(0xf6ead2), 0.05, 0.18);
  if (part == 2) return glazed(rgb(0x2f8a8a), 0.05, 0.16);
  if (part == 3) return glazed(rgb(0x14181c), 0.10, 0.04);
  if (part == 4) return glazed(vec3(0.85, 0.82, 0.76), 0.6, 0.22);
  if (part == 5) return plain(rgb(0x16140f));
  if (part == 6) return Matter(vec3(0.9), 0.05, 0.1, vec3(2.2, 1.6, 0.8), vec3(0));
  if (part == 7) return plain(rgb(0x7a4426));
  if (part == 8) return plain(rgb(0xc8a03c));
  if (part == 9) return glazed(abs(v.z + 0.34) < 0.05 ? rgb(0xe0502c) : rgb(0xf4ecd8), 0.05, 0.2);
  return plain(rgb(0x4a5a34));
}
vec3 sky(vec3 d) {
  vec3 c = mix(rgb(0xffb070) * 1.25, rgb(0xc8788c), smoothstep(0.0, 0.22, d.y));
  c = mix(c, rgb(0x3a4a8a), smoothstep(0.15, 0.8, d.y));
  float mesa = 0.055 + 0.075 * smoothstep(0.35, 0.45, noise(d.x * 3.5 + 7.0)) + 0.02 * smoothstep(0.4, 0.5, noise(d.x * 9.0)) + 0.004 * noise(d.x * 60.0);
  if (d.z < 0.0 && d.y < mesa) c = mix(rgb(0xc8684c), rgb(0xe8a078), smoothstep(0.08, 0.0, d.y)) * (0.85 + 0.2 * noise(vec2(d.x * 4.0, d.y * 140.0)));
  float cloud = clouds(vec2(d.x * 2.0, d.y * 9.0) + 1.0, 6);
  return mix(c, rgb(0xffa890) * 1.1, smoothstep(0.5, 0.75, cloud) * 0.6 * smoothstep(0.08, 0.2, d.y));
}
Lamp lamp(int i) { return Lamp(normalize(vec3(-0.85, 0.36, 0.62)), vec3(4.2, 2.7, 1.5), 0.03); }
vec3 picture(vec2 at) { return photograph(vec3(-0.8, 1.5, 9.5), vec3(0.05, 1.35, 0.0), 2.75, 0.0, at); }
