// Big split leaves, one over another, and light from above.
vec4 leaf(vec2 p, float i) {
  // a heart with cuts between its ribs
  float x = abs(p.x), y = p.y;
  float heart = length(vec2(x - 0.10, (y - 0.10) * 0.82)) - 0.52 + 0.34 * max(y, 0.0) * 0.6;
  heart = max(heart, -(length(vec2(x, (y + 0.42) * 0.8)) - 0.10));
  if (heart > 0.0) return vec4(0);
  float bend = y - 0.55 * x - 0.35 * x * x;
  float rib = fract(bend * 6.5 + 0.2), cut = abs(rib - 0.5);
  float gap = smoothstep(0.30, 0.52, x + 0.08 * sin(bend * 20.0)) * 0.33;
  float split = cut - gap * 0.5;
  if (split < 0.0 && x > 0.22) return vec4(0);
  vec3 c = mix(rgb(0x0c3a24), rgb(0x3f8a4a), smoothstep(0.08, 0.5, cut) * 0.55 + 0.35 * clouds(p * 4.0 + i, 3));
  c += rgb(0xbfe8a0) * 0.10 * smoothstep(0.06, 0.0, abs(cut - 0.5)) + rgb(0xcfe8b0) * 0.22 * smoothstep(0.012, 0.004, x);
  float shine = smoothstep(0.5, 0.0, abs(p.x + 0.22 + 0.2 * p.y)) * step(p.x, 0.0);
  return vec4(c * (0.75 + 0.25 * step(0.0, p.x)) + rgb(0xcfe8e0) * 0.16 * shine * (0.6 + 0.4 * smoothstep(0.2, 0.5, cut)), 1);
}
vec3 picture(vec2 at) {
  vec3 c = rgb(0x030a08);
  for (float i = 0.0; i < 30.0; i++) {
    float depth = i / 30.0;
    vec2 place = vec2(hash(i * 1.9 + 1.0) * 2.6 - 1.3, hash(i * 2.7 + 3.0) * 3.0 - 1.5);
    float size_ = 0.72 + 0.5 * hash(i + 5.0) + 0.35 * depth, turn = hash(i + 8.0) * 5.0 - 2.5;
    vec2 p = turned(turn) * (at - place) / size_;
    vec2 s = turned(turn) * (at - place + vec2(-0.035, 0.06)) / size_;
    c *= 1.0 - 0.62 * leaf(s, i).a;
    vec4 l = leaf(p, i);
    float from = length(at - vec2(-0.45, 0.8));
    c = mix(c, l.rgb * mix(0.20, 1.25, depth) * (0.55 + 0.95 * exp(-from * from * 0.9)), l.a);
  }
  vec2 ray = turned(0.5) * (at - vec2(-0.9, 1.5));
  return c + rgb(0xfff0b0) * 0.10 * smoothstep(0.45, 0.8, noise(ray.x * 5.0)) * smoothstep(-2.4, 0.0, ray.y);
}
