// A boat under a large moon.
vec3 heaven(vec2 at) {
  vec2 moon = vec2(0.20, 0.62);
  vec2 m = (at - moon) / 0.30;
  float r = length(m);
  vec3 c = mix(rgb(0x2c5a80), rgb(0x050a1c), smoothstep(0.0, 1.4, at.y)) + rgb(0xa8c8e0) * 0.42 * exp(-r * 0.85);
  vec2 p = at * 48.0, cell = floor(p);
  c += vec3(1.6) * pow(hash(cell), 26.0) * smoothstep(0.2, 0.0, length(p - cell - 0.25 - 0.5 * hash2(cell)));
  if (r < 1.0) {
    float seas = clouds(m * 1.7 + 5.0, 6), pits = ridges(m * 3.0 + 1.0, 4);
    c = mix(c, rgb(0xfff0d0) * (1.35 - 0.95 * smoothstep(0.40, 0.62, seas) * 0.65 + 0.12 * pits) * (0.75 + 0.25 * sqrt(1.0 - r * r)), smoothstep(1.0, 0.985, r));
  }
  float veil = clouds(vec2(at.x * 0.9 + 2.0, at.y * 4.5), 7);
  return mix(c, rgb(0x3f6484) * (0.5 + 1.3 * exp(-r * 0.7)), smoothstep(0.48, 0.78, veil) * 0.85);
}
vec4 boat(vec2 p) {
  float hull = max(abs(p.x) - 0.60 + 0.25 * (0.06 - p.y), max(p.y - 0.07 - 0.08 * p.x * p.x, -p.y - 0.10));
  float mast = max(abs(p.x - 0.02) - 0.009, max(-p.y, p.y - 1.42));
  float sail = max(max(-(p.x - 0.05), p.y - 1.36 + 2.25 * (p.x - 0.05 - 0.06 * sin(p.y * 2.2))), 0.17 - p.y);
  float jib = max(max(p.x + 0.01, p.y - 1.22 + 1.95 * (-p.x - 0.02 - 0.05 * sin(p.y * 2.5))), 0.15 - p.y);
  if (hull < 0.0) return vec4(mix(rgb(0x120c0c), rgb(0x7a4a30), smoothstep(0.05, 0.08, p.y)), 1);
  if (mast < 0.0) return vec4(rgb(0x1a1210), 1);
  if (min(sail, jib) < 0.0) return vec4(mix(rgb(0x8aa8bc), rgb(0xfff2dc), 0.5 + 0.5 * sin(p.x * 3.0 + 0.8)) * (0.55 + 0.06 * sin(p.y * 38.0) * step(0.9, sin(p.y * 38.0))), 1);
  return vec4(0);
}
vec3 picture(vec2 at) {
  float sea = -0.38;
  vec2 b = (at - vec2(-0.28, sea - 0.06)) / 0.42;
  vec4 ship = boat(turned(0.05) * b);
  if (ship.a > 0.0) return ship.rgb;
  if (at.y > sea) return heaven(vec2(at.x, at.y - sea - 0.05));
  float down = sea - at.y, far = 1.0 / (0.04 + down);
  float wave = clouds(vec2(at.x * far * 0.9, far * 2.6), 5) - 0.48;
  float fine = noise(vec2(at.x * far * 5.0, far * 12.0)) - 0.5;
  vec3 c = heaven(vec2(at.x + 0.08 * fine, down * 1.1 + abs(wave) * 0.7)) * 0.45;
  float path = exp(-square((at.x - 0.20 + 0.12 * wave) / (0.10 + 0.30 * down)));
  c += rgb(0xffe8b8) * path * smoothstep(0.02, 0.30, fine + wave) * 2.4;
  vec4 mirror = boat(vec2(b.x + 0.22 * wave + 0.1 * fine, -b.y - 0.18));
  c = mix(c, mirror.rgb * 0.55, mirror.a * 0.55 * exp(-down * 2.0));
  return c + rgb(0x0a2238) * 0.6;
}
