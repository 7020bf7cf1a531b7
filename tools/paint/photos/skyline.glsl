// Towers in the blue hour, and the river that doubles them. The variant is midnight.
#define DUSK (variant > 0.0 ? rgb(0x2a4a8c) : rgb(0xf0a07a))
#define VEIL (variant > 0.0 ? rgb(0x2c3c6a) : rgb(0xc86a7a))
#define FRONT (variant > 0.0 ? rgb(0x1c2a50) : rgb(0x7a5a7a))
#define HAZE (variant > 0.0 ? rgb(0x34508c) : rgb(0xd88a80))
vec3 town(vec2 at) {
  vec3 c = mix(DUSK, rgb(0x1a2a5a) * (variant > 0.0 ? 0.12 : 1.0), smoothstep(0.0, 0.95, at.y + 0.08 * at.x));
  float veil = clouds(vec2(at.x * 1.4, at.y * 6.0) + 6.0, 6);
  c = mix(c, VEIL, smoothstep(0.48, 0.8, veil) * 0.55 * smoothstep(1.0, 0.2, at.y));
  for (float row = 0.0; row < 4.0; row++) {
    float many = 8.5 - 1.3 * row, x = at.x * many + row * 3.37, cell = floor(x);
    float r = hash(cell + row * 19.0), centre = exp(-square((at.x - 0.15) * 1.5));
    float tall = (0.07 + 0.50 * r * r * r + 0.26 * centre * r) * (1.0 - 0.17 * row);
    float inside = abs(fract(x) - 0.5) - 0.36 - 0.12 * hash(cell + 7.0);
    if (r > 0.80) tall += 0.06 * step(abs(fract(x) - 0.5), 0.22) + 0.10 * step(abs(fract(x) - 0.5), 0.02);
    if (at.y < tall && inside < 0.0) {
      vec3 wall = mix(FRONT, rgb(0x0c1020), 0.35 + row * 0.2) * (0.75 + 0.4 * fract(x));
      vec2 w = vec2(fract(x) * (11.0 + floor(5.0 * r)), at.y * (75.0 - 9.0 * row)), pane = floor(w), f = fract(w);
      float on = step(0.62 - 0.08 * row, hash(pane + cell * 7.0 + row)) * step(0.22, f.x) * step(f.x, 0.8) * step(0.25, f.y) * step(f.y, 0.72);
      wall += on * mix(rgb(0xffb45a), rgb(0xfff0d0), hash(pane + 2.0)) * (0.5 + 1.4 * hash(pane + 5.0));
      c = mix(wall, HAZE, 0.30 - 0.09 * row);
    }
  }
  return c;
}
vec3 picture(vec2 at) {
  float quay = -0.24;
  if (at.y > quay) {
    vec3 c = town(vec2(at.x, at.y - quay));
    float lamps = fract(at.x * 9.0) - 0.5;
    return c + rgb(0xffb050) * 2.6 * exp(-(lamps * lamps * 0.02 + square(at.y - quay - 0.022)) * 16000.0);
  }
  float down = quay - at.y;
  float wave = (noise(vec2(at.x * 7.0, at.y * 90.0 / (0.5 + down))) - 0.5) + 0.5 * (noise(vec2(at.x * 17.0, at.y * 190.0)) - 0.5);
  vec3 c = vec3(0);
  for (float k = 0.0; k < 12.0; k++) c += town(vec2(at.x + wave * 0.014 + 0.002 * (k - 6.0), max(down * (0.40 + 0.11 * k) + wave * 0.05 * (0.2 + down), 0.003)));
  c = c / 12.0 * 0.80;
  float lamps = fract(at.x * 9.0 + wave * 0.25) - 0.5;
  c += rgb(0xffa040) * 0.7 * exp(-lamps * lamps * 90.0) * exp(-down * 4.0) * (0.5 + wave);
  return mix(c, rgb(0x0c1430), 0.18 + 0.25 * down);
}
