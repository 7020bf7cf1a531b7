vec3 burst(vec2 p, vec3 tint, float i, float r) {
  vec3 c = vec3(0);
  for (float k = 0.0; k < 74.0; k++) {
    float a = k * 2.39996, out_ = r * sqrt((k + 0.5) / 74.0) * (0.85 + 0.3 * hash(k + i));
    vec2 end = out_ * vec2(cos(a), sin(a)) - vec2(0, 0.18 * out_ * out_ / r), start = end * 0.42 + vec2(0, 0.03 * r);
    vec2 pa = p - start, ba = end - start;
    float h = clamp(dot(pa, ba) / dot(ba, ba), 0.0, 1.0), d = length(pa - ba * h);
    c += mix(tint, vec3(1.0, 0.9, 0.75), 0.25 * h) * 1.5 * (0.0000085 / (d * d + 0.0000045)) * h * h * 0.55;
    c += mix(tint, vec3(1.0, 0.9, 0.8), 0.5) * 0.000020 / (dot(p - end, p - end) + 0.000012) * step(0.4, hash(k * 3.0 + i));
  }
  return c + tint * 0.10 * exp(-dot(p, p) / (r * r) * 2.0);
}
vec3 heaven(vec2 at) {
  vec3 c = mix(rgb(0x1a1838), rgb(0x04050c), smoothstep(0.0, 1.0, at.y));
  c += rgb(0x6a4a5a) * 0.22 * clouds(at * 2.0 + 3.0, 5) * exp(-at.y);
  c += burst(at - vec2(-0.32, 0.86), vec3(1.0, 0.62, 0.22), 0.0, 0.50);
  c += burst(at - vec2(0.48, 1.12), vec3(1.0, 0.25, 0.40), 3.0, 0.34);
  c += burst(at - vec2(0.42, 0.52), vec3(0.35, 0.65, 1.0), 7.0, 0.27);
  return c;
}
vec3 picture(vec2 at) {
  float shore = -0.52, up = at.y - shore;
  if (up > 0.0) {
    vec3 c = heaven(vec2(at.x, up));
    float x = at.x * 13.0, r = hash(floor(x));
    float roofs = 0.03 + 0.10 * r * r + 0.06 * exp(-square(at.x * 2.0));
    if (up < roofs) {
      vec2 w = vec2(x * 5.0, up * 90.0);
      c = rgb(0x07070c) + rgb(0xffb860) * 1.5 * step(0.72, hash(floor(w))) * step(0.3, fract(w.x)) * step(0.35, fract(w.y));
    }
    return c;
  }
  vec3 c = vec3(0);
  float wave = noise(vec2(at.x * 8.0, at.y * 80.0)) - 0.5;
  for (float k = 0.0; k < 3.0; k++) c += heaven(vec2(at.x + 0.06 * wave, -up * (1.5 + 0.5 * k) + 0.10 * wave));
  return c * 0.22 + rgb(0x04050a);
}
