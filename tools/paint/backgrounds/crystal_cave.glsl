// Crystals that breathe light, over still water.
vec3 crystal(vec3 c, vec2 p, float turn, float tall, float wide, vec3 tint, float glow_) {
  p = turned(turn) * p;
  float y = p.y / tall, x = p.x / wide;
  float shoulder = 0.80 + 0.07 * clamp(x, -1.0, 1.0);
  float half_ = y < shoulder ? 0.78 + 0.22 * y / shoulder : (1.02 - y) / (1.02 - shoulder);
  float d = max((abs(x) - half_) * wide, -p.y);
  c += tint * 0.10 * glow_ * exp(-max(d, 0.0) * 7.0);
  if (d > 0.004) return c;
  float ridge = 0.28, side = smoothstep(-0.03, 0.03, x - ridge * half_), left = smoothstep(0.03, -0.03, x + 0.52 * half_);
  float face = mix(mix(0.55, 0.20, side), 0.95, left);
  if (y > shoulder - 0.03 * sin(x * 3.0)) face = mix(mix(0.80, 0.35, side), 1.25, left);
  float flaw = clouds(vec2(x * 1.5 + turn * 7.0, y * 6.0), 5);
  vec3 inner = tint * (0.12 + 0.75 * face * face) * (0.55 + 0.75 * flaw);
  inner += tint * glow_ * 0.75 * exp(-y * 2.1) * (0.6 + 0.6 * flaw);
  inner += vec3(0.75, 0.9, 1.0) * 0.35 * smoothstep(0.045, 0.0, min(abs(x - ridge * half_), abs(x + 0.52 * half_)));
  inner += mix(tint, vec3(1), 0.5) * 0.5 * smoothstep(0.008, 0.0, abs(d + 0.004));
  return mix(c, inner, smoothstep(0.004, -0.003, d));
}
vec3 cave(vec2 at, float t) {
  float rock = ridges(at * vec2(1.7, 1.3) + 4.0, 7);
  float open = length((at - vec2(0.05, 0.42)) * vec2(1.0, 0.72));
  vec3 c = mix(rgb(0x2a6a90), rgb(0x10183c), smoothstep(0.0, 0.75, open)) * (0.35 + 0.85 * clouds(at * 3.0, 5));
  c = mix(c, mix(rgb(0x05060e), rgb(0x28305a), rock) * (0.55 + 0.5 * exp(-open)), smoothstep(0.52, 0.72, open + 0.25 * (rock - 0.3)));
  for (float i = 0.0; i < 9.0; i++) { // they also hang from above
    float r = hash(i + 50.0);
    vec2 p = vec2(at.x + 1.0 - 0.25 * i, 1.95 - at.y);
    c = crystal(c, p, 0.25 * (r - 0.5), 0.45 + 0.45 * r, 0.060 + 0.035 * hash(i + 3.0), mix(rgb(0x3a5ac8), rgb(0x7a4ad8), r) * 0.55, 0.2 + 0.15 * sin(t + i));
  }
  for (float k = 0.0; k < 3.0; k++)
    for (float i = 0.0; i < 8.0; i++) {
      float r = hash(i + k * 13.0), x = -1.05 + 0.30 * i + 0.09 * k, off = x - 0.05;
      if (k > 1.0 && abs(off) < 0.42) continue;
      float tall = (k < 1.0 ? 0.95 * exp(-off * off * 1.3) : 0.55) * (0.55 + 0.55 * r);
      vec3 tint = r < 0.35 ? rgb(0x28c8d8) : r < 0.65 ? rgb(0x5a78f0) : r < 0.85 ? rgb(0xa05cf0) : rgb(0xe070c8);
      c = crystal(c, at - vec2(x, -0.05 - 0.05 * k), off * (0.55 + 0.2 * k) + 0.35 * (r - 0.5), tall, 0.075 + 0.055 * hash(i + k * 7.0 + 2.0), tint, 0.60 + 0.35 * sin(t + r * 25.0));
    }
  return c;
}
vec3 picture(vec2 at) {
  float t = time * 2.0 * PI, line = -0.46;
  vec3 c;
  if (at.y > line) c = cave(vec2(at.x, at.y - line), t);
  else {
    float down = line - at.y;
    float wave = (noise(vec2(at.x * 4.0 + 0.4 * sin(t), at.y * 42.0 + 0.6 * cos(t))) - 0.5) * 0.05 * (0.15 + down);
    c = cave(vec2(at.x + wave, down * 1.02 + abs(wave)), t) * vec3(0.45, 0.55, 0.62) + rgb(0x0a2a48) * 0.30;
    c += rgb(0x7ad0e8) * 0.25 * exp(-down * 90.0);
  }
  for (float i = 0.0; i < 34.0; i++) { // dust that has caught the light
    float r = hash(i + 2.0), up = fract(hash(i + 60.0) + time);
    vec2 p = at - vec2(hash(i) * 2.0 - 1.0 + 0.06 * sin(t + i), up * 2.6 - 1.2);
    c += mix(rgb(0x8ae8f0), rgb(0xd8a8ff), r) * 1.1 * exp(-dot(p, p) * 30000.0 * (0.4 + r)) * sin(up * PI);
  }
  return c;
}
