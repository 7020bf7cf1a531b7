// Folds of dark silk with a golden edge.
float folds(vec2 p) {
  vec2 q = vec2(clouds(p * 0.8 + 1.7, 3), clouds(p * 0.8 + 8.3, 3));
  vec2 r = vec2(clouds(p * 0.7 + 3.2 * q + 2.0, 3), clouds(p * 0.7 + 3.2 * q + 9.0, 3));
  return sin(4.5 * (r.x + 0.6 * p.y + 0.35 * p.x) + 3.0 * r.y) * 0.5 + 0.25 * r.y;
}
vec3 picture(vec2 at) {
  vec2 p = at * 1.1 + vec2(variant * 9.0, 0.0) + 0.10 * vec2(cos(time * 2.0 * PI), sin(time * 2.0 * PI));
  float e = 0.004, h = folds(p);
  vec3 n = normalize(vec3(h - folds(p + vec2(e, 0)), h - folds(p + vec2(0, e)), e * 1.5));
  vec3 key = normalize(vec3(-0.5, 0.6, 0.5)), halfway = normalize(key + vec3(0, 0, 1));
  float along = dot(n, halfway);
  vec3 gold = mix(rgb(0x8a5a1c), rgb(0xffd890), smoothstep(0.6, 1.0, along));
  vec3 c = rgb(0x0b0a0c) + gold * (0.16 * max(dot(n, key), 0.0) + 0.9 * pow(max(along, 0.0), 22.0) + 2.2 * pow(max(along, 0.0), 160.0));
  c += rgb(0x35507a) * 0.16 * pow(1.0 - n.z, 2.0);
  return c * (0.45 + 0.75 * smoothstep(-0.7, 0.7, h));
}
