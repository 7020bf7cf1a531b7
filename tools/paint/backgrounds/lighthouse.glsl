// The lamp goes round in the mist: half a turn closes the circle, for it shines both ways.
vec3 sea(vec2 at, float t) {
  vec3 c = mix(rgb(0x4a6272), rgb(0x0c1620), smoothstep(-0.1, 1.2, at.y));
  float drift = 0.25 * sin(t), lift = 0.25 * cos(t);
  c = mix(c, rgb(0x5a7280), 0.55 * smoothstep(0.40, 0.75, clouds(vec2(at.x * 1.1 + drift, at.y * 3.2 + lift * 0.4), 6)) * smoothstep(1.3, 0.1, at.y));
  return c;
}
vec3 picture(vec2 at) {
  float t = time * 2.0 * PI;
  vec2 head = vec2(0.12, 0.52), b = at - head;
  vec3 c = sea(at, t);
  // the beam: long when it sweeps across, and straight into our eyes in between
  float turn = time * PI, across = sin(turn), towards = abs(cos(turn));
  float mist = 0.35 + 1.1 * clouds(vec2(at.x * 1.6 + 0.3 * sin(t), at.y * 3.0 + 0.2 * cos(t)), 5);
  float reach = abs(b.x) / (0.03 + abs(across));
  float wide = 0.016 + 0.085 * abs(b.x) + 0.25 * towards * towards * towards * abs(b.x);
  c += rgb(0xffe2a8) * exp(-square((b.y + 0.03 * b.x * across) / wide)) * exp(-reach * 0.85) * mist * 0.85;
  c += rgb(0xffe2a8) * (0.10 + 0.75 * pow(towards, 6.0)) * exp(-length(b) * 3.4) * (0.6 + 0.4 * mist);
  float line = -0.42;
  if (at.y < line) { // the water
    float down = line - at.y, far = 1.0 / (0.06 + down);
    float wave = clouds(vec2(at.x * far * 0.9 + 0.4 * sin(t), far * 2.2 + 0.5 * cos(t)), 5) - 0.47;
    c = mix(sea(vec2(at.x, down + abs(wave)), t) * 0.55, rgb(0x0a1a24), smoothstep(0.0, 0.9, down));
    c += rgb(0xa8c8d0) * 0.25 * smoothstep(0.10, 0.30, wave);
    c += rgb(0xffd890) * (0.12 + 0.5 * pow(towards, 4.0)) * exp(-square((at.x - head.x + 0.5 * wave) / (0.06 + 0.25 * down))) * smoothstep(-0.05, 0.22, wave) * exp(-down);
  }
  // rocks
  float rock = line - 0.08 + 0.30 * exp(-square((at.x - 0.16) * 2.0)) + 0.24 * (ridges(vec2(at.x * 2.2 + 2.0, 1.0), 6) - 0.35);
  float foot = line - 0.10 - 0.04 * noise(at.x * 7.0);
  if (at.y < rock && at.y > foot) {
    float r = ridges(at * vec2(5.0, 7.0) + 7.7, 6);
    c = mix(rgb(0x06090c), rgb(0x4a5a62), r * smoothstep(-0.75, 0.0, at.y + 0.2 * r)) + rgb(0xffd890) * 0.05 * towards * r;
  }
  float foam = clouds(vec2(at.x * 11.0 + 0.5 * sin(t), at.y * 46.0 + 0.7 * cos(t)), 4);
  c += vec3(0.6, 0.7, 0.75) * 0.45 * smoothstep(0.40, 0.75, foam) * exp(-square((at.y - foot) * 26.0)) * exp(-square((at.x - 0.16) * 1.3));
  // the tower
  vec2 p = at - vec2(head.x, -0.24);
  float tall = 0.66, wide_ = 0.105 - 0.045 * p.y / tall;
  if (abs(p.x) < wide_ && p.y > -0.05 && p.y < tall) {
    float side = p.x / wide_, shade_ = 0.25 + 0.75 * smoothstep(1.0, -0.7, side);
    float band = step(0.5, fract(p.y / tall * 2.5 + 0.25 - 0.03 * side * side));
    c = mix(rgb(0xd8d8d0), rgb(0xa82c24), band) * shade_ * 0.50;
    if (abs(p.x + 0.012) < 0.012 && abs(fract(p.y * 4.6) - 0.5) < 0.11) c = rgb(0xffc070) * 0.9;
  }
  vec2 g = p - vec2(0.0, tall);
  if (abs(g.x) < 0.082 && abs(g.y) < 0.012) c = rgb(0x1a2026);
  if (abs(g.x) < 0.075 && g.y > 0.0 && g.y < 0.045 && (fract(g.x * 60.0) < 0.2 || g.y > 0.038)) c = rgb(0x1a2026);
  if (abs(g.x) < 0.046 && g.y > 0.0 && g.y < 0.15) c = rgb(0xffe2a0) * (0.9 + 2.2 * pow(towards, 6.0)) * step(0.14, abs(fract(g.x * 22.0 + 0.5) - 0.5) * 2.0 + 0.1);
  if (g.y > 0.14 && g.y < 0.23 && abs(g.x) < 0.062 * (1.0 - (g.y - 0.14) / 0.09)) c = rgb(0x7a221c) * 0.6;
  if (abs(g.x) < 0.003 && g.y > 0.2 && g.y < 0.29) c = rgb(0x1a2026);
  float fog = clouds(vec2(at.x * 1.3 - 0.35 * sin(t), at.y * 4.5 + 0.3 * cos(t) + 8.0), 5);
  return mix(c, rgb(0x6a8490) * (0.55 + 0.25 * towards), 0.55 * smoothstep(0.42, 0.75, fog) * exp(-square((at.y + 0.36) * 2.6)));
}
