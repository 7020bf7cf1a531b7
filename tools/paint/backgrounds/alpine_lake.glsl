// The last light on the summits, and the lake that keeps it.
float crest(float x) { return 0.16 + 0.86 * exp(-square((x - 0.12) * 1.35)) * (0.55 + 0.55 * ridges(vec2(x * 1.1 + 4.2, 2.0), 7)) + 0.25 * ridges(vec2(x * 1.9 + 8.0, 1.0), 5); }
vec3 above(vec2 at) {
  vec3 c = mix(rgb(0x4a6a8c), rgb(0x0a1730), smoothstep(0.0, 1.3, at.y)) + rgb(0xc87a6a) * 0.35 * exp(-square((at.y - 0.15) * 2.6));
  vec2 s = at * 40.0, cell = floor(s);
  c += vec3(0.9) * pow(hash(cell), 34.0) * smoothstep(0.2, 0.0, length(s - cell - 0.3 - 0.4 * hash2(cell))) * smoothstep(0.5, 1.0, at.y);
  float back = 0.30 + 0.42 * ridges(vec2(at.x * 0.8 + 1.2, 6.0), 6);
  c = mix(c, rgb(0x34506e) * 0.8, smoothstep(0.0, 0.006, back - at.y) * 0.8);
  float top = crest(at.x), below = top - at.y;
  if (below > 0.0) {
    float rib = ridges(vec2(at.x * 3.4 + at.y * 1.3, at.y * 2.2 + 3.0), 7);
    float snow = smoothstep(0.30, 0.46, rib + 0.30 * (at.y - 0.45) + 0.06 * noise(at * 40.0));
    vec2 side = vec2(at.x * 3.4 + at.y * 1.3, at.y * 2.2 + 3.0);
    float slope = ridges(side + vec2(0.09, 0.05), 5) - ridges(side, 5);
    float sun = smoothstep(0.05, -0.06, slope) * smoothstep(0.30, 0.75, at.y);
    vec3 rock = mix(rgb(0x101c2c), rgb(0x2c3e52), rib);
    c = mix(rock, mix(rgb(0x5a7a9c), rgb(0xffb890), sun), snow * 0.85) + rgb(0xff8a60) * 0.10 * sun;
    c = mix(c, rgb(0x3a5a78), 0.45 * smoothstep(0.45, 0.0, at.y));
  }
  for (float row = 0.0; row < 3.0; row++) {
    float many = 34.0 - 8.0 * row, cell0 = floor(at.x * many), trees = -1.0;
    float foot = 0.03 + 0.16 * pow(abs(at.x - 0.1), 1.6) * (1.6 - 0.5 * row);
    for (float k = -1.0; k <= 1.0; k++) {
      float r = hash(cell0 + k + row * 31.0), x = abs(at.x * many - cell0 - k - 0.5) / many;
      trees = max(trees, foot + (0.07 + 0.07 * r) * (0.8 + 0.4 * row) - x * (5.0 + 3.0 * noise(at.y * 160.0 + r * 9.0)));
    }
    c = mix(c, mix(rgb(0x1c3848), rgb(0x04100f), row / 2.0), smoothstep(0.0, 0.005, trees - at.y));
  }
  return c;
}
vec3 picture(vec2 at) {
  float line = -0.26, up = at.y - line;
  if (up > 0.0) return above(vec2(at.x, up));
  float wave = (noise(vec2(at.x * 4.0, at.y * 70.0)) - 0.5) * 0.03 * smoothstep(0.0, -0.7, up) + (noise(vec2(at.x * 11.0, at.y * 150.0)) - 0.5) * 0.010;
  vec3 c = above(vec2(at.x + wave, -up + abs(wave))) * vec3(0.50, 0.62, 0.70);
  c += rgb(0x2a6a80) * 0.30 * smoothstep(0.004, 0.0, abs(up + 0.006)) + rgb(0x0a2a38) * 0.25;
  for (float i = 0.0; i < 9.0; i++) { // stones on the near shore
    vec2 p = (at - vec2(-1.0 + 0.25 * i + 0.1 * hash(i), -1.30 - 0.10 * hash(i + 5.0))) / (0.10 + 0.10 * hash(i + 9.0));
    float stone = length(p * vec2(0.8, 1.5)) - 1.0 + 0.3 * (noise(p * 2.0 + i) - 0.5);
    c = mix(c, mix(rgb(0x060c12), rgb(0x3c5468), smoothstep(-0.2, 0.7, p.y)), smoothstep(0.02, -0.02, stone));
  }
  return c;
}
