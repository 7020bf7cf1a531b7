// Above the clouds, from a window seat.
vec3 outside(vec2 at) {
  float horizon = 0.02 + 0.10 * at.x;
  float up = at.y - horizon;
  vec3 c = mix(rgb(0xffb27a) * 1.2, rgb(0x3a5a94), smoothstep(0.0, 0.75, up));
  vec2 sun = vec2(-0.42, 0.12);
  float from = length(at - sun);
  c += vec3(1.5, 0.8, 0.35) * exp(-from * from * 16.0) + vec3(12.0, 9.0, 6.0) * smoothstep(0.05, 0.042, from);
  if (up < 0.0) {
    float way = 0.10 / (0.012 - up);
    vec2 p = vec2((at.x + 0.5) * way, way * 1.3);
    float h = clouds(p * 1.4, 7), lit_ = clouds(p * 1.4 + vec2(-0.10, 0.16), 6);
    vec3 cloud = mix(rgb(0x6a6a94), rgb(0xffd8b8) * 1.15, clamp(0.52 + (h - lit_) * 3.2, 0.0, 1.0));
    c = mix(cloud, c, exp(up * 10.0) * 0.9);
  }
  // the wing
  vec2 w = at - vec2(0.72, -0.44);
  w = turned(0.42) * w;
  float along = -w.x;
  float wing = max(abs(w.y + 0.05 * along) - mix(0.30, 0.055, clamp(along / 1.0, 0.0, 1.0)), along - 1.0);
  float tip = max(abs(w.x + 0.95 + 0.35 * w.y) - 0.04, max(-w.y - 0.10, w.y - 0.20));
  if (min(wing, tip) < 0.0) {
    vec3 metal = mix(rgb(0x8a94a8), rgb(0xffe6cc) * 1.1, smoothstep(-0.25, 0.22, w.y) * 0.8);
    metal *= mix(0.72, 1.0, smoothstep(0.0, 0.005, abs(fract(along * 3.0) - 0.5) * 0.33)) * mix(0.75, 1.0, smoothstep(0.0, 0.005, abs(w.y + 0.10 - 0.05 * along)));
    c = tip < wing ? rgb(0xc8963c) * 1.2 : metal;
  }
  return c;
}
vec3 picture(vec2 at) {
  vec2 q = at - vec2(0.0, 0.05);
  float pane = pow(pow(abs(q.x / 0.66), 3.2) + pow(abs(q.y / 0.94), 3.2), 1.0 / 3.2) - 1.0;
  vec3 c = outside(at) * smoothstep(0.02, -0.10, pane);
  vec3 wall = rgb(0xb0a8a4) * (0.10 + 0.16 * exp(-pane * 2.5)) * (0.75 + 0.5 * smoothstep(0.9, -0.9, q.y + q.x * 0.5));
  wall += rgb(0xffa868) * 0.45 * exp(-pane * 8.0) * smoothstep(-0.2, -1.0, q.y * 0.9 - q.x * 0.3);
  float groove = smoothstep(0.012, 0.0, abs(pane - 0.20));
  wall *= 1.0 - 0.45 * groove;
  wall += 0.05 * smoothstep(0.02, 0.0, abs(pane - 0.225));
  return mix(c, wall, smoothstep(-0.004, 0.006, pane));
}
