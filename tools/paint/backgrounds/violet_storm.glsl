// Far out at sea, and not coming nearer.
float flash(float at_, float when) { // lights up at once, and fades
  float d = fract(at_ - when);
  return smoothstep(0.0, 0.012, d) * exp(-d * 13.0) * (0.75 + 0.25 * cos(d * 90.0));
}
float bolt(vec2 p, float id) {
  float way = 0.0, step_ = 0.5, d;
  for (float i = 0.0; i < 5.0; i++) {
    way += (noise(p.y * (3.0 + 5.0 * i * i) + id * 9.0 + i * 5.0) - 0.5) * step_;
    step_ *= 0.48;
  }
  return abs(p.x - way * smoothstep(0.62, 0.45, p.y));
}
vec3 heaven(vec2 at, float t) {
  float one = flash(time, 0.985), two = flash(time, 0.47);
  vec2 drift = 0.16 * vec2(sin(t), cos(t));
  vec2 p = vec2(at.x * 1.15, at.y * 1.7) + drift * vec2(1.0, 0.5);
  vec2 w = vec2(clouds(p + 3.0, 5), clouds(p + 9.0, 5)) - 0.47;
  float thick = clouds(p * 1.25 + 1.5 * w, 7);
  float lit_ = clouds(p * 1.25 + 1.5 * w + vec2(0.06, -0.10), 7);
  vec3 c = mix(rgb(0x0a0618), rgb(0x4c2c80), smoothstep(0.30, 0.72, thick));
  c += rgb(0xa878e8) * 0.9 * max(thick - lit_ + 0.015, 0.0) * 3.2;
  c = mix(c, rgb(0xc06a9a) * 0.55, exp(-square(at.y * 5.0)) * 0.65);
  vec2 a = at - vec2(-0.32, 0.66), b = at - vec2(0.42, 0.92);
  float inside = 0.25 + 1.6 * smoothstep(0.30, 0.70, thick) * smoothstep(0.75, 0.45, lit_);
  c += rgb(0xc8a0ff) * inside * (one * exp(-dot(a, a) * 2.6) + two * exp(-dot(b, b) * 2.2)) * 0.85;
  float la = bolt(vec2(a.x, at.y), 1.0), lb = bolt(vec2(b.x + 0.1, at.y), 4.0);
  float low = smoothstep(0.66, 0.50, at.y);
  c += rgb(0xe8d8ff) * low * (one * (1.9 * smoothstep(0.007, 0.002, la) + 0.35 * exp(-la * 32.0)) + two * 0.8 * (1.6 * smoothstep(0.006, 0.002, lb) + 0.3 * exp(-lb * 32.0)));
  float rain = noise(vec2((at.x + 0.16 * at.y) * 34.0, 2.0)) * smoothstep(0.55, 0.1, at.y) * smoothstep(0.35, 0.65, noise(at.x * 2.2 + 4.0));
  return mix(c, rgb(0x4a3870), 0.35 * rain);
}
vec3 picture(vec2 at) {
  float t = time * 2.0 * PI, line = -0.40;
  if (at.y > line) return heaven(vec2(at.x, at.y - line), t);
  float down = line - at.y, far = 1.0 / (0.045 + down);
  float wave = clouds(vec2(at.x * far * 0.8 + 0.5 * sin(t), far * 2.1 + 0.6 * cos(t)), 6) - 0.48;
  float fine = noise(vec2(at.x * far * 5.0 + sin(t), far * 11.0 + cos(t))) - 0.5;
  vec3 c = heaven(vec2(at.x + 0.10 * fine, down * 0.9 + abs(wave) * 0.9), t) * 0.50;
  c = mix(c, rgb(0x0a0818), 0.30 + 0.40 * smoothstep(0.0, 1.0, down));
  return c + rgb(0x8a70c0) * 0.30 * smoothstep(0.08, 0.30, wave + 0.25 * fine);
}
