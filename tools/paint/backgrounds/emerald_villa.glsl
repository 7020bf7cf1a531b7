// A house behind glass, doubled by its pool.
float cypress(vec2 p, float tall) {
  float y = p.y / tall;
  float wide = tall * 0.13 * sqrt(max(y * (1.02 - y), 0.0)) * (1.9 - 0.9 * y);
  return abs(p.x) - wide + 0.03 * (noise(p * 60.0) - 0.4);
}
vec3 room(vec2 p, float wide) {
  float pane = abs(fract(p.x * 5.0) - 0.5);
  vec3 c = mix(rgb(0xd88a3a), rgb(0xffd890), smoothstep(0.05, 0.28, p.y)) * (0.55 + 0.5 * noise(vec2(p.x * 6.0, 1.0)));
  c *= 0.55 + 0.45 * smoothstep(wide, 0.0, abs(p.x));
  c += rgb(0xffe8b0) * exp(-square((fract(p.x * 2.5 + 0.3) - 0.5) * 9.0) - square((p.y - 0.21) * 22.0)) * 2.0;
  if (p.y < 0.05 + 0.035 * step(0.5, noise(p.x * 14.0))) c *= 0.18; // what stands in the rooms
  return c * mix(0.10, 1.0, smoothstep(0.49, 0.46, pane));
}
vec3 garden(vec2 at) {
  vec3 c = mix(rgb(0x1c6a58), rgb(0x03110f), smoothstep(0.0, 1.25, at.y));
  vec2 s = at * 42.0, cell = floor(s);
  c += vec3(0.8, 1.0, 0.9) * pow(hash(cell), 30.0) * smoothstep(0.16, 0.0, length(s - cell - 0.3 - 0.4 * hash2(cell)));
  float hill = 0.42 + 0.42 * (clouds(vec2(at.x * 0.9 + 3.0, 1.0), 6) - 0.2) * (0.7 + 0.3 * at.x);
  c = mix(c, mix(rgb(0x0c3a30), rgb(0x041a16), smoothstep(0.2, 0.8, at.y)), smoothstep(0.0, 0.006, hill - at.y));
  for (float i = 0.0; i < 9.0; i++) {
    float x = i < 5.0 ? -1.05 + 0.13 * i : 0.74 + 0.11 * (i - 5.0);
    float tall = 0.62 + 0.42 * hash(i + 3.0);
    c = mix(c, rgb(0x052018) + rgb(0x2a7a58) * 0.25 * noise(at * 50.0), smoothstep(0.008, -0.004, cypress(at - vec2(x, 0.02), tall)));
  }
  vec2 low = at - vec2(0.03, 0.03), high = at - vec2(0.20, 0.40);
  c += rgb(0xffb860) * 0.20 * exp(-dot(low * vec2(0.9, 2.0), low * vec2(0.9, 2.0)) * 2.0);
  if (abs(low.x) < 0.66 && low.y > 0.0 && low.y < 0.31) c = room(low, 0.8);
  if (abs(high.x) < 0.40 && high.y > 0.0 && high.y < 0.24) c = room(high + vec2(0.3, 0.02), 0.7);
  float slabs = min(box(low - vec2(0.02, 0.335), vec2(0.76, 0.026), 0.004), box(high - vec2(0.03, 0.262), vec2(0.50, 0.024), 0.004));
  float posts = min(abs(abs(low.x) - 0.67) - 0.012, 1.0);
  if (posts < 0.0 && low.y > 0.0 && low.y < 0.32) c = rgb(0x7ab89a) * 0.3;
  if (slabs < 0.0) c = mix(rgb(0x0e3028), rgb(0xa8d8bc), 0.35 + 0.25 * at.x) * 0.55;
  float hedge = 0.05 + 0.05 * clouds(vec2(at.x * 9.0, 0.0), 4);
  if (abs(at.x - 0.05) > 0.70) c = mix(c, rgb(0x0a3a28) * (0.5 + noise(at * 70.0)), smoothstep(0.0, 0.01, hedge + 0.03 - at.y));
  return c;
}
vec3 picture(vec2 at) {
  float edge = -0.20;
  if (at.y > edge) return garden(vec2(at.x, at.y - edge));
  float down = edge - at.y;
  if (down < 0.035) return mix(rgb(0x5a8a74), rgb(0x1a4a3a), down / 0.035) * 0.6;
  float far = 1.0 / (0.12 + down);
  vec2 w = vec2(at.x * far * 2.0, far * 4.0);
  float wave = clouds(w, 4) - 0.47;
  vec3 c = garden(vec2(at.x + wave * 0.10, (down - 0.03) * 0.85 + abs(wave) * 0.08)) * 0.55;
  vec2 q = w * 0.9 + 0.8 * vec2(noise(w * 0.8), noise(w * 0.8 + 7.0));
  float net = pow(1.0 - abs(noise(q) * 2.0 - 1.0), 7.0) + pow(1.0 - abs(noise(q * 1.7 + 4.0) * 2.0 - 1.0), 7.0);
  c += rgb(0x10a87c) * (0.30 + 0.55 * net) * exp(-square((down - 0.42) * 1.5));
  return c;
}
