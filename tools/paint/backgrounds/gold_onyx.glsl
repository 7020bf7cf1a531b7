// Black stone, polished, with gold in its cracks.
vec3 picture(vec2 at) {
  vec2 p = turned(0.5) * at * 1.1 + 3.0;
  vec2 w = vec2(clouds(p * 1.3, 6), clouds(p * 1.3 + 5.2, 6));
  vec2 q = p + 1.5 * (w - 0.5);
  float smoke = clouds(q * 2.0 + 9.0, 7);
  vec3 c = mix(rgb(0x050506), rgb(0x2c2620), smoothstep(0.35, 0.75, smoke));
  c += rgb(0x5a4a38) * 0.5 * pow(smoothstep(0.45, 0.8, clouds(q * vec2(1.0, 3.0), 6)), 2.0);
  float gold = 0.0, halo = 0.0;
  for (float i = 0.0; i < 3.0; i++) {
    float many = 0.75 + 0.85 * i;
    vec2 v = q * many + i * 7.3;
    float here = clouds(v, 4) - 0.47;
    // As wide everywhere, however steep the stone's pattern is.
    float steep = length(vec2(clouds(v + vec2(0.01, 0), 4), clouds(v + vec2(0, 0.01), 4)) - 0.47 - here) * 100.0;
    float n = abs(here) / (steep * many + 0.25);
    float thick = 0.0004 + 0.020 * smoothstep(0.32, 0.80, noise(q * 1.7 + i * 3.0)) / (1.0 + 1.1 * i);
    gold = max(gold, smoothstep(thick, thick * 0.35, n));
    halo += exp(-n * 40.0) * thick * 30.0;
  }
  float grain = clouds(at * 34.0, 3);
  float sheen = pow(0.5 + 0.5 * sin(dot(at, vec2(2.2, 1.7)) + 4.0 * w.x + 2.0 * grain), 3.0);
  c += rgb(0xb07a30) * halo * 0.25;
  c = mix(c, mix(rgb(0x7a4a14), rgb(0xffdc94), sheen) * (0.7 + 0.6 * grain), gold);
  return c + vec3(0.035, 0.032, 0.03) * smoothstep(0.5, 0.0, abs(at.x * 0.8 + at.y * 0.6 - 0.3)); // light on the polish
}
