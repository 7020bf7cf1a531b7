// The milky way over a mountain lake; somebody reads in a tent.
vec3 night(vec2 at) {
  vec3 c = mix(rgb(0x24405c), rgb(0x070b1a), smoothstep(-0.1, 1.1, at.y));
  c += rgb(0x7a4a3a) * 0.45 * exp(-square((at.y + 0.02) * 4.0));
  vec2 band = turned(1.02) * (at - vec2(0.12, 0.45));
  float river = exp(-square(band.y * 3.2 + 0.5 * (clouds(band * 2.0, 4) - 0.5)));
  float dust = clouds(band * vec2(2.2, 4.5) + 5.0, 7);
  c += river * mix(rgb(0x6a7ab8), rgb(0xd8a890), smoothstep(0.3, -0.5, band.x)) * (0.25 + 1.0 * clouds(band * 4.0, 6)) * 0.8;
  c *= 1.0 - 0.85 * river * smoothstep(0.46, 0.66, dust);
  for (float k = 0.0; k < 3.0; k++) {
    float many = 55.0 + 50.0 * k;
    vec2 p = at * many, cell = floor(p), r = hash2(cell + k * 71.0);
    float bright = pow(hash(cell + 3.3 + k), 26.0 - 17.0 * river) * (1.8 - 0.4 * k);
    float d = length(p - cell - 0.2 - 0.6 * r);
    c += mix(vec3(0.7, 0.8, 1.0), vec3(1.0, 0.8, 0.6), r.x) * bright * 3.0 * smoothstep(0.16, 0.0, d);
  }
  return c;
}
float peaks(float x) { return 0.03 + 0.62 * ridges(vec2(x * 0.8 + 1.1, 2.0), 7) * smoothstep(1.9, 0.1, abs(x + 0.35)); }
vec3 above(vec2 at) {
  vec3 c = night(at);
  float top = peaks(at.x), below = top - at.y;
  if (below > 0.0) {
    float snow = smoothstep(0.50, 0.62, ridges(vec2(at.x * 4.0, at.y * 3.0 + 2.0), 6) + 0.35 * at.y);
    c = mix(rgb(0x0c1424), rgb(0x5a7090) * 0.5, snow) + rgb(0x24405c) * 0.25 * smoothstep(0.3, 0.0, at.y);
  }
  float trees = 0.0;
  float cell = floor(at.x * 46.0);
  for (float k = -1.0; k <= 1.0; k++) trees = max(trees, 0.03 + 0.085 * hash(cell + k) * (0.4 + abs(at.x)) - abs(at.x * 46.0 - cell - k - 0.5) / 46.0 * (4.0 + 2.0 * noise(at.y * 220.0)));
  return mix(c, rgb(0x04070c), smoothstep(0.0, 0.004, trees - at.y));
}
vec3 picture(vec2 at) {
  float shore = -0.30;
  vec2 p = vec2(at.x, at.y - shore);
  vec3 c;
  if (p.y > 0.0) c = above(p);
  else {
    float wave = (noise(vec2(at.x * 5.0, p.y * 70.0)) - 0.5) * 0.035 * smoothstep(0.0, -0.5, p.y);
    c = above(vec2(p.x + wave, -p.y * 1.02 + abs(wave))) * mix(0.75, 0.45, -p.y) + rgb(0x060a14) * 0.5;
  }
  // the near shore with the tent
  float bank = -0.86 + 0.08 * clouds(vec2(at.x * 2.0, 1.0), 5) + 0.16 * smoothstep(-0.3, 0.4, at.x);
  vec2 t = at - vec2(0.42, -0.655);
  float tent = max(abs(t.x) * 1.05 + t.y - 0.19, -t.y - 0.02);
  float lamp = exp(-dot(t - vec2(0.0, 0.03), t - vec2(0.0, 0.03)) * 45.0);
  c += rgb(0xff9a3c) * 0.35 * exp(-dot(t, t) * 16.0);
  if (tent < 0.0) c = mix(rgb(0xc8581c), rgb(0xffc46a) * 2.6, lamp) * (0.75 + 0.25 * smoothstep(0.004, 0.010, abs(t.x + 0.02 * t.y)));
  float grass = bank + 0.018 * noise(at.x * 190.0) + 0.012 * noise(at.x * 420.0);
  vec3 ground = rgb(0x05070a) + rgb(0xff8a30) * 0.30 * exp(-dot(t * vec2(1, 2.2), t * vec2(1, 2.2)) * 14.0) * smoothstep(0.25, 0.7, noise(at * vec2(160.0, 40.0)));
  return mix(c, ground, smoothstep(0.0, 0.004, grass - at.y));
}
