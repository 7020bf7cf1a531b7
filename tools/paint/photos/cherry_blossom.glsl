vec4 flower(vec2 p, float r, float i) {
  float a = atan(p.x, p.y) + i, five = mod(a, 2.0 * PI / 5.0) - PI / 5.0;
  float d = length(p) / r;
  float petal = 0.62 + 0.38 * pow(abs(cos(five * 1.25 * 2.0 * 0.5)), 0.6) - 0.10 * exp(-square(five / 0.07));
  if (d > petal) return vec4(0);
  vec3 c = mix(rgb(0xe86a92), rgb(0xffe6ea) * 1.1, smoothstep(0.05, 0.55, d));
  c *= 0.78 + 0.3 * smoothstep(0.62, 0.0, abs(five)) + 0.05 * sin(five * 60.0) * d;
  c *= 0.88 + 0.25 * dot(p / r, vec2(-0.5, 0.6));
  float threads = abs(fract(a * 2.4) - 0.5);
  c = mix(c, rgb(0xffd070), smoothstep(0.10, 0.05, threads) * smoothstep(0.5, 0.42, d) * smoothstep(0.30, 0.44, d));
  c = mix(c, rgb(0xc03a5a), smoothstep(0.12, 0.04, d));
  return vec4(c, smoothstep(0.0, 0.03, petal - d));
}
vec3 picture(vec2 at) {
  vec3 c = mix(rgb(0x9fc0cc), rgb(0xf6d8d4), smoothstep(0.9, -0.9, at.y + 0.4 * at.x));
  for (float i = 0.0; i < 60.0; i++) { // blossoms far behind
    vec2 q = vec2(hash(i * 1.3), hash(i * 2.1 + 4.0)) * vec2(2.6, 3.0) - vec2(1.3, 1.5);
    q.y += 0.5 * q.x;
    float d = length(at - q) / (0.08 + 0.16 * hash(i + 7.0));
    c = mix(c, mix(rgb(0xf0a0b4), rgb(0xfff0f0), hash(i + 2.0)), 0.38 * smoothstep(1.0, 0.82, d));
  }
  for (float layer = 0.0; layer < 2.0; layer++) {
    vec2 base = vec2(1.1, -0.75 + 0.5 * layer);
    float branch = 1e3;
    vec2 from = base;
    for (float i = 0.0; i < 9.0; i++) {
      vec2 to = from + vec2(-0.27, 0.19 - 0.03 * i * layer + 0.16 * (hash(i + layer * 9.0) - 0.5));
      branch = min(branch, segment(at, from, to) - 0.028 + 0.0027 * i);
      vec2 twig = mix(from, to, 0.5) + vec2(-0.12, mod(i, 2.0) < 0.5 ? 0.24 : -0.18);
      branch = min(branch, segment(at, mix(from, to, 0.4), twig) - 0.007);
      from = to;
    }
    vec3 bark = mix(rgb(0x2a1a1a), rgb(0x8a6458), smoothstep(-0.02, 0.01, branch + 0.012 * noise(at * 40.0)));
    c = mix(c, bark, smoothstep(0.003, -0.002, branch + 0.004 * noise(at * 60.0)));
    from = base;
    for (float i = 0.0; i < 9.0; i++) {
      vec2 to = from + vec2(-0.27, 0.19 - 0.03 * i * layer + 0.16 * (hash(i + layer * 9.0) - 0.5));
      vec2 twig = mix(from, to, 0.5) + vec2(-0.12, mod(i, 2.0) < 0.5 ? 0.24 : -0.18);
      for (float k = 0.0; k < 5.0; k++) {
        vec2 at_ = (k < 2.0 ? twig : mix(from, to, 0.2 * k)) + 0.13 * (hash2(vec2(i * 5.0 + k, layer)) - 0.5);
        float r = 0.075 + 0.055 * hash(i * 7.0 + k + layer);
        if (length(at - at_) > r) { c *= 1.0 - 0.10 * smoothstep(r * 1.35, r, length(at - at_ - vec2(0.012, -0.018))); continue; }
        vec2 p = (at - at_) * vec2(1.0, 1.0 + 0.5 * hash(k + i));
        vec4 f = flower(turned(hash(k + i * 3.0)) * p, r, k + i);
        c = mix(c, f.rgb, f.a);
      }
      from = to;
    }
  }
  return c;
}
