// A whole valley lets its lanterns go.
vec3 lanterns(vec3 c, vec2 at, float layer, float t) {
  float many = 1.5 + 1.25 * layer, rows = 2.0 + layer;
  vec2 p = at * many + vec2(layer * 3.7, -time * rows);
  vec2 cell0 = floor(p);
  for (float j = -1.0; j <= 1.0; j++)
    for (float i = -1.0; i <= 1.0; i++) {
      vec2 cell = cell0 + vec2(i, j), id = vec2(cell.x, mod(cell.y, rows)) + layer * 17.0;
      float r = hash(id);
      if (r < 0.30 || layer < 1.0 && r < 0.62) continue;
      vec2 q = p - cell - 0.5 - 0.55 * (hash2(id) - 0.5) - vec2(0.07 * sin(t + r * 30.0), 0.0);
      q = turned(0.10 * sin(t + r * 20.0)) * q / (0.75 + 0.35 * r);
      float up = smoothstep(-0.55, -0.10, at.y);
      float wide = 0.105 + 0.035 * q.y / 0.15 - 0.9 * square(max(q.y - 0.07, 0.0)) * 9.0;
      float d = max(abs(q.x) - wide, abs(q.y) - 0.155);
      float flame = exp(-dot(q - vec2(0.0, -0.11), q - vec2(0.0, -0.11)) * 45.0) * (0.9 + 0.1 * sin(t * 3.0 + r * 40.0));
      c += rgb(0xff8a30) * 0.20 * exp(-length(q) * 5.0) * up;
      vec3 paper = mix(rgb(0xb0441a), rgb(0xffc060), flame) * (0.42 + 0.95 * flame) * (0.88 + 0.12 * cos(q.x / wide * 4.5));
      c = mix(c, paper, smoothstep(0.012, -0.008, d) * up);
    }
  return c;
}
vec3 picture(vec2 at) {
  float t = time * 2.0 * PI;
  vec3 c = mix(rgb(0x4a3a6a), rgb(0x0c1030), smoothstep(-0.1, 1.2, at.y)) + rgb(0xe07a4a) * 0.30 * exp(-square((at.y + 0.05) * 2.6));
  vec2 s = at * 42.0, star = floor(s);
  c += vec3(0.9) * pow(hash(star), 28.0) * smoothstep(0.18, 0.0, length(s - star - 0.3 - 0.4 * hash2(star)));
  c = lanterns(c, at, 4.0, t);
  c = lanterns(c, at, 3.0, t);
  for (float i = 0.0; i < 4.0; i++) {
    float x = at.x, open = 0.85 * x * x;
    float top = -0.02 - 0.19 * i + (0.34 + 0.10 * i) * open + 0.34 * (clouds(vec2(x * (1.4 + 0.2 * i) + i * 7.0, i), 6) - 0.45);
    vec3 hill = mix(rgb(0x4a4070), rgb(0x0a0c1a), i / 3.0 * 0.9 + 0.1);
    hill += rgb(0xe88a50) * 0.14 * smoothstep(0.25, 0.0, top - at.y) * (1.0 - i / 4.0);
    float mist = smoothstep(0.02, 0.30, top - at.y) * (1.0 - 0.25 * i);
    hill = mix(hill, rgb(0x6a5078) * 0.7, 0.45 * mist);
    c = mix(c, hill, smoothstep(0.0, 0.005, top - at.y));
    if (i == 2.0) c = lanterns(c, at, 2.0, t);
  }
  // the village along the river
  float down = -0.58 - at.y;
  if (down > 0.0) {
    float bend = 0.20 * sin(down * 5.0 + 0.6), wide = 0.012 + 0.42 * down;
    float river = abs(at.x - bend * (0.4 + down)) - wide;
    float wave = noise(vec2(at.x * 7.0 + 0.5 * sin(t), at.y * 55.0 + 0.6 * cos(t)));
    vec3 water = mix(rgb(0x2a2a54), rgb(0xe88a48), 0.50 * smoothstep(0.52, 0.95, wave)) * 0.75;
    c = mix(c, water, smoothstep(0.01, -0.01, river) * smoothstep(0.0, 0.12, down));
    vec2 h = vec2(at.x * 17.0 / (0.6 + down), down * 13.0), cell = floor(h), f = fract(h);
    float r = hash(cell), close = smoothstep(0.45, 0.05, river);
    vec2 lamp_ = f - 0.25 - 0.5 * hash2(cell + 3.0);
    lamp_.x *= (0.6 + down) * 0.8;
    if (river > 0.02 && r < 0.8 * close) c += mix(rgb(0xff8a30), rgb(0xffd890), hash(cell + 8.0)) * (0.4 + r) * (1.6 * exp(-dot(lamp_, lamp_) * 170.0) + 0.20 * exp(-dot(lamp_, lamp_) * 22.0));
    c += rgb(0xff9a40) * 0.10 * close * step(0.0, river) * smoothstep(0.0, 0.15, down);
  }
  c = lanterns(c, at, 1.0, t);
  return lanterns(c, at, 0.0, t);
}
