// Houses climb from the harbour, and every lamp of theirs stands twice.
vec3 town(vec2 at) {
  vec3 c = mix(rgb(0x3a5a8c), rgb(0x070e24), smoothstep(0.1, 1.3, at.y)) + rgb(0xd8785a) * 0.32 * exp(-square((at.y - 0.42) * 2.4));
  vec2 s = at * 40.0, star = floor(s);
  c += vec3(0.9) * pow(hash(star), 32.0) * smoothstep(0.2, 0.0, length(s - star - 0.3 - 0.4 * hash2(star)));
  float hill = 0.95 * exp(-square((at.x + 0.35) * 1.15)) + 0.28 * exp(-square((at.x - 0.85) * 2.0)) + 0.08 * clouds(vec2(at.x * 3.0, 0.0), 4);
  c = mix(c, mix(rgb(0x14263a), rgb(0x0a1626), at.y), smoothstep(0.0, 0.006, hill - at.y));
  for (float row = 8.0; row >= 0.0; row--) {
    float many = 7.5 + 0.35 * row, x = at.x * many + row * 0.43, cell = floor(x), f = fract(x);
    float r = hash(cell + row * 17.0), q = hash(cell * 3.0 + row * 5.0);
    float foot = row * 0.085, tall = foot + 0.11 + 0.09 * r;
    float middle = (cell + 0.5 - row * 0.43) / many;
    float room = 0.95 * exp(-square((middle + 0.35) * 1.15)) + 0.28 * exp(-square((middle - 0.85) * 2.0));
    if (foot > room - 0.05 || at.y > tall + 0.03 || at.y < foot - 0.06) continue;
    float roof = tall + 0.028 * (1.0 - abs(f - 0.5) * 2.0) * step(0.4, q);
    if (at.y > roof) continue;
    vec3 wall = q < 0.3 ? rgb(0xd89a6a) : q < 0.55 ? rgb(0xc8705a) : q < 0.8 ? rgb(0xe0c090) : rgb(0xb8c0c0);
    wall *= 0.17 + 0.15 * f + 0.10 * exp(-(at.y - foot) * 14.0);
    if (at.y > tall - 0.006) wall = rgb(0x8a3c28) * 0.30;
    vec2 w = vec2(f * 4.0, (at.y - foot + 0.06) * 24.0), pane = floor(w), g = fract(w);
    float open = step(0.28, g.x) * step(g.x, 0.72) * step(0.22, g.y) * step(g.y, 0.78);
    float on = step(0.52, hash(pane + cell * 7.0 + row * 3.0));
    wall = mix(wall, mix(rgb(0x101a28), rgb(0xffc070) * (0.9 + 1.0 * hash(pane + 3.0)), on), open * step(at.y, tall - 0.012));
    c = mix(wall, rgb(0x2c4468), 0.05 * row);
  }
  // the church
  vec2 t = at - vec2(-0.30, 0.88);
  if (abs(t.x) < 0.045 && t.y > -0.2 && t.y < 0.22) c = rgb(0xe8c898) * (0.30 + 0.25 * step(t.x, 0.0)) * (abs(t.x) < 0.016 && abs(t.y - 0.14) < 0.035 ? 0.2 : 1.0);
  if (length(vec2(t.x, max(t.y - 0.22, 0.0) * 0.75)) < 0.045 && t.y >= 0.22) c = rgb(0x3a6a8c) * 0.6;
  float lamps = fract(at.x * 6.0) - 0.5;
  c += rgb(0xffb050) * 2.4 * exp(-(lamps * lamps * 0.03 + square(at.y - 0.045)) * 9000.0) + rgb(0xff9a40) * 0.20 * exp(-at.y * 12.0);
  for (float i = 0.0; i < 8.0; i++) { // boats
    vec2 b = at - vec2(-0.92 + 0.26 * i + 0.06 * hash(i), -0.012);
    float tall = 0.34 + 0.30 * hash(i + 4.0);
    float hull = max(abs(b.x) - 0.085 + 0.5 * (0.035 - b.y), max(b.y - 0.035, -b.y));
    if (hull < 0.0) c = mix(rgb(0x1c2c40), rgb(0xe8e0d8) * 0.55, smoothstep(0.010, 0.020, b.y));
    float mast = abs(b.x) - 0.0035;
    if (mast < 0.0 && b.y > 0.0 && b.y < tall) c = rgb(0xc0b8b0) * 0.5;
    if (b.y > 0.03 && abs(abs(b.x) - 0.08 * (1.0 - b.y / tall)) < 0.0015 && b.y < tall) c = mix(c, rgb(0x8a98a8), 0.35);
    c += rgb(0xffe0b0) * 1.8 * exp(-dot(b - vec2(0, tall), b - vec2(0, tall)) * 20000.0);
  }
  return c;
}
vec3 picture(vec2 at) {
  float quay = -0.34;
  if (at.y > quay) return town(vec2(at.x, at.y - quay));
  float down = quay - at.y;
  float wave = noise(vec2(at.x * 6.0, at.y * 80.0 / (0.5 + down))) - 0.5 + 0.5 * (noise(vec2(at.x * 15.0, at.y * 170.0)) - 0.5);
  vec3 c = vec3(0);
  for (float k = 0.0; k < 8.0; k++) c += town(vec2(at.x + wave * (0.02 + 0.03 * down), max(down * (0.55 + 0.11 * k) + wave * 0.06 * (0.2 + down), 0.002)));
  return mix(c / 8.0 * 0.85, rgb(0x0a1c3c), 0.20 + 0.35 * smoothstep(0.0, 1.1, down));
}
