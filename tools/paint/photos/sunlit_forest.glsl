vec3 picture(vec2 at) {
  vec2 sun = vec2(0.25, 0.62);
  float from = length(at - sun);
  vec3 c = mix(rgb(0xfff0b8) * 1.4, rgb(0x4f9a4a), smoothstep(0.0, 1.5, from));
  c *= 0.75 + 0.5 * clouds(at * vec2(5.0, 4.0), 5);
  for (float row = 0.0; row < 7.0; row++) {
    float depth = row / 6.0, many = 11.0 - 1.35 * row, cell0 = floor(at.x * many + row * 0.3);
    // crowns
    float leaves = clouds(at * (3.0 + 5.0 * depth) + row * 11.0, 6) + 0.30 * (at.y - 0.55) + 0.10 * abs(at.x - 0.2);
    vec3 green = mix(rgb(0xb8d060), rgb(0x123a16), pow(depth, 0.7));
    c = mix(c, green * (0.6 + 0.9 * noise(at * (30.0 + 10.0 * row))), smoothstep(0.56, 0.62, leaves) * (0.35 + 0.55 * depth));
    for (float k = -1.0; k <= 1.0; k++) {
      float cell = cell0 + k, r = hash(cell + row * 23.0);
      if (r < 0.38 || (row > 3.0 && r < 0.7)) continue;
      float middle = (cell + 0.5 + 0.7 * (r - 0.5) - row * 0.3) / many;
      float x = at.x - middle - 0.05 * (r - 0.5) * at.y - 0.012 * sin(at.y * 4.0 + cell);
      float wide = (0.012 + 0.012 * r) * (1.0 + 0.75 * row) * (1.0 + 0.12 * exp(-(at.y + 0.9 + 0.02 * row) * 6.0));
      vec3 bark = mix(rgb(0xe8d890), rgb(0x42301f), pow(depth, 0.55));
      bark *= 0.75 + 0.5 * noise(vec2(x * 260.0, at.y * 9.0 + cell));
      bark += rgb(0xffe090) * 0.8 * (1.0 - 0.5 * depth) * smoothstep(0.5, 1.0, x / wide * sign(sun.x - middle));
      c = mix(c, bark, smoothstep(0.002, -0.002, abs(x) - wide));
    }
    float ground = -0.42 - 0.11 * row + 0.06 * clouds(vec2(at.x * 3.0, row), 5);
    vec3 moss = mix(rgb(0xe0d878), rgb(0x24381a), pow(depth, 0.6)) * (0.55 + 0.8 * clouds(at * vec2(14.0, 40.0) + row, 4));
    moss += rgb(0xffe080) * 0.6 * smoothstep(0.55, 0.75, noise(vec2(at.x * 5.0 + at.y * 2.0, at.y * 12.0))) * exp(-abs(at.x - sun.x) * 1.5);
    c = mix(c, moss, smoothstep(0.0, 0.01, ground - at.y));
    c = mix(c, rgb(0xfff0b0) * 1.15, 0.15 * (1.0 - depth) + 0.10 * exp(-from * 2.5));
  }
  float a = atan(at.x - sun.x, sun.y - at.y);
  float rays = noise(vec2(a * 9.0, 1.0)) * noise(vec2(a * 23.0, 4.0));
  return c + rgb(0xffe8a0) * 0.6 * rays * exp(-from * 1.1) * smoothstep(0.1, 0.5, from);
}
