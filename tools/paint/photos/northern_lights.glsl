vec3 curtain(vec2 at) {
  vec3 c = mix(rgb(0x123049), rgb(0x04070f), smoothstep(-0.2, 1.0, at.y));
  for (float i = 0.0; i < 3.0; i++) {
    float t = time * 2.0 * PI + i * 2.0;
    float x = at.x + 0.30 * sin(at.x * 2.0 + i * 2.1) + i * 0.7 + 0.05 * sin(t);
    float foot = 0.16 + 0.17 * i + 0.20 * sin(at.x * 1.7 + i * 1.9 + variant + 0.25 * sin(t)) + 0.10 * noise(vec2(x * 3.0, i));
    float up = at.y - foot;
    float rays = 0.35 + 0.9 * noise(vec2(x * 16.0, i * 7.0 + up + 0.5 * cos(t))) * noise(vec2(x * 5.0, i));
    float shine = smoothstep(-0.03, 0.05, up) * exp(-max(up, 0.0) * (3.4 - 0.6 * i)) * rays;
    c += shine * mix(rgb(0x3cff9a), rgb(0x8a4cff), smoothstep(0.05, 0.65, up)) * (1.15 - 0.2 * i);
  }
  vec2 p = at * 70.0, cell = floor(p);
  c += vec3(2.0) * pow(hash(cell), 22.0) * smoothstep(0.18, 0.0, length(p - cell - 0.3 - 0.4 * hash2(cell)));
  return c;
}
vec3 picture(vec2 at) {
  vec3 c = curtain(at);
  float hill = -0.10 + 0.20 * clouds(vec2(at.x * 1.2 + 4.0, 0.0), 5);
  vec3 snow = mix(rgb(0x1d3a4a), rgb(0x4a8a86), 0.4 + 0.6 * clouds(at * vec2(3.0, 9.0), 4)) * 0.5;
  c = mix(c, snow, smoothstep(0.0, 0.004, hill - at.y));
  // trees under snow, larger towards us
  for (float row = 0.0; row < 5.0; row++) {
    float many = 12.0 - 2.1 * row, cell0 = floor(at.x * many + row * 0.37);
    float foot = -0.02 - 0.17 * row - 0.03 * row * row;
    for (float k = -1.0; k <= 1.0; k++) {
      float cell = cell0 + k, r = hash(cell + row * 37.0);
      float middle = (cell + 0.5 + 0.5 * (r - 0.5) - row * 0.37) / many;
      if (abs(middle + 0.12) < 0.16 + 0.13 * row || r < 0.25) continue;
      float tall = (0.16 + 0.16 * r) * (1.0 + 0.42 * row), x = at.x - middle, y = (at.y - foot + 0.05 * r) / tall;
      if (y < -0.1 || y > 1.0) continue;
      float steps = fract(y * 7.0 + 0.3 * noise(vec2(x * 60.0, cell)));
      float wide = tall * 0.24 * (1.0 - y) * (0.62 + 0.5 * (1.0 - steps)) + 0.003;
      float in_ = smoothstep(0.004, -0.002, abs(x) - wide);
      vec3 tree = mix(rgb(0x061016), rgb(0x8fd8c8) * 0.62, smoothstep(0.35, 0.95, steps + 0.35 * noise(vec2(x, y) * vec2(90.0, 30.0)) - 0.2) * (0.55 + 0.45 * smoothstep(wide, -wide, x)));
      c = mix(c, tree * (0.55 + 0.1 * row), in_);
    }
  }
  float near_ = -0.92 + 0.07 * sin(at.x * 2.0 + 1.0) + 0.05 * clouds(vec2(at.x * 3.0, 2.0), 4);
  return mix(c, mix(rgb(0x2a5a62), rgb(0x9fe0d0), clouds(at * vec2(4.0, 12.0), 5)) * 0.42, smoothstep(0.0, 0.01, near_ - at.y));
}
