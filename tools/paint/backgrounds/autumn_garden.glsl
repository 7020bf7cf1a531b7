// Maples over a path, when the lamps have just been lit.
float crown(vec2 p, float id) {
  return length(p * vec2(0.9, 1.15)) - 0.46 + 0.42 * (clouds(p * 5.0 + id * 7.0, 6) - 0.42) + 0.10 * (noise(p * 42.0 + id) - 0.5);
}
vec3 leaves(vec2 p, float id) {
  vec3 tint = id < 1.0 ? rgb(0xc8501c) : id < 2.0 ? rgb(0xd88a24) : id < 3.0 ? rgb(0xa8301c) : rgb(0xc86a20);
  float lit = smoothstep(-0.5, 0.6, (p.y * 0.8 - p.x * 0.5) + 0.8 * (clouds(p * 9.0 + id, 4) - 0.5));
  return tint * (0.12 + 0.75 * lit * clouds(p * 30.0 + id * 3.0, 4));
}
// Leaves on the ground: black where there is none.
vec3 fallen(vec2 p, float many) {
  vec3 c = vec3(0);
  for (float i = 0.0; i < 3.0; i++) {
    vec2 q = p * (0.8 + 0.3 * i) + i * 13.0, cell = floor(q), r = hash2(cell + i);
    vec2 d = turned(r.x * 6.0) * (q - cell - 0.3 - 0.4 * r);
    float leaf = length(d * vec2(1.0, 1.9)) - 0.34;
    if (r.y < many && leaf < 0.0) c = mix(rgb(0xb0441c), rgb(0xe0a030), hash(cell + 5.0)) * (0.4 + 0.6 * r.x);
  }
  return c;
}
vec3 picture(vec2 at) {
  vec3 c = mix(rgb(0x8a5a44), rgb(0x1a1c30), smoothstep(-0.2, 1.2, at.y));
  for (float row = 0.0; row < 3.0; row++) {
    float far = 0.18 + 0.20 * row;
    for (float k = 0.0; k < 6.0; k++) {
      vec2 p = (at - vec2(-1.15 + 0.46 * k + 0.22 * row, 0.12 + 0.10 * row)) / (0.55 + 0.15 * row);
      if (row > 0.5 && abs(at.x) < 0.16 * row) continue;
      float edge = crown(p, k + row * 6.0);
      c = mix(c, mix(rgb(0x6a4a40), leaves(p, mod(k + row, 4.0)), 0.35 + far), smoothstep(0.03, -0.02, edge));
    }
  }
  float line = -0.22;
  if (at.y < line + 0.03 * noise(at.x * 9.0)) {
    float down = line + 0.05 - at.y, far = 0.4 / down;
    float x = at.x - 0.10 * sin(far * 0.9);
    float path = abs(x) - 0.06 - 0.46 * down;
    vec2 ground = vec2(at.x * far, far) * vec2(26.0, 20.0);
    vec3 grass = mix(rgb(0x161c10), rgb(0x38341a), noise(ground * 1.4));
    vec3 leaf = fallen(ground, 0.30 + 0.6 * clouds(ground * 0.08, 3));
    if (leaf.r > 0.0) grass = leaf;
    vec3 stone = mix(rgb(0x33262a), rgb(0x6a4e44), clouds(ground * 0.5, 4));
    leaf = fallen(ground + 40.0, 0.25);
    if (leaf.r > 0.0) stone = leaf;
    c = mix(grass, stone, smoothstep(0.01, -0.01, path)) * 0.55;
  }
  for (float i = 0.0; i < 2.0; i++) { // the two that stand in front
    float side = i * 2.0 - 1.0;
    vec2 p = vec2(at.x * side, at.y);
    float trunk = abs(p.x - 0.88 + 0.10 * sin(p.y * 2.4) + 0.14 * smoothstep(0.1, 0.9, p.y)) - 0.075 - 0.05 * smoothstep(-0.3, -0.6, p.y) + 0.02 * noise(p * 14.0);
    if (at.y > -0.62) c = mix(c, mix(rgb(0x0e0808), rgb(0x4a2c1c), smoothstep(0.06, -0.08, p.x - 0.86) * noise(p * vec2(30.0, 7.0))), smoothstep(0.006, -0.004, trunk));
    vec2 q = (p - vec2(0.72, 0.86)) / 1.15;
    c = mix(c, leaves(q * vec2(side, 1.0), i * 2.0) * 1.15, smoothstep(0.02, -0.02, crown(q, i + 20.0)));
  }
  for (float i = 0.0; i < 4.0; i++) { // lamps along the path
    float size_ = 1.0 / (1.0 + 0.8 * i), side = mod(i, 2.0) * 2.0 - 1.0;
    vec2 l = at - vec2(side * (0.10 + 0.38 * size_) * 0.95, -0.19 + 0.36 * size_ - 0.42 * size_ * size_ * 0.3);
    if (abs(l.x) < 0.008 * size_ && l.y < 0.0 && l.y > -0.62 * size_) c = rgb(0x0a0808);
    c += rgb(0xffb050) * (2.4 * smoothstep(0.042, 0.030, length(l) / size_) + 0.42 * exp(-length(l) / size_ * 4.5));
  }
  for (float i = 0.0; i < 22.0; i++) { // leaves in the air
    vec2 p = turned(i * 1.3) * (at - vec2(hash(i) * 2.0 - 1.0, hash(i + 30.0) * 2.2 - 1.0));
    float s = 0.012 + 0.016 * hash(i + 7.0);
    c = mix(c, (i < 11.0 ? rgb(0xd86a20) : rgb(0xe0a838)) * 0.7, smoothstep(1.0, 0.8, length(p * vec2(1.0, 2.0)) / s));
  }
  return c;
}
