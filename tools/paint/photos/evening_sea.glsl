// The last sun over a moving sea.
float swell(vec2 p, int octaves) {
  float h = 0.0, part = 0.5;
  vec2 way = vec2(0.9, 0.45);
  for (int i = 0; i < octaves; i++) {
    float w = dot(p, way) + 1.3 * noise(p * 0.6 + float(i) * 4.0) - time * 2.0 * PI * float(1 + i / 2);
    h += part * (exp(sin(w) - 1.0));
    way = TURN * TURN * way * 1.42;
    part *= 0.62;
  }
  return h;
}

vec3 heaven(vec3 d) {
  vec3 sun = normalize(vec3(0.12, 0.065, 1.0));
  float up = max(d.y, 0.0), near_ = max(dot(d, sun), 0.0);
  vec3 c = mix(rgb(0xff9a4d) * 1.1, rgb(0x9b6a8f), smoothstep(0.0, 0.22, up));
  c = mix(c, rgb(0x2b3a66), smoothstep(0.15, 0.75, up));
  c += vec3(1.4, 0.55, 0.18) * pow(near_, 30.0) + vec3(1.5, 0.8, 0.35) * pow(near_, 300.0) + vec3(22.0, 13.0, 6.0) * smoothstep(0.99945, 0.99962, near_);
  vec2 p = d.xz / (up + 0.10);
  float cover = clouds(p * vec2(0.55, 0.9) + 4.0, 7);
  float lit_ = clouds(p * vec2(0.55, 0.9) + vec2(4.05, 4.14), 6);
  vec3 cloud = mix(rgb(0x5a3d5c), rgb(0xffa56b) * 1.25, clamp(0.55 + (cover - lit_) * 6.0, 0.0, 1.0)) ;
  return mix(c, cloud, smoothstep(0.47, 0.70, cover) * 0.85 * smoothstep(0.0, 0.08, up));
}

vec3 picture(vec2 at) {
  vec3 eye = vec3(0, 1.5, 0), towards = normalize(vec3(at.x, at.y + 0.22, 1.75));
  if (towards.y > 0.0) return heaven(towards);
  float way = eye.y / -towards.y;
  vec2 p = (eye + towards * way).xz;
  for (int i = 0; i < 6; i++) { // down to the waves
    float h = 0.55 * swell(p * 0.9, 7) - 0.25;
    way = (eye.y - h) / -towards.y;
    p = (eye + towards * way).xz;
  }
  float e = 0.012 + way * 0.0025;
  int fine = way < 12.0 ? 11 : 9;
  float h = swell(p * 0.9, fine), rise = 0.55 * exp(-way * 0.018);
  vec3 normal = normalize(vec3((h - swell((p + vec2(e, 0)) * 0.9, fine)) * rise, e, (h - swell((p + vec2(0, e)) * 0.9, fine)) * rise));
  float mirror = 0.03 + 0.97 * pow(clamp(1.0 + dot(normal, towards), 0.0, 1.0), 5.0);
  vec3 back = reflect(towards, normal);
  back.y = abs(back.y);
  vec3 deep = mix(rgb(0x0b2b3a), rgb(0x2f7f7c), smoothstep(0.5, 1.25, h)) * 0.55;
  vec3 c = mix(deep, heaven(back), clamp(mirror, 0.0, 1.0));
  return mix(heaven(normalize(vec3(towards.x, 0.001, towards.z))), c, exp(-way * 0.0045));
}
