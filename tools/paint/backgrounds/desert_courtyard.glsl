// Through an arch: the evening, a palm, and the dunes.
float arch(vec2 p, float wide, float foot) { // as the Moors built it
  vec2 c = vec2(abs(p.x) + wide * 0.16, p.y);
  float round_ = length(c) - wide * 1.16;
  return p.y > -wide * 0.35 ? round_ : max(abs(p.x) - wide * 0.94, foot - p.y);
}
float star(vec2 p) { // eight points, tile by tile
  vec2 q = abs(fract(p) - 0.5);
  return min(max(q.x, q.y), (q.x + q.y) * 0.7071) - 0.27;
}
vec3 outside(vec2 at) {
  vec3 c = mix(rgb(0xe07a3c), rgb(0x1c1c48), smoothstep(-0.25, 0.75, at.y));
  vec2 s = at * 34.0, cell = floor(s);
  c += vec3(1.2) * pow(hash(cell), 24.0) * smoothstep(0.2, 0.0, length(s - cell - 0.3 - 0.4 * hash2(cell))) * smoothstep(0.1, 0.6, at.y);
  vec2 m = at - vec2(0.16, 0.44);
  c += rgb(0xffe8c0) * 1.5 * smoothstep(0.070, 0.064, length(m)) * smoothstep(0.060, 0.066, length(m - vec2(0.030, 0.016)));
  for (float i = 0.0; i < 3.0; i++) {
    float top = -0.20 - 0.14 * i + 0.13 * sin(at.x * (2.6 - 0.3 * i) + i * 2.4 + 0.5 * sin(at.x * 3.0));
    float side = smoothstep(-0.3, 0.4, sin(at.x * (2.6 - 0.3 * i) + i * 2.4 + 1.5 + (top - at.y) * 3.0));
    c = mix(c, mix(rgb(0x4a2430), rgb(0xd07838), side) * (0.8 - 0.15 * i), smoothstep(0.0, 0.006, top - at.y));
  }
  vec2 t = at - vec2(-0.26, -0.42);
  if (abs(t.x + 0.06 * t.y * t.y) < 0.014 && t.y > 0.0 && t.y < 0.52) c = rgb(0x140c14);
  vec2 h = t - vec2(-0.018, 0.52);
  for (float i = 0.0; i < 11.0; i++) {
    float turn = -0.5 + i * 0.42;
    vec2 l = vec2(dot(h, vec2(cos(turn), sin(turn))), 0.0);
    l.y = dot(h, vec2(-sin(turn), cos(turn))) + 0.9 * l.x * l.x * sign(cos(turn));
    if (l.x > 0.0 && l.x < 0.24 && abs(l.y) < 0.022 * sin(l.x / 0.24 * PI) * (0.55 + 0.45 * step(0.35, fract(l.x * 55.0)))) c = rgb(0x140c14);
  }
  return c;
}
vec3 lantern(vec2 p, vec3 c) {
  if (abs(p.x) < 0.003 && p.y > 0.10) c = rgb(0x1a0e0a);
  float body = max(abs(p.x) - 0.055 * (1.0 - 0.55 * square(p.y / 0.11)), abs(p.y) - 0.10);
  c += rgb(0xff9a3c) * 0.50 * exp(-length(p) * 5.5);
  if (body < 0.0) c = rgb(0xffb050) * (0.25 + 2.2 * smoothstep(0.04, 0.10, abs(fract(p.x * 26.0) - 0.5) * abs(fract(p.y * 22.0) - 0.5)) * exp(-dot(p, p) * 120.0));
  return c;
}
vec3 picture(vec2 at) {
  float hole = arch(at - vec2(0.0, 0.20), 0.56, -1.0);
  vec3 wall = mix(rgb(0x6a2c18), rgb(0xb8603a), clouds(at * 3.0, 5)) * 0.34;
  wall *= 0.7 + 0.5 * exp(-square(at.x * 1.4) - square(at.y - 0.3));
  vec3 c = wall;
  if (hole < 0.0) c = outside(at - vec2(0.0, 0.02));
  else if (hole < 0.14) { // blue tiles round it
    float turn = atan(at.x, at.y - 0.20);
    vec2 p = at.y > 0.0 ? vec2(turn * 5.0, hole / 0.14) : vec2(at.y * 8.5, hole / 0.14);
    float s = star(p);
    c = mix(rgb(0x0e4a5c), rgb(0xd89a48), smoothstep(0.02, -0.02, abs(s) - 0.035)) * 0.55;
    c = mix(c, rgb(0x1a7a80) * 0.6, smoothstep(0.01, -0.01, s + 0.08));
    if (hole < 0.012 || hole > 0.128) c = rgb(0xe0a860) * 0.45;
  }
  if (at.y < -0.72) { // the floor, and the evening on it
    float down = -0.62 - at.y, far = 0.5 / down;
    vec2 p = vec2(at.x * far * 3.2, far * 4.2);
    float s = star(p);
    c = mix(mix(rgb(0x5c3020), rgb(0x12505c), step(s, 0.0)), rgb(0xd8a060), smoothstep(0.03, 0.0, abs(s) - 0.015)) * 0.40;
    c += rgb(0xe07a3c) * 0.34 * exp(-square(at.x * 1.8)) * exp(-down * 1.3);
  }
  c = lantern(at - vec2(-0.76, 0.52), c);
  return lantern(at - vec2(0.76, 0.52), c);
}
