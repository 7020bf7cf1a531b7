// The sun comes round Saturn.
const vec2 SUN = vec2(0.375, 0.320);
float rings(float r) { // how much lies there
  float fine = 0.55 + 0.45 * noise(r * 130.0) * (0.6 + 0.8 * noise(r * 31.0));
  float dense = smoothstep(0.66, 0.72, r) * smoothstep(1.20, 1.18, r);
  return fine * dense * (1.0 - 0.92 * smoothstep(0.012, 0.004, abs(r - 1.015))) * (r < 0.80 ? 0.45 : 1.0);
}
vec3 ring(vec3 c, vec2 p, float t) {
  vec2 q = vec2(p.x, p.y / 0.235);
  float r = length(q), lies = rings(r);
  float near_ = exp(-length(p - SUN) * 1.7);
  vec3 ice = mix(rgb(0x8a6a4c), rgb(0xf4d8b0), noise(r * 57.0));
  float spark = pow(hash(floor(vec2(atan(q.y, q.x) * 90.0, r * 160.0))), 60.0) * (0.5 + 0.5 * sin(t * 2.0 + hash(floor(r * 160.0)) * 40.0));
  float shadow = smoothstep(-0.05, 0.06, abs(p.x + 0.26 + 0.8 * p.y) - 0.42 + step(0.0, -p.y) * 2.0);
  return mix(c, ice * (0.10 + 0.95 * near_ + 0.10 * sin(t) * near_) * mix(0.12, 1.0, shadow) + ice * spark * 1.5, lies * 0.88);
}
vec3 picture(vec2 at) {
  float t = time * 2.0 * PI;
  vec3 c = rgb(0x03040c) + rgb(0x2a2456) * 0.40 * pow(clouds(turned(0.6) * at * vec2(1.0, 2.0) + 3.0, 6), 2.0);
  for (float k = 0.0; k < 2.0; k++) {
    vec2 s = at * (34.0 + 26.0 * k), cell = floor(s);
    c += mix(rgb(0xffd8b0), rgb(0xc0d8ff), hash(cell + 4.0)) * pow(hash(cell + k), 22.0) * (0.9 + 0.5 * sin(t * (1.0 + floor(hash(cell + 8.0) * 2.0)) + 30.0 * hash(cell))) * smoothstep(0.17, 0.0, length(s - cell - 0.3 - 0.4 * hash2(cell)));
  }
  vec2 p = turned(0.38) * (at - vec2(0.0, 0.02)) / 0.86;
  const float R = 0.50;
  if (p.y > 0.0) c = ring(c, p, t);
  float r = length(p), edge = r - R;
  vec2 from = p - SUN;
  float dawn = 0.90 + 0.10 * sin(t);
  if (edge < 0.0) {
    float z = sqrt(R * R - r * r) / R;
    vec2 n = p / R;
    float lat = n.y + 0.18 * z;
    float band = clouds(vec2(lat * 11.0, 3.0 + 0.15 * n.x), 4) + 0.12 * clouds(vec2(n.x * 3.0, lat * 30.0), 4);
    vec3 gas = mix(rgb(0x7a5030), rgb(0xf0cc98), smoothstep(0.25, 0.75, band));
    float day = smoothstep(-0.25, 1.25, dot(n, normalize(SUN)) * 1.0 + 0.25 * (1.0 - z));
    float rim = pow(1.0 - z, 2.2);
    c = gas * (0.025 + 0.55 * day * day * day) + rgb(0xff9a50) * rim * day * 1.1 * dawn;
    c *= 1.0 - 0.55 * rings(length(vec2(p.x, (p.y + 0.20) / 0.235))) * step(p.y, 0.1);
  }
  if (p.y <= 0.0) c = ring(c, p, t);
  float air = exp(-abs(edge) * 85.0) * smoothstep(-0.1, 1.0, dot(normalize(p), normalize(SUN)));
  c += rgb(0xffa860) * air * 0.9 * dawn;
  float d = length(from);
  c += rgb(0xfff0d8) * (2.6 * exp(-d * d * 2200.0) + 0.55 * exp(-d * 9.0) + 0.10 * exp(-d * 2.2)) * dawn;
  float rays = pow(abs(cos(atan(from.y, from.x) * 3.0 + 0.3)), 90.0);
  return c + rgb(0xffd8a0) * rays * exp(-d * 5.0) * 0.55 * dawn;
}
