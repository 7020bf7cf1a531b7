// An aisle between the books, and the moon at its end.
vec3 books(vec2 p, float side) { // x runs down the aisle, y upwards
  float shelf = floor(p.y * 3.4), y = fract(p.y * 3.4);
  float bay = abs(fract(p.x * 0.42) - 0.5);
  float x = p.x * 9.0 + shelf * 3.7 + side * 31.0, cell = floor(x);
  float r = hash(vec2(cell, shelf + side * 9.0)), tall = 0.62 + 0.24 * hash(cell * 1.7 + shelf), f = fract(x);
  vec3 c = rgb(0x120a06);
  if (y > 0.10 && y < 0.10 + tall) {
    vec3 leather = r < 0.26 ? rgb(0x7a2c1e) : r < 0.46 ? rgb(0x24503c) : r < 0.64 ? rgb(0x8a5a28) : r < 0.82 ? rgb(0x2c3e60) : rgb(0xa88a5c);
    c = leather * (0.35 + 0.75 * sin(f * PI)) * (0.7 + 0.6 * r);
    float band = min(abs(y - 0.22), abs(y - tall + 0.06));
    if (band < 0.014 || (r > 0.45 && abs(y - tall + 0.20) < 0.05)) c = rgb(0xe0b060) * sin(f * PI);
    c *= smoothstep(0.0, 0.08, f) * smoothstep(1.0, 0.92, f);
  }
  if (y < 0.10) c = mix(rgb(0x3a1e0e), rgb(0x7a4826), y * 10.0);
  if (bay > 0.455) c = rgb(0x5c3418) * (0.5 + 8.0 * (bay - 0.455));
  return c;
}
vec3 picture(vec2 at) {
  vec2 p = at - vec2(0.0, 0.06);
  float top = 1.25 * abs(p.x), wall = abs(p.x);
  float far = 0.62 / max(max(wall, -p.y * 0.85), 0.13);
  vec3 c;
  vec2 end = p / 0.13;
  float vault = length(vec2(p.x, max(p.y - 0.0, 0.0) * 0.62));
  float inside = vault < 0.13 && p.y > -0.153 ? 1.0 : 0.0;
  if (inside > 0.5) { // a tall window
    c = mix(rgb(0x7ab0d8), rgb(0x2a4a80), smoothstep(-1.0, 1.6, end.y)) * 1.2 + rgb(0xfff0d0) * smoothstep(0.22, 0.19, length(end - vec2(0.25, 0.55)));
    if (abs(end.x) < 0.05 || abs(abs(end.x) - 0.5) < 0.03 || abs(fract(end.y * 1.6) - 0.5) < 0.05) c *= 0.12;
    return c;
  }
  if (-p.y * 0.85 > wall) { // the floor, with a runner
    far = 0.62 / (-p.y * 0.85);
    float x = p.x * far / 0.62;
    c = mix(rgb(0x2c1608), rgb(0x6a3a1c), noise(vec2(x * 22.0, far * 1.5))) * 0.5;
    if (abs(x) < 0.52) c = mix(rgb(0x5c1420), rgb(0x8a2a2c), noise(vec2(x * 60.0, far * 40.0))) * 0.55;
    if (abs(abs(x) - 0.45) < 0.03) c = rgb(0xc89a4c) * 0.5;
    c += rgb(0x6a9ac8) * 0.30 * exp(-square(x * 2.0)) * smoothstep(1.0, 4.5, far);
  } else if (vault > wall * 1.0 && p.y * 0.62 > wall * 1.25) { // the ceiling
    far = 0.62 / vault;
    float turn = atan(p.x, p.y * 0.62);
    c = mix(rgb(0x1c0f08), rgb(0x4a2a16), step(0.12, fract(far * 1.4)) * step(0.1, abs(fract(turn * 4.0) - 0.5))) * 0.6;
  } else {
    far = 0.62 / wall;
    float y = p.y / wall;
    c = books(vec2(far * 1.25, y * 0.62 + 2.0), sign(p.x)) * 0.9;
    if (y > 1.86) c = rgb(0x5c3418) * (0.6 + 0.4 * step(0.5, fract(far * 12.0)));
  }
  float lamp_ = exp(-square((fract(far * 0.42 + 0.5) - 0.5) * 2.6));
  float deep = smoothstep(5.0, 1.0, far);
  c *= (0.22 + 0.95 * lamp_ * exp(-square((p.y * far - 0.2) * 0.9))) * (0.55 + 0.45 * deep);
  for (float i = 0.0; i < 4.0; i++) { // lamps hang from the shelves
    float d = (i + 0.55) / 0.42, size_ = 0.62 / d * 1.25;
    vec2 l = vec2(abs(p.x) - size_ * 0.86, p.y - size_ * 0.42) / size_;
    c += rgb(0xffc070) * (1.6 * smoothstep(0.055, 0.04, length(l)) + 0.20 * exp(-length(l) * 5.0));
  }
  return c + rgb(0x5a90c8) * 0.16 * exp(-length(p * vec2(1.0, 0.6)) * 4.0);
}
