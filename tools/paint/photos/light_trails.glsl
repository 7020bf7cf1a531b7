// A road in the hills, exposed for a minute: the cars have become lines.
vec2 road(float s) { // s: 0 near, 1 far
  return vec2(0.42 * sin(s * 7.5 + 0.4) * (1.0 - s * 0.72) + 0.10 * s, -1.30 + 1.55 * pow(s, 0.72));
}
vec3 picture(vec2 at) {
  vec3 c = mix(rgb(0xd88a7a), rgb(0x141c44), smoothstep(0.25, 1.2, at.y));
  c = mix(c, rgb(0xffb090), 0.5 * smoothstep(0.5, 0.8, clouds(vec2(at.x * 1.2 + 7.0, at.y * 6.0), 6)) * smoothstep(1.2, 0.5, at.y));
  vec2 p = at * 60.0, cell = floor(p);
  c += vec3(1.2) * pow(hash(cell), 30.0) * smoothstep(0.2, 0.0, length(p - cell - 0.5)) * smoothstep(0.6, 1.0, at.y);
  for (float i = 0.0; i < 4.0; i++) {
    float top = 0.44 - 0.11 * i + 0.34 * (clouds(vec2(at.x * (0.9 + 0.2 * i) + i * 5.0, i * 2.0), 7) - 0.5) * (1.0 - 0.1 * i);
    vec3 hill = mix(rgb(0x8a5a78), rgb(0x0d1426), 0.25 + 0.25 * i) * (0.8 + 0.35 * ridges(at * 5.0 + i, 5));
    c = mix(c, hill, smoothstep(0.0, 0.004, top - at.y));
  }
  float woods = clouds(at * vec2(22.0, 30.0), 4);
  if (at.y < 0.16) c = mix(c, rgb(0x0a1220) * (0.5 + woods), smoothstep(0.16, 0.02, at.y));
  float near_ = 1e3, far = 0.0, side = 0.0;
  vec2 from = road(0.0);
  for (float i = 1.0; i <= 90.0; i++) {
    vec2 to = road(i / 90.0), ba = to - from, pa = at - from;
    float h = clamp(dot(pa, ba) / dot(ba, ba), 0.0, 1.0), s = (i - 1.0 + h) / 90.0;
    float wide = 0.16 * pow(1.0 - s * 0.93, 1.7) + 0.003;
    float d = length(pa - ba * h) / wide;
    if (d < near_) { near_ = d; far = s; side = (pa.x * ba.y - pa.y * ba.x) / length(ba) / wide; }
    from = to;
  }
  c = mix(c, rgb(0x1c2236) * (0.7 + 0.3 * noise(at * 90.0)), smoothstep(1.12, 1.04, near_));
  vec3 glow_ = vec3(0);
  for (float k = 0.0; k < 7.0; k++) {
    float place = 0.18 + 0.105 * k, fine = 0.016 + 0.012 * hash(k);
    float white_ = exp(-square((side + place) / fine)), red = exp(-square((side - place) / fine));
    glow_ += vec3(1.0, 0.80, 0.50) * white_ * (0.6 + 1.6 * hash(k + 3.0)) + vec3(1.0, 0.10, 0.05) * red * (0.6 + 1.9 * hash(k + 7.0));
  }
  c += glow_ * (1.3 + 1.6 * far) * smoothstep(1.1, 1.0, near_);
  c += (side < 0.0 ? vec3(1.0, 0.65, 0.30) : vec3(1.0, 0.12, 0.06)) * 0.22 * exp(-near_ * 1.1);
  return c;
}
