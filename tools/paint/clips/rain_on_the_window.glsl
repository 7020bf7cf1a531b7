#define picture outside
#include "photos/city_bokeh.glsl"
#undef picture

// How the drops on the pane bend the view, and how much they are there.
vec3 running(vec2 at, float many, float t) {
  vec2 grid = vec2(many, many * 0.42);
  float column = floor(at.x * grid.x);
  vec2 p = vec2(at.x, at.y + t * 0.42 + hash(column) * 3.0) * grid, cell = floor(p);
  vec2 f = p - cell - vec2(0.5, 0.0);
  float r = hash(cell);
  if (r < 0.35) return vec3(0);
  float beat = fract(t + r), y = 0.5 + 0.32 * sin(beat * 2.0 * PI + sin(beat * 2.0 * PI + 0.5 * sin(beat * 2.0 * PI)));
  float x = (r - 0.65) * 0.6 + 0.07 * sin(f.y * 9.0 + r * 20.0);
  vec2 off = (f - vec2(x, y)) / grid * many;
  float drop = smoothstep(0.15, 0.0, length(off * vec2(1.0, 0.8)));
  vec2 bead = vec2(f.x - x, (fract(f.y * 7.0) - 0.5) / 7.0 / 0.42);
  float trail = smoothstep(0.06, 0.0, length(bead)) * step(y, f.y) * smoothstep(1.0, y, f.y);
  return drop > trail ? vec3(off * drop * 3.0, drop) : vec3(bead * trail * 4.0, trail);
}
vec3 resting(vec2 at, float many, float t) {
  vec2 p = at * many, cell = floor(p), r = hash2(cell);
  vec2 off = p - cell - 0.25 - 0.5 * r;
  float life = fract(t + hash(cell + 3.0)), there = smoothstep(0.0, 0.05, life) * smoothstep(1.0, 0.6, life);
  float drop = smoothstep(0.26 * r.x + 0.06, 0.0, length(off)) * there;
  return vec3(off * drop * 2.2, drop);
}
vec3 picture(vec2 at) {
  vec3 d = running(at, 5.0, time) + running(at * 1.35 + 3.1, 6.0, time + 0.4) + resting(at, 15.0, time) + resting(at + 7.7, 9.0, time + 0.5);
  vec3 c = outside((at + vec2(0, 0.1)) * 0.8 - d.xy * 1.3);
  vec3 mist = rgb(0x2a2c3c) * 0.5;
  c = mix(c * 0.78 + mist * 0.35, c * 1.15, smoothstep(0.0, 0.3, d.z));
  return c + vec3(0.32) * smoothstep(0.45, 0.9, d.z) * smoothstep(0.0, 0.35, d.y - d.x);
}
