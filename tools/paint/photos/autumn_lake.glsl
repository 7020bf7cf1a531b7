vec3 shore(vec2 at) {
  vec3 c = mix(rgb(0xf6e2c0), rgb(0x8ab0cc), smoothstep(0.1, 1.1, at.y));
  c = mix(c, vec3(1.0, 0.97, 0.92), 0.7 * smoothstep(0.5, 0.75, clouds(at * vec2(1.4, 3.5) + 8.0, 6)));
  float far = 0.40 + 0.34 * ridges(vec2(at.x * 0.7 + 5.6, 3.0), 7);
  vec3 rock = mix(rgb(0x8a9ab4), rgb(0xf4f0f0), smoothstep(0.45, 0.62, ridges(at * vec2(3.0, 3.5), 6) + 0.35 * (at.y - 0.3)));
  c = mix(c, mix(rock, rgb(0xe8d8c8), 0.25), smoothstep(0.0, 0.004, far - at.y));
  for (float row = 0.0; row < 5.0; row++) {
    float many = 27.0 - 3.6 * row, cell0 = floor(at.x * many);
    float hill = 0.21 - 0.045 * row + 0.10 * clouds(vec2(at.x * 1.5 + row * 3.0, row), 3);
    c = mix(c, mix(rgb(0xb89a5a), rgb(0x4a3a1c), row / 4.0), smoothstep(0.0, 0.01, hill - 0.03 - at.y));
    for (float k = -1.0; k <= 1.0; k++) {
      float cell = cell0 + k, r = hash(cell + row * 29.0), kind = hash(cell * 3.0 + row);
      float tall = (0.10 + 0.11 * r) * (0.85 + 0.20 * row);
      vec2 p = at - vec2((cell + 0.5 + 0.5 * (r - 0.5)) / many, hill - 0.04 + tall * 0.5);
      float crown = length(p * vec2(1.55, 1.0)) - tall * 0.5;
      if (kind < 0.28) crown = abs(p.x) * 2.6 + p.y - tall * 0.62; // a fir among them
      crown += 0.085 * (clouds(p * 26.0 + cell * 5.0, 5) - 0.40);
      vec3 tint = kind < 0.28 ? rgb(0x24402c) : kind < 0.55 ? rgb(0xd08428) : kind < 0.72 ? rgb(0xb0441c) : rgb(0xd8a834);
      tint *= 0.22 + 0.95 * clouds(p * 70.0 + cell, 4) + 0.75 * smoothstep(-0.4, 0.6, (p.y - p.x * 0.8) / tall + 0.35 * (noise(p * 45.0) - 0.5));
      c = mix(c, mix(tint, rgb(0xf0d8b0), 0.30 - 0.07 * row), smoothstep(0.006, -0.004, crown) * step(-tall * 0.62, p.y));
    }
  }
  return c;
}
vec3 picture(vec2 at) {
  float line = -0.16, up = at.y - line;
  if (up > 0.0) return shore(vec2(at.x, up));
  float wave = (noise(vec2(at.x * 4.0, at.y * 60.0)) - 0.5) * 0.022 * smoothstep(0.0, -0.6, up) + 0.010 * (noise(vec2(at.x * 12.0, at.y * 140.0)) - 0.5);
  vec3 c = shore(vec2(at.x + wave, -up + wave)) * vec3(0.66, 0.72, 0.74);
  c = mix(c, rgb(0x1c3a44), 0.25 + 0.35 * smoothstep(-0.1, -1.2, up));
  // a jetty leads out
  float far = -0.30 / min(at.y + 0.10, -0.01);
  float across = (at.x - 0.34) * far + 0.32 * far - 0.28, along = far * 6.0;
  if (at.y < -0.42 && abs(across) < 0.30) {
    c = mix(rgb(0x6a5038), rgb(0xb8946c), hash(floor(along * 3.0))) * (0.75 + 0.4 * noise(vec2(across * 40.0, along)));
    c *= mix(0.25, 1.0, smoothstep(0.03, 0.09, fract(along * 3.0)));
  }
  for (float i = 0.0; i < 26.0; i++) { // fallen leaves
    vec2 p = at - vec2(hash(i) * 2.2 - 1.1, -0.5 - 0.8 * hash(i + 40.0));
    float s = 0.014 + 0.020 * hash(i + 7.0) * -at.y;
    c = mix(c, i < 13.0 ? rgb(0xe07a24) : rgb(0xe8b83c), smoothstep(1.0, 0.8, length(turned(i) * (p * vec2(1.0, 2.4)) * vec2(1.0, 1.7)) / s));
  }
  return c;
}
