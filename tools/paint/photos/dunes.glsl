// Dunes before sunset.
float sand(vec2 p) {
  vec2 q = p * 0.16 + vec2(0.8 * noise(p * 0.10), 0.0);
  float big = 1.0 - abs(sin(q.x * 1.5 + 2.2 * noise(q * 0.9) + 0.6 * q.y));
  return 3.2 * pow(big, 1.3) + 2.4 * noise(p * 0.07) + 0.35 * noise(p * 0.5);
}
vec3 picture(vec2 at) {
  vec3 eye = vec3(0, sand(vec2(0)) + 3.4, 0), d = normalize(vec3(at.x, at.y - 0.10, 1.55));
  vec3 sun = normalize(vec3(-0.80, 0.34, 0.10));
  vec3 air = mix(rgb(0xffd0a0) * 1.15, rgb(0x4a80b8), smoothstep(0.0, 0.6, d.y)) + vec3(1.0, 0.5, 0.2) * pow(max(dot(d, sun), 0.0), 8.0) * 0.5;
  float way = 1.0;
  bool hit = false;
  for (int i = 0; i < 150; i++) {
    vec3 p = eye + d * way;
    float h = p.y - sand(p.xz);
    if (h < 0.004 * way) { hit = true; break; }
    way += max(h * 0.42, 0.01 * way);
    if (way > 190.0) break;
  }
  if (!hit) return air;
  vec3 p = eye + d * way;
  float e = 0.03 + 0.002 * way;
  vec3 n = normalize(vec3(sand(p.xz) - sand(p.xz + vec2(e, 0)), e, sand(p.xz) - sand(p.xz + vec2(0, e))));
  float ripple = sin(dot(p.xz, vec2(7.0, 3.0)) + 5.0 * noise(p.xz * 0.6) + 2.0 * noise(p.xz * 2.0));
  n = normalize(n + vec3(0.16, 0.0, 0.07) * cos(ripple * 1.5) * exp(-way * 0.05));
  float shade = 1.0, s = 0.25;
  for (int i = 0; i < 30; i++) {
    vec3 q = p + sun * s;
    shade = min(shade, 0.5 + 9.0 * (q.y - sand(q.xz)) / s);
    s += 0.12 + 0.16 * s;
  }
  vec3 c = rgb(0xe0945a) * (vec3(2.5, 1.75, 1.05) * max(dot(n, sun), 0.0) * clamp(shade, 0.0, 1.0) + rgb(0x6a80b8) * 0.55 * (0.6 + 0.4 * n.y) + vec3(0.10, 0.05, 0.03));
  return mix(c, air, 1.0 - exp(-way * 0.0075));
}
