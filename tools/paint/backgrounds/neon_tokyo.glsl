// A side street in the rain, and its signs on the wet ground.
vec3 neon(float i) {
  float k = mod(i, 5.0);
  return k < 1.0 ? rgb(0xff3a8c) : k < 2.0 ? rgb(0x2ad8e8) : k < 3.0 ? rgb(0xff8a3a) : k < 4.0 ? rgb(0x9a5aff) : rgb(0xffd05a);
}
// Strokes that read as writing, and say nothing.
float writing(vec2 p, float id) {
  vec2 cell = floor(p), f = fract(p) - 0.5;
  if (abs(f.x) > 0.40 || abs(f.y) > 0.40) return 0.0;
  float ink = 1.0;
  for (float i = 0.0; i < 5.0; i++) {
    float r = hash(vec2(cell.y * 7.0 + i, id + cell.x));
    vec2 a = (floor(hash2(vec2(r * 91.0, id + i)) * 4.0) - 1.5) * 0.22;
    vec2 b = r < 0.45 ? vec2(-a.x, a.y) : r < 0.8 ? vec2(a.x, -a.y) : a.yx;
    ink = min(ink, segment(f, a, b + 0.03));
  }
  return smoothstep(0.085, 0.035, ink);
}
vec3 street(vec2 at, float t) {
  vec3 c = mix(rgb(0x5a2a6a), rgb(0x0a0a20), smoothstep(-0.1, 0.9, at.y)) * 0.9;
  c += rgb(0xff6a9a) * 0.22 * exp(-length(at * vec2(1.6, 0.9)) * 2.4);
  for (float k = 5.0; k >= 0.0; k--) { // houses, the far ones first
    float near_ = 1.0 / (1.0 + 0.62 * k), foot = -0.02 - 0.42 * near_ * near_;
    for (float s = -1.0; s <= 1.0; s += 2.0) {
      float id = k * 2.0 + s * 0.5 + 3.5, inner = (0.34 + 0.16 * hash(id)) * near_ * 1.25 + 0.04;
      float x = at.x * s, tall = (0.85 + 0.75 * hash(id + 4.0)) * (0.45 + near_);
      if (x > inner && at.y < tall) {
        vec2 w = vec2((x - inner) / near_ * 9.0, at.y / near_ * 8.0), pane = floor(w), g = fract(w);
        c = mix(rgb(0x0c0a1a), rgb(0x4a2c60), 0.20 + 0.12 * k) * (0.7 + 0.3 * exp(-(x - inner) * 4.0));
        float on = step(0.66, hash(pane + id * 9.0)) * step(0.22, g.x) * step(g.x, 0.78) * step(0.25, g.y) * step(g.y, 0.80);
        c += on * mix(rgb(0xffb868), rgb(0x7ac8e8), step(0.75, hash(pane + 3.0))) * 0.14 * (0.3 + hash(pane + id)) * (0.6 + 0.4 * step(0.08, abs(g.x - 0.5)));
        float door = (at.y - foot) / (0.24 * near_);
        if (door < 1.0 && door > 0.0) { // shops
          float goods = step(door, 0.25 + 0.35 * noise(w.x * 7.0 + id)), frame_ = step(0.06, abs(fract(w.x * 0.7) - 0.5));
          c = mix(rgb(0xff9a4c), rgb(0xffd8a0), door) * (door > 0.80 ? 0.16 : 0.42) * mix(1.0, 0.25, goods) * mix(0.2, 1.0, frame_) * exp(-(x - inner) * 1.2);
        }
      }
      for (float j = 0.0; j < 3.0; j++) { // signs hang into the street
        float r = hash(id * 5.0 + j), wide = (0.036 + 0.034 * r) * near_ * 1.3, many = 2.0 + floor(hash(id + j * 3.0) * 4.0);
        vec2 p = vec2(x - inner + wide * 0.7, at.y - near_ * (0.16 + 0.50 * j + 0.20 * r)), half_ = vec2(wide, wide * many);
        float d = box(p, half_, wide * 0.25), lit_ = 1.0;
        if (r > 0.72) lit_ = 0.72 + 0.28 * smoothstep(-0.5, 0.3, sin(t * 2.0 + r * 50.0));
        vec3 tint = neon(id * 2.0 + j * 3.0 + floor(r * 7.0)) * lit_;
        c += tint * 0.14 * exp(-max(d, 0.0) / near_ * 15.0);
        if (d < 0.0) {
          float ink = writing(vec2(p.x * s, p.y) / (wide * 2.0) + vec2(0.5, mod(many, 2.0) * 0.5), id + j * 11.0);
          c = r < 0.28 ? mix(tint * 0.70, vec3(0.02), ink) : mix(tint * 0.06 + 0.004, tint * 1.8 + 0.12, ink);
          if (d > -wide * 0.10) c = tint * 1.3;
        }
      }
    }
  }
  for (float i = 0.0; i < 4.0; i++) { // wires
    float y = 0.52 + 0.17 * i + (0.12 - 0.02 * i) * at.x * at.x + 0.06 * (i - 1.5) * at.x;
    if (abs(at.y - y) < 0.0028) c *= 0.15;
  }
  return c;
}
vec3 picture(vec2 at) {
  float t = time * 2.0 * PI, line = -0.30;
  vec3 c;
  vec2 p = at - vec2(0.0, line + 0.24);
  if (at.y > line + 0.14 || abs(at.x) > 0.12 + (line + 0.16 - at.y) * 1.15) c = street(p, t);
  else c = vec3(0);
  if (c == vec3(0) || at.y < line - 0.22) {
    float down = line + 0.14 - at.y, far = 1.0 / (0.12 + down);
    float puddle = smoothstep(0.35, 0.60, clouds(vec2(at.x * far * 0.8, far * 1.5), 4));
    float wave = (clouds(vec2(at.x * far * 4.0 + 0.5 * sin(t), far * 9.0 + 0.6 * cos(t)), 3) - 0.44) * (1.2 - 0.8 * puddle);
    c = vec3(0);
    for (float k = 0.0; k < 4.0; k++) c += street(vec2(at.x + wave * 0.12, down * (0.86 + 0.14 * k) - 0.08 + wave * 0.10), t);
    c = c / 4.0 * (0.45 + 0.35 * puddle) + rgb(0x140c24) * 0.4;
  }
  // somebody under an umbrella
  vec2 u = (at - vec2(0.03, line - 0.06)) / 0.95;
  float body = box(u - vec2(0.0, -0.10), vec2(0.040, 0.12), 0.035), legs = box(vec2(abs(u.x) - 0.016, u.y + 0.26), vec2(0.010, 0.08), 0.004);
  float roof = max(length((u - vec2(0.0, 0.06)) * vec2(1.0, 1.35)) - 0.165, 0.075 - u.y + 0.012 * abs(sin(u.x * 38.0)));
  c = mix(c, rgb(0x07060c), smoothstep(0.006, -0.004, min(min(body, legs), length(u - vec2(0.0, 0.050)) - 0.032)));
  c = mix(c, mix(rgb(0xb82a4c), rgb(0xff8aa8), smoothstep(-0.1, 0.15, u.x + u.y)) * 0.75, smoothstep(0.006, -0.004, roof));
  for (float k = 0.0; k < 3.0; k++) { // it rains
    vec2 q = turned(0.06) * at * vec2(30.0 - 7.0 * k, 2.6 - 0.5 * k) + vec2(k * 9.0, time * (6.0 + 2.0 * k)), cell = floor(q);
    cell.y = mod(cell.y, 6.0 + 2.0 * k);
    float r = hash(cell + k * 5.0);
    vec2 f = fract(q) - vec2(0.2 + 0.6 * r, 0.5);
    c += rgb(0xa8b8e8) * 0.16 * step(0.55, r) * smoothstep(0.035, 0.0, abs(f.x)) * smoothstep(0.5, 0.0, abs(f.y));
  }
  return c;
}
