float tongue(vec2 p, float t) {
  p.x += 0.10 * (noise(vec2(p.y * 3.0 - t * 3.0, 1.0)) - 0.5) * (p.y + 0.3) * 2.0;
  float n = clouds(vec2(p.x * 4.2, p.y * 2.3 - t * 2.6), 5) + 0.5 * clouds(vec2(p.x * 9.0 + 4.0, p.y * 4.6 - t * 4.2), 4);
  float shape = length(vec2(p.x * (1.9 + 1.7 * max(p.y, 0.0)), min(p.y, 0.0) * 2.6)) + 0.62 * max(p.y, 0.0);
  return n * 1.25 - shape * 1.35 - 0.12;
}
vec3 picture(vec2 at) {
  float t = time * 4.5;
  float flicker = 0.85 + 0.25 * noise(t * 3.0);
  vec3 c = mix(rgb(0x10182c), rgb(0x03050a), smoothstep(-0.3, 1.6, at.y));
  vec2 q = at * 40.0, star = floor(q);
  c += vec3(1.2) * pow(hash(star), 30.0) * smoothstep(0.2, 0.0, length(q - star - 0.5)) * smoothstep(0.3, 0.9, at.y);
  for (float i = 0.0; i < 3.0; i++) { // firs at the edge of the light
    float many = 5.5 - i, cell = floor(at.x * many + i * 0.4);
    for (float k = -1.0; k <= 1.0; k++) {
      float r = hash(cell + k + i * 9.0), tall = 0.75 + 0.5 * r + 0.1 * i;
      vec2 p = vec2(at.x - (cell + k + 0.5 - i * 0.4) / many, (at.y + 0.45 + 0.1 * i) / tall);
      float wide = 0.26 * (1.0 - p.y) * (0.55 + 0.5 * (1.0 - fract(p.y * 8.0 + 0.4 * noise(vec2(p.x * 30.0, cell)))));
      vec3 fir = rgb(0x070b10) + rgb(0xff7a2c) * 0.07 * flicker * exp(-length(at - vec2(0, -0.6)) * 1.0) * (1.0 + i);
      c = mix(c, fir, smoothstep(0.005, -0.003, abs(p.x) - wide) * step(0.0, p.y) * step(p.y, 1.0));
    }
  }
  float ground = -0.50 + 0.03 * noise(at.x * 5.0);
  vec2 f = at - vec2(0.0, -0.84);
  float near_ = exp(-dot(f * vec2(0.8, 2.0), f * vec2(0.8, 2.0)) * 1.3);
  if (at.y < ground) c = rgb(0x0c0a0a) + rgb(0xff7a30) * 0.50 * near_ * flicker * (0.3 + clouds(at * vec2(16.0, 40.0), 4));
  c += rgb(0xff6a20) * 0.30 * flicker * exp(-length(at - vec2(0, -0.5)) * 2.3);
  for (float i = 0.0; i < 11.0; i++) { // stones round the fire
    float a = i / 11.0 * 2.0 * PI + 0.2;
    vec2 p = f - vec2(0.48 * cos(a), 0.13 * sin(a) - 0.05);
    float d = length(p * vec2(1.0, 1.35)) - 0.075 - 0.015 * hash(i);
    if (sin(a) < 0.15) continue;
    c = mix(c, rgb(0x2a2220) * (0.5 + 0.9 * flicker * smoothstep(0.05, -0.08, p.y)), smoothstep(0.004, -0.004, d));
  }
  float fire = tongue((f - vec2(0, 0.03)) / 0.80, t);
  vec3 flame = mix(vec3(1.0, 0.16, 0.02), vec3(1.0, 0.62, 0.16), smoothstep(0.05, 0.4, fire));
  flame = mix(flame, vec3(1.0, 0.92, 0.62), smoothstep(0.35, 0.85, fire));
  vec3 logs = c;
  for (float i = 0.0; i < 5.0; i++) {
    float a = -1.15 + 0.57 * i;
    vec2 from = vec2(0.36 * sin(a) * 1.1, -0.07 - 0.03 * cos(a)), to = vec2(-0.10 * sin(a), 0.15 + 0.02 * i);
    float d = segment(f, from, to) - 0.042;
    float ember = smoothstep(0.45, 0.75, noise(f * 26.0 + i * 5.0 + 0.3 * sin(t + i)));
    logs = mix(logs, mix(rgb(0x140c0a), vec3(1.6, 0.45, 0.08) * flicker, ember * smoothstep(-0.05, 0.15, f.y)), smoothstep(0.004, -0.004, d));
  }
  c = logs + flame * smoothstep(0.0, 0.28, fire) * 1.45;
  for (float i = 0.0; i < 26.0; i++) { // sparks
    float life = fract(hash(i) + time * (1.0 + floor(2.0 * hash(i + 3.0))));
    vec2 s = vec2((hash(i + 9.0) - 0.5) * 0.4 + 0.22 * sin(life * 5.0 + i) * life, -0.62 + 1.75 * life);
    c += vec3(1.0, 0.5, 0.15) * 2.4 * (1.0 - life) * smoothstep(0.011, 0.0, length((at - s) * vec2(1.0, 0.6)));
  }
  // the near stones stand before the flames
  for (float i = 0.0; i < 8.0; i++) {
    float a = PI + (i + 0.5) / 8.0 * PI;
    vec2 p = f - vec2(0.50 * cos(a), 0.13 * sin(a) - 0.05);
    float d = length(p * vec2(1.0, 1.35)) - 0.080 - 0.018 * hash(i + 4.0);
    c = mix(c, rgb(0x241c1a) * (0.30 + 1.6 * flicker * smoothstep(0.02, 0.09, p.y)), smoothstep(0.004, -0.004, d));
  }
  return c;
}
