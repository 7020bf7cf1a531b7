// Waves that run out on a beach, seen by a bird.
vec3 picture(vec2 at) {
  vec2 p = turned(0.35) * at;
  float edge = p.x + 0.10 * sin(p.y * 2.3 + 0.5) + 0.12 * (clouds(p * 1.5, 4) - 0.5);
  vec3 sand = mix(rgb(0xd8b98c), rgb(0xf0dcb8), clouds(at * 5.0, 6)) * (0.92 + 0.16 * noise(at * 260.0));
  sand *= mix(0.62, 1.0, smoothstep(-0.02, 0.26, edge + 0.05 * clouds(p * 4.0, 3)));
  float deep = smoothstep(0.05, -1.5, edge);
  vec3 sea = mix(rgb(0x7fd8cc), rgb(0x0d5f80), pow(deep, 0.6));
  vec2 q = p * 6.0 + 0.6 * vec2(clouds(p * 5.0, 3), clouds(p * 5.0 + 9.0, 3));
  float net = 1.0 - abs(noise(q) * 2.0 - 1.0);
  net = max(net, 1.0 - abs(noise(q * 1.7 + 4.0) * 2.0 - 1.0));
  sea += 0.22 * pow(net, 9.0) * (1.0 - deep);
  sea *= 0.86 + 0.25 * clouds(p * vec2(9.0, 2.5), 5);
  vec3 c = mix(sea, sand, smoothstep(-0.04, 0.03, edge));
  for (float i = 0.0; i < 5.0; i++) { // each wave: a line of foam and the lace behind it
    float line = edge + i * 0.27 + 0.07 * (clouds(vec2(p.y * 2.5 + i * 8.0, i), 5) - 0.5) * (1.0 + i);
    float lace = clouds(p * 11.0 + i * 5.0, 5), holes = 1.0 - abs(noise(p * 17.0 + 2.0 * clouds(p * 8.0, 3) + i) * 2.0 - 1.0);
    float crest = smoothstep(0.045, 0.0, abs(line + 0.01 * lace)) * smoothstep(0.25, 0.5, lace + 0.3 * (1.0 - i * 0.15));
    float tail = smoothstep(-0.25 + 0.03 * i, -0.01, line) * step(line, 0.0) * smoothstep(0.62, 0.92, holes + 0.2 * lace);
    c = mix(c, vec3(1.0, 0.99, 0.96) * 1.15, clamp(crest * (1.0 - 0.14 * i) + tail * (0.85 - 0.17 * i), 0.0, 1.0));
  }
  // two parasols, two towels
  for (float i = 0.0; i < 2.0; i++) {
    vec2 u = at - vec2(0.66 + 0.12 * i, 0.30 - 0.46 * i);
    float a = atan(u.x, u.y), r = length(u);
    c *= mix(0.55, 1.0, smoothstep(-0.01, 0.02, length(u - vec2(-0.06, -0.05)) - 0.105));
    vec2 t = turned(0.5 - i) * (u - vec2(-0.02, 0.17));
    c = mix(c, i < 0.5 ? rgb(0x2f6f8a) : rgb(0xe8c050), smoothstep(0.004, 0.0, box(t, vec2(0.045, 0.085), 0.008)));
    vec3 cloth = mix(rgb(0xfaf3e6), i < 0.5 ? rgb(0xd9482f) : rgb(0x2f8a8a), step(0.0, sin(a * 5.0)));
    c = mix(c, cloth * (0.85 + 0.25 * sin(a + 2.2)), smoothstep(0.004, 0.0, r - 0.105 + 0.006 * abs(cos(a * 5.0))));
  }
  return c * 0.95;
}
