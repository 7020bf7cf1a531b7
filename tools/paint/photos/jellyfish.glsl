vec3 medusa(vec2 p, float i, float t) {
  vec3 glow_ = i < 1.0 ? rgb(0xff8a5c) : i < 2.0 ? rgb(0xd87aff) : rgb(0x6ac8ff), c = vec3(0);
  float pulse = 1.0 + 0.07 * sin(t + i * 2.0);
  vec2 b = p * vec2(1.0 / pulse, pulse);
  float bell = length(b * vec2(1.0, 1.25 - 0.15 * b.y)) - 0.30;
  float hem = -0.06 + 0.018 * sin(b.x * 42.0) + 0.25 * b.x * b.x;
  if (b.y > hem && bell < 0.0) {
    c += glow_ * (0.10 + 0.85 * exp(bell * 26.0) + 0.30 * exp(-square((b.y - hem) / 0.03)));
    float ribs = abs(sin(asin(clamp(b.x / 0.31, -1.0, 1.0)) * 7.0));
    c += glow_ * 0.20 * smoothstep(0.25, 0.0, ribs) * smoothstep(0.28, 0.0, b.y);
    c += vec3(1.0, 0.85, 0.7) * 0.55 * exp(-dot(b - vec2(0, 0.04), b - vec2(0, 0.04)) * 70.0);
  }
  float down = hem - b.y;
  if (down > 0.0) {
    for (float k = 0.0; k < 11.0; k++) { // threads
      float x0 = (k - 5.0) * 0.052, long_ = 0.9 + 0.6 * hash(k + i * 11.0);
      float x = x0 * (1.0 - 0.25 * down) + 0.05 * sin(down * 7.0 + k * 1.3 - t) * down + 0.06 * sin(down * 2.5 + i * 2.0 - t * 0.5);
      c += glow_ * 0.42 * exp(-abs(b.x - x) * 240.0) * smoothstep(long_, 0.0, down);
    }
    for (float k = 0.0; k < 4.0; k++) { // frilled arms
      float x = (k - 1.5) * 0.045 + 0.05 * sin(down * 6.0 + k * 2.0 - t * 0.8) * (0.3 + down);
      float wide = 0.020 + 0.014 * sin(down * 50.0 + k * 3.0 + 3.0 * noise(vec2(down * 20.0, k)));
      c += mix(glow_, vec3(1.0, 0.9, 0.85), 0.4) * 0.42 * smoothstep(wide, 0.0, abs(b.x - x)) * smoothstep(0.75, 0.0, down);
    }
  }
  return c;
}
vec3 picture(vec2 at) {
  float t = time * 2.0 * PI;
  vec3 c = mix(rgb(0x020616), rgb(0x0d3f7a), smoothstep(-1.2, 1.5, at.y + 0.3 * sin(at.x * 2.0)));
  vec2 ray = turned(0.2) * at;
  c += rgb(0x4a9ad8) * 0.20 * smoothstep(0.3, 0.9, noise(vec2(ray.x * 4.0 + 0.3 * sin(t), 1.0))) * smoothstep(-0.8, 1.4, at.y);
  c += medusa(turned(0.22) * (at - vec2(-0.12, 0.38 + 0.02 * sin(t))) / 1.35, 0.0, t);
  c += medusa(turned(-0.35) * (at - vec2(0.60, -0.22 + 0.02 * sin(t + 1.0))) / 0.72, 1.0, t) * 0.75;
  c += medusa(turned(0.5) * (at - vec2(-0.68, -0.52)) / 0.42, 2.0, t) * 0.5;
  for (float k = 0.0; k < 3.0; k++) {
    vec2 p = (at + vec2(0.02 * sin(t + k), 0.0)) * (12.0 + 9.0 * k) + k * 5.0, cell = floor(p);
    c += rgb(0x9ad0ff) * 0.28 * step(0.72, hash(cell + k)) * smoothstep(0.13, 0.0, length(p - cell - 0.3 - 0.4 * hash2(cell)));
  }
  return c;
}
