vec3 picture(vec2 at) {
  vec3 c = mix(rgb(0x8a7aa8), rgb(0x1c2a54), smoothstep(-0.1, 1.1, at.y));
  c += rgb(0xffa88a) * 0.5 * exp(-square((at.y - 0.05) * 3.5));
  float far = 0.22 + 0.42 * ridges(vec2(at.x * 0.9 + 2.2, 5.0), 7);
  float side = ridges(at * vec2(3.0, 4.0) + 3.0, 6);
  c = mix(c, mix(rgb(0x3a4470), rgb(0xd8b8c8), smoothstep(0.25, 0.55, side)) * 0.75, smoothstep(0.0, 0.004, far - at.y));
  c = mix(c, rgb(0xb0a0c4) * 0.8, smoothstep(0.35, -0.1, at.y) * 0.7);
  for (float row = 0.0; row < 5.0; row++) {
    float many = 13.0 - 2.1 * row, cell0 = floor(at.x * many);
    float foot = 0.06 - 0.10 * row;
    for (float k = -1.0; k <= 1.0; k++) {
      float cell = cell0 + k, r = hash(cell + row * 41.0), middle = (cell + 0.5 + 0.6 * (r - 0.5)) / many;
      if (row > 1.0 && abs(middle - 0.06) < 0.22 + 0.11 * row) continue;
      float tall = (0.20 + 0.16 * r) * (0.9 + 0.42 * row), x = at.x - middle, y = (at.y - foot) / tall;
      if (y < 0.0 || y > 1.0) continue;
      float steps = fract(y * 8.0 + 0.5 * noise(vec2(x * 45.0, cell)));
      float wide = tall * 0.26 * (1.0 - y) * (0.6 + 0.5 * (1.0 - steps)) + 0.002;
      vec3 tree = mix(rgb(0x16233c), rgb(0xc4cce8) * 0.85, smoothstep(0.30, 0.8, steps + 0.5 * noise(vec2(x, y) * vec2(70.0, 25.0)) - 0.25));
      c = mix(c, mix(tree, rgb(0x9a90b8), 0.45 - 0.1 * row), smoothstep(0.004, -0.002, abs(x) - wide));
    }
    float drift = foot + 0.035 + 0.07 * (clouds(vec2(at.x * 1.6 + row * 5.0, row), 4) - 0.5);
    vec3 snow = mix(rgb(0x6a78a8), rgb(0xd0c8e0), clouds(vec2(at.x * 2.0, at.y * 9.0) + row, 5)) * (0.72 + 0.05 * row);
    c = mix(c, snow, smoothstep(0.0, 0.006, drift - at.y));
  }
  vec2 h = (at - vec2(0.08, -0.36)) / 0.30;
  vec3 warm = rgb(0xffb04a);
  c += warm * 0.55 * exp(-dot(h * vec2(0.6, 1.5) + vec2(0, 1.0), h * vec2(0.6, 1.5) + vec2(0, 1.0)) * 1.1) * step(h.y, 0.1);
  if (abs(h.x) < 0.9 && h.y > -0.45 && h.y < 0.42) {
    c = mix(rgb(0x2a1a16), rgb(0x6a4430), fract(h.y * 9.0)) * 0.75;
    vec2 w = vec2(abs(h.x - 0.0) - 0.46, h.y - 0.02);
    float pane = box(w, vec2(0.20, 0.19), 0.01), door = box(h + vec2(0, 0.10), vec2(0.14, 0.32), 0.01);
    if (pane < 0.0) c = warm * 3.0 * (0.7 + 0.5 * noise(h * 6.0)) * step(0.018, min(abs(w.x), abs(w.y)));
    if (door < 0.0) c = rgb(0x8a3a24) * 0.6;
    c += warm * 0.25 * exp(-max(pane, 0.0) * 7.0);
  }
  float roof = h.y - 0.98 + 0.62 * abs(h.x);
  if (roof < 0.0 && h.y > 0.42 - 0.08 * noise(h.x * 5.0) && abs(h.x) < 1.12) c = mix(rgb(0x7078b0), rgb(0xe8e0f4), smoothstep(-0.22, -0.02, roof + 0.05 * noise(h.x * 9.0))) * (h.y < 0.50 ? 1.0 : 0.85);
  vec2 s = h - vec2(0.5, 0.82);
  if (abs(s.x) < 0.09 && abs(s.y) < 0.25) c = rgb(0x4a2c28);
  float smoke = exp(-square((s.x - 0.25 * (s.y - 0.25) - 0.12 * sin(s.y * 3.0)) / (0.07 + 0.16 * max(s.y, 0.0))));
  c = mix(c, rgb(0xd8c8d8) * 0.9, smoke * smoothstep(0.22, 0.4, s.y) * exp(-max(s.y, 0.0) * 0.9) * 0.65 * (0.4 + clouds(h * 3.0, 4)));
  for (float k = 0.0; k < 4.0; k++) { // it snows
    float many = 26.0 - 5.5 * k;
    vec2 p = turned(0.12) * at * many + k * 9.0 + vec2(0.4 * sin(time * 2.0 * PI + k), time * 20.0), cell = floor(p);
    cell.y = mod(cell.y, 20.0);
    float d = length(fract(p) - 0.25 - 0.5 * hash2(cell + k));
    c += vec3(0.75, 0.78, 0.95) * 0.5 * step(0.62, hash(cell + 2.0 + k)) * smoothstep(0.11, 0.02, d);
  }
  return c;
}
