// A pagoda over the pond, lanterns, and petals on the air.
vec3 shore(vec2 at, float t) {
  vec3 c = mix(rgb(0x2c4a6a), rgb(0x080c20), smoothstep(0.0, 1.3, at.y)) + rgb(0x9a4a5a) * 0.22 * exp(-square((at.y - 0.2) * 2.4));
  vec2 m = at - vec2(-0.42, 0.98);
  float r = length(m) / 0.17;
  c += rgb(0xc8d8e8) * 0.22 * exp(-r * 0.9);
  c = mix(c, rgb(0xf4e8d0) * (0.95 - 0.35 * smoothstep(0.42, 0.62, clouds(m * 11.0, 5))), smoothstep(1.0, 0.97, r));
  float hill = 0.34 + 0.26 * clouds(vec2(at.x * 1.1 + 2.0, 0.0), 5);
  c = mix(c, rgb(0x14283a), smoothstep(0.0, 0.01, hill - at.y));
  // the pagoda
  vec2 p = at - vec2(0.28, 0.0);
  for (float i = 0.0; i < 5.0; i++) {
    float foot = 0.08 + 0.165 * i, wide = 0.30 - 0.035 * i;
    vec2 q = p - vec2(0.0, foot);
    if (abs(q.x) < wide * 0.60 && q.y > 0.0 && q.y < 0.12) {
      float post = abs(fract(q.x / wide * 4.2) - 0.5);
      c = mix(rgb(0x5c1a14), rgb(0xffa850) * (0.75 + 0.12 * sin(t + i)), step(post, 0.30) * step(0.035, q.y) * step(q.y, 0.10)) * 0.85;
    }
    if (abs(q.x) < wide * 0.66 && q.y > 0.0 && q.y < 0.016) c = rgb(0x8a2a1c) * 0.7;
    vec2 e = vec2(abs(q.x) / wide, q.y - 0.115);
    float lower = 0.030 * e.x * e.x * e.x, upper = lower + 0.060 * (1.0 - smoothstep(0.35, 1.05, e.x)) + 0.008;
    if (e.x < 1.06 && e.y > lower && e.y < upper) c = mix(rgb(0x0c1420), rgb(0x4a5a6a), 0.5 + 0.5 * sin(q.x * 210.0)) * (0.35 + 0.6 * smoothstep(lower, upper, e.y));
    c += rgb(0xffa040) * 0.9 * exp(-dot(vec2(e.x * wide - wide * 0.96, e.y + 0.020), vec2(e.x * wide - wide * 0.96, e.y + 0.020)) * 9000.0);
  }
  if (abs(p.x) < 0.006 && p.y > 0.89 && p.y < 1.10) c = rgb(0x8a6a3c) * 0.7;
  c += rgb(0xff9a40) * 0.14 * exp(-length((p - vec2(0.0, 0.4)) * vec2(1.6, 1.0)) * 3.0);
  for (float i = 0.0; i < 9.0; i++) { // pines and maples
    float x = i < 5.0 ? -1.05 + 0.17 * i : 0.62 + 0.13 * (i - 5.0);
    vec2 q = (at - vec2(x, 0.10 + 0.10 * hash(i))) / (0.20 + 0.09 * hash(i + 5.0));
    float edge = length(q * vec2(0.85, 1.2)) - 0.85 + 0.9 * (clouds(q * 2.6 + i * 5.0, 5) - 0.45);
    vec3 tint = hash(i + 3.0) < 0.4 ? rgb(0x8a2a2c) : rgb(0x1c4434);
    c = mix(c, tint * (0.16 + 0.55 * clouds(q * 12.0 + i, 4) * smoothstep(-0.7, 0.7, q.y)), smoothstep(0.05, -0.03, edge));
  }
  for (float i = 0.0; i < 4.0; i++) { // stone lanterns
    vec2 q = (at - vec2(-0.86 + 0.40 * i + 0.05 * hash(i), 0.045)) / 0.75;
    c += rgb(0xffa840) * (0.34 + 0.05 * sin(t * 2.0 + i * 2.0)) * exp(-length(q - vec2(0.0, 0.06)) * 13.0);
    if (abs(q.x) < 0.012 && abs(q.y) < 0.045) c = rgb(0x2a3038);
    if (abs(q.x) < 0.026 && abs(q.y - 0.062) < 0.018) c = rgb(0xffc878) * 1.5;
    if (q.y > 0.080 && q.y < 0.110 && abs(q.x) < 0.046 * (1.1 - (q.y - 0.080) / 0.034)) c = rgb(0x3a424c);
  }
  return mix(c, rgb(0x0a140e), smoothstep(0.0, 0.01, 0.018 + 0.03 * noise(at.x * 12.0) - at.y));
}
vec3 picture(vec2 at) {
  float t = time * 2.0 * PI, line = -0.30;
  vec3 c;
  if (at.y > line) c = shore(vec2(at.x, at.y - line), t);
  else {
    float down = line - at.y, far = 1.0 / (0.10 + down);
    float wave = noise(vec2(at.x * 5.0 + 0.5 * sin(t), at.y * 60.0 + 0.8 * cos(t))) - 0.5;
    c = shore(vec2(at.x + wave * 0.05 * (0.2 + down), down * 1.05 + abs(wave) * 0.02), t) * vec3(0.50, 0.58, 0.64) + rgb(0x081824) * 0.35;
    for (float i = 0.0; i < 11.0; i++) { // lilies
      vec2 q = at - vec2(hash(i + 1.0) * 2.2 - 1.1, line - 0.28 - 0.80 * hash(i + 11.0));
      float s = 0.05 + 0.10 * (line - at.y);
      q = q / s + vec2(0.05 * sin(t + i), 0.0);
      float leaf = length(q * vec2(1.0, 2.6)) - 1.0;
      float notch = abs(atan(q.y * 2.6, q.x) - 0.6) - 0.16;
      if (leaf < 0.0 && notch > 0.0) c = mix(rgb(0x0c2a20), rgb(0x3a6a4a), 0.4 + 0.4 * q.x) * 0.5;
      if (hash(i + 5.0) > 0.55 && length((q - vec2(0.1, 0.25)) * vec2(1.0, 1.4)) < 0.34) c = mix(rgb(0xa84a6a), rgb(0xffc8d0), smoothstep(0.0, 0.5, q.y)) * 0.7;
    }
  }
  // a branch of cherry
  vec2 b = at - vec2(-1.0, 1.20);
  float branch = abs(b.y + 0.34 * b.x * b.x + 0.05 * sin(b.x * 9.0) - 0.010 * sin(t) * b.x) - 0.022 * (1.2 - b.x);
  if (b.x < 1.1) c = mix(c, rgb(0x120a10), smoothstep(0.006, -0.004, branch));
  for (float i = 0.0; i < 46.0; i++) {
    float x = hash(i + 3.0) * 1.15;
    vec2 q = b - vec2(x, -0.34 * x * x - 0.05 * sin(x * 9.0) + 0.010 * sin(t) * x + 0.20 * (hash(i + 70.0) - 0.55));
    float a = atan(q.y, q.x) + i, s = 0.026 + 0.022 * hash(i + 8.0);
    float flower = length(q) - s * (0.72 + 0.28 * abs(cos(a * 2.5)));
    c = mix(c, mix(rgb(0xc86a88), rgb(0xffd8dc), smoothstep(s, 0.0, length(q))) * (0.35 + 0.35 * hash(i)), smoothstep(0.005, -0.004, flower));
  }
  for (float i = 0.0; i < 24.0; i++) {
    float fall = fract(hash(i + 31.0) - time);
    vec2 q = turned(i + t) * (at - vec2(hash(i) * 2.4 - 1.2 + 0.09 * sin(t + i * 2.0) + 0.25 * (1.0 - fall), fall * 3.0 - 1.5));
    c = mix(c, rgb(0xf0a8b8) * 0.75, smoothstep(1.0, 0.7, length(q * vec2(1.0, 1.8)) / (0.011 + 0.010 * hash(i + 4.0))));
  }
  return c;
}
