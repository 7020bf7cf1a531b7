// Hot-air balloons over a valley at sunrise.
float land(float x, float i) { return clouds(vec2(x * (0.9 + 0.3 * i) + i * 17.0, i), 6) * 0.42; }
vec4 balloon(vec2 p, float i) {
  float r = length(vec2(p.x, p.y * (p.y > 0.0 ? 1.0 : 0.78)));
  float body = max(r - 1.0, -p.y - 1.12);
  if (body < 0.0) {
    float across = p.x / sqrt(max(1.0 - square(p.y * 0.85), 0.05));
    float gore = asin(clamp(across, -1.0, 1.0)) * 3.2;
    vec3 a = i < 1.0 ? rgb(0xd9482f) : i < 2.0 ? rgb(0x1f5f7a) : i < 3.0 ? rgb(0xe0a030) : i < 4.0 ? rgb(0x7a2f4a) : rgb(0x3f7a5a);
    vec3 b = rgb(0xf6e3c0);
    vec3 c = mix(a, b, step(0.5, fract(gore * 0.5 + 0.25)) * (mod(i, 2.0) < 0.5 ? 1.0 : step(abs(p.y - 0.1), 0.28)));
    float light_ = 0.32 + 1.05 * smoothstep(-1.1, 0.9, p.x * 0.9 + p.y * 0.25);
    c *= light_ * mix(0.86, 1.0, smoothstep(0.0, 0.12, abs(fract(gore) - 0.5)));
    c += rgb(0xff9a40) * 0.5 * exp(-square(p.y + 1.0) * 5.0);
    return vec4(c, 1);
  }
  float basket = box(p + vec2(0, 1.62), vec2(0.13, 0.10), 0.03);
  float ropes = max(abs(abs(p.x) - 0.12 - 0.30 * (p.y + 1.5)) - 0.012, max(p.y + 1.1, -p.y - 1.55));
  return min(basket, ropes) < 0.0 ? vec4(rgb(0x3a2416), 1) : vec4(0);
}
vec3 picture(vec2 at) {
  vec2 sun = vec2(0.62, -0.12);
  float from = length((at - sun) * vec2(0.8, 1.0));
  vec3 c = mix(rgb(0xffc48a), rgb(0x7fa0c4), smoothstep(-0.1, 1.0, at.y + 0.1 * from));
  c += vec3(1.4, 0.7, 0.3) * exp(-from * from * 5.0) + vec3(6.0, 4.4, 3.0) * smoothstep(0.062, 0.056, length(at - sun));
  float veil = clouds(vec2(at.x * 1.2 + 2.0, at.y * 5.0), 6);
  c = mix(c, rgb(0xffe0c4) * 1.1, smoothstep(0.45, 0.8, veil) * 0.55);
  for (float i = 0.0; i < 6.0; i++) {
    if (i == 1.0 || i == 3.0) for (float k = 0.0; k < 6.0; k++) { // far ones between the ridges
      vec2 p = vec2(hash(k + i * 7.0) * 2.2 - 1.1, -0.10 + 0.62 * hash(k * 3.0 + i));
      float s = 0.025 + 0.025 * hash(k + 5.0) + 0.008 * i;
      vec4 b = balloon((at - p) / s, mod(k, 5.0));
      c = mix(c, mix(b.rgb, rgb(0xf3c8a4), 0.55 - 0.1 * i), b.a);
    }
    float top = -0.36 - 0.13 * i + land(at.x, i);
    vec3 rock = mix(rgb(0xe0a888), rgb(0x5a3a34), i / 5.0) * (0.8 + 0.5 * ridges(at * vec2(5.0, 9.0) + i * 3.0, 5));
    rock = mix(rock, rgb(0xffd0a4), clamp(smoothstep(0.0, 0.30, top - at.y) * 0.75 * (1.0 - i * 0.13) + 0.3 - 0.06 * i, 0.0, 1.0));
    c = mix(c, rock, smoothstep(0.0, 0.004, top - at.y));
  }
  vec4 b = balloon((at - vec2(-0.36, 0.42)) / 0.34, 0.0);
  c = mix(c, b.rgb, b.a);
  b = balloon((at - vec2(0.45, 0.72)) / 0.155, 1.0);
  c = mix(c, mix(b.rgb, rgb(0xd8c0b8), 0.12), b.a);
  b = balloon((at - vec2(0.20, 0.06)) / 0.095, 2.0);
  return mix(c, mix(b.rgb, rgb(0xf0c8a8), 0.25), b.a);
}
