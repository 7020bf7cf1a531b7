#define STRIDE 0.8
#define REACH 16.0
#define BOUNCES 3
#define LAMPS 1
#include "trace.glsl"

void macaron(vec3 p, int i) {
  if (length(p) > 1.0) { put(length(p) - 0.85, 0); return; }
  float r = length(p.xz), a = atan(p.x, p.z);
  float y = abs(p.y);
  float shell = ellipsoid(vec3(p.x, y - 0.16, p.z), vec3(0.62, 0.22, 0.62));
  shell = smoothMax(shell, 0.15 - y, 0.03);
  float foot = torus(vec3(p.x, y - 0.135, p.z), 0.56, 0.05) + 0.022 * noise(vec3(a * 16.0, y * 40.0, r * 20.0));
  put(shell, 10 + i);
  put(foot, 10 + i);
  put(cylinder(p, 0.55 + 0.012 * sin(a * 7.0), 0.10, 0.05), 20 + i);
}
float map(vec3 p) {
  nothing();
  put(p.y, 1);
  macaron(p - vec3(0, 0.38, 0), 0);
  vec3 q = p - vec3(0.05, 1.13, 0.02);
  q.xy = turned(0.05) * q.xy;
  macaron(q, 1);
  q = p - vec3(-0.03, 1.88, 0.0);
  q.xy = turned(-0.07) * q.xy;
  macaron(q, 2);
  q = p - vec3(1.35, 0.62, 0.35); // one leans on the pile
  q.xy = turned(-1.05) * q.xy;
  macaron(q, 3);
  macaron(p - vec3(-1.45, 0.38, 0.75), 4);
  return nearest;
}
Matter matter(vec3 p, vec3 normal) {
  if (part == 1) return glazed(rgb(0x23262b), 0.05, 0.35);
  int i = part % 10;
  vec3 c = i == 0 ? rgb(0x7fae86) : i == 1 ? rgb(0xe79aa6) : i == 2 ? rgb(0xe9c46a) : i == 3 ? rgb(0x9a7ab8) : rgb(0xc98a5a);
  if (part >= 20) return glazed(mix(c, rgb(0xfff3e2), 0.65), 0.03, 0.5);
  Matter m = glazed(c * (0.92 + 0.12 * noise(p * 55.0)), 0.03, 0.45);
  m.under = vec3(0.12, 0.08, 0.06);
  return m;
}
vec3 sky(vec3 d) { return mix(rgb(0x101216), rgb(0x4a5058), smoothstep(-0.2, 0.8, d.y)) + 3.5 * rgb(0xffe6c8) * smoothstep(0.35, 0.2, abs(d.x + 0.6)) * smoothstep(0.4, 0.3, abs(d.y - 0.5)) * step(0.0, d.z); }
Lamp lamp(int i) { return Lamp(normalize(vec3(-0.9, 0.8, 0.25)), vec3(3.0, 2.6, 2.1), 0.16); }
vec3 picture(vec2 at) { return photograph(vec3(0.4, 2.2, 7.4), vec3(0.0, 1.05, 0.0), 3.7, 0.08, at); }
