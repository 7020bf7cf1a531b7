// A ginger cat asleep on a blanket.
#define STRIDE 0.75
#define REACH 16.0
#define BOUNCES 3
#define LAMPS 1
#include "trace.glsl"

float fur(vec3 p) { return 0.010 * noise(p * vec3(26.0, 60.0, 26.0)) + 0.006 * noise(p * 90.0); }
float blanket(vec2 p) { return 0.10 * clouds(p * 1.1 + 2.0, 3) + 0.03 * sin(p.x * 5.0 + 3.0 * noise(p)) * noise(p * 1.5) + 0.10 * smoothstep(0.6, 1.9, length(p)); }
float map(vec3 p) {
  nothing();
  vec2 knit = abs(fract(vec2(p.x * 7.0 + 0.25 * abs(fract(p.z * 9.0) - 0.5), p.z * 9.0)) - 0.5);
  put((p.y - blanket(p.xz) + 0.035 * (knit.x + knit.y)) * 0.7, 1);
  if (length(p - vec3(0, 0.4, 0)) > 2.3) return min(nearest, length(p - vec3(0, 0.4, 0)) - 2.0);
  float a = atan(p.x, p.z);
  // a curled body
  float curl = length(vec2(length(p.xz * vec2(0.92, 1.05)) - 0.66, (p.y - 0.45) * 0.92)) - 0.46 + 0.07 * sin(a + 0.6);
  float d = smoothMin(curl, ellipsoid(p - vec3(0.1, 0.48, -0.25), vec3(0.95, 0.50, 0.72)), 0.2);
  vec3 h = p - vec3(-0.62, 0.52, 0.78); // the head, on its paws
  h.xy = turned(0.22) * h.xy;
  h.xz = turned(-0.35) * h.xz;
  float head = ellipsoid(h, vec3(0.42, 0.34, 0.37));
  head = smoothMin(head, ellipsoid(vec3(abs(h.x) - 0.09, h.y + 0.11, h.z - 0.31), vec3(0.13, 0.095, 0.11)), 0.07);
  vec3 e = vec3(abs(h.x) - 0.235, h.y - 0.34, h.z - 0.06);
  e.xy = turned(-0.32) * e.xy;
  float ear = max(max(abs(e.x) * 1.6 + e.y - 0.25, abs(e.z + 0.1 * e.y) - 0.035 - 0.10 * abs(e.x)), -e.y - 0.15) * 0.5;
  head = smoothMin(head, smoothMax(ear, -ellipsoid(e - vec3(0, 0.02, 0.07), vec3(0.08, 0.15, 0.06)), 0.02), 0.05);
  d = smoothMin(d, head, 0.12);
  d = smoothMin(d, cone(p, vec3(0.15, 0.16, 1.02), vec3(-0.62, 0.13, 1.22), 0.14, 0.125), 0.05); // a paw
  float way = clamp((a + 0.2) / 2.4, 0.0, 1.0); // the tail goes round
  vec3 t = vec3(0.20 + 1.02 * sin(-0.2 + way * 2.4), 0.17, 0.10 + 1.05 * cos(-0.2 + way * 2.4));
  d = smoothMin(d, length(p - t) - 0.135, 0.04);
  put((d + fur(p)) , 2);
  put(ellipsoid(h - vec3(0, -0.055, 0.405), vec3(0.042, 0.030, 0.03)), 3);
  vec3 w = vec3(abs(h.x), h.yz);
  put(cone(w, vec3(0.13, -0.11, 0.36), vec3(0.62, -0.06 + 0.1 * sin(floor(h.y * 30.0)), 0.36), 0.004, 0.001), 4);
  put(cone(w, vec3(0.13, -0.13, 0.36), vec3(0.58, -0.22, 0.38), 0.004, 0.001), 4);
  return nearest;
}
Matter matter(vec3 p, vec3 normal) {
  if (part == 1) return plain(mix(rgb(0x4a6670), rgb(0x86a0a4), 0.5 + 0.5 * normal.y * noise(p * 6.0)));
  if (part == 3) return glazed(rgb(0xd87a78), 0.04, 0.35);
  if (part == 4) return plain(vec3(0.9));
  vec3 h = p - vec3(-0.62, 0.52, 0.78);
  h.xy = turned(0.22) * h.xy;
  h.xz = turned(-0.35) * h.xz;
  float a = atan(p.x, p.z), near_ = smoothstep(0.55, 0.40, length(h));
  float stripes = mix(sin(a * 15.0 + 2.5 * noise(p * 4.0)), sin(abs(h.x) * 34.0 + 1.0) * smoothstep(0.05, 0.25, h.y), near_);
  vec3 c = mix(rgb(0xe89a4e), rgb(0xa8561e), smoothstep(0.1, 0.7, stripes) * 0.85);
  c = mix(c, rgb(0xfbeedd), max(near_ * smoothstep(0.02, -0.10, h.y) * smoothstep(0.18, 0.30, h.z), smoothstep(0.25, 0.12, p.y) * smoothstep(-0.3, -0.6, p.x) * smoothstep(0.9, 1.1, p.z)));
  if (near_ > 0.5 && h.z > 0.1) { // closed eyes
    float x = abs(h.x) - 0.17, lid = abs(h.y - 0.035 - 3.2 * x * x + 0.02);
    c = mix(c, rgb(0x3a1c10), smoothstep(0.016, 0.007, lid) * smoothstep(0.095, 0.075, abs(x)));
    c = mix(c, rgb(0x5a2a1c), smoothstep(0.012, 0.005, abs(h.x)) * smoothstep(-0.07, -0.09, h.y) * smoothstep(-0.16, -0.14, h.y));
  }
  Matter m = plain(c * (0.85 + 0.3 * noise(p * vec3(40.0, 90.0, 40.0))));
  m.under = vec3(0.25, 0.18, 0.12);
  return m;
}
vec3 sky(vec3 d) { return mix(rgb(0x5a4a44), rgb(0xfff0e0), smoothstep(-0.2, 0.9, d.y + 0.3 * d.x)) * 0.75; }
Lamp lamp(int i) { return Lamp(normalize(vec3(0.75, 0.85, 0.35)), vec3(2.9, 2.3, 1.7), 0.12); }
vec3 picture(vec2 at) { return photograph(vec3(-1.1, 3.3, 5.0), vec3(-0.02, 0.42, 0.35), 3.5, 0.07, at); }
