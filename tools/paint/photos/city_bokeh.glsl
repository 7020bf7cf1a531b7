// A street at night after rain, out of focus.
vec3 disc(vec2 off, float size_, vec3 tint) {
  float d = length(off) / size_;
  return tint * smoothstep(1.0, 0.94, d) * (0.45 + 0.55 * smoothstep(0.5, 0.97, d));
}
vec3 street(vec2 at) {
  vec3 c = mix(rgb(0x231a2c), rgb(0x07080f), smoothstep(0.0, 1.2, at.y)) + rgb(0x8a4a20) * 0.35 * exp(-square(at.y * 2.5) - square(at.x * 1.2));
  for (float i = 0.0; i < 16.0; i++) // two rows of lamps that run away from us
    for (float side = -1.0; side <= 1.0; side += 2.0) {
      float far = 1.0 / (1.0 + i * 0.42);
      c += disc(at - vec2(0.08 + side * 1.25 * far + 0.02, 0.03 + 1.05 * far), 0.030 + 0.115 * far, vec3(1.0, 0.52, 0.18) * (0.42 + 0.25 * far));
    }
  for (float i = 0.0; i < 64.0; i++) { // windows and signs
    vec3 r = vec3(hash(i * 1.7 + 2.0), hash(i * 2.3 + 9.0), hash(i * 4.7 + 1.0));
    float x = (r.x - 0.5) * 2.6, out_ = abs(x);
    vec3 tint = r.z < 0.35 ? vec3(1.0, 0.72, 0.42) : r.z < 0.55 ? vec3(0.22, 0.50, 1.0) : r.z < 0.75 ? vec3(1.0, 0.22, 0.45) : vec3(0.2, 0.85, 0.75);
    c += disc(at - vec2(x, 0.10 + r.y * (0.25 + 1.15 * out_)), 0.035 + 0.085 * out_, tint * (0.12 + 0.38 * r.y));
  }
  for (float i = 0.0; i < 9.0; i++) { // cars
    float far = 1.0 / (1.0 + i * 0.55), lane = mod(i, 2.0) < 0.5 ? -1.0 : 1.0;
    vec3 tint = lane < 0.0 ? vec3(1.0, 0.95, 0.85) * 1.3 : vec3(1.0, 0.08, 0.05) * 1.5;
    for (float k = -1.0; k <= 1.0; k += 2.0) c += disc(at - vec2(0.08 + lane * 0.50 * far + k * 0.15 * far, 0.02 + 0.05 * far), 0.022 + 0.072 * far, tint * 0.42);
  }
  return c;
}
vec3 picture(vec2 at) {
  vec2 p = at + vec2(0, 0.28);
  if (p.y > 0.0) return street(p) * 1.25;
  vec3 c = vec3(0);
  float wave = noise(vec2(p.x * 5.0, p.y * 26.0)) - 0.5 + 0.4 * (noise(vec2(p.x * 14.0, p.y * 60.0)) - 0.5);
  for (float k = 0.0; k < 9.0; k++) c += street(vec2(p.x + 0.018 * wave * k * 0.3, -p.y * (0.45 + 0.22 * k) + 0.03 * wave));
  return c * 0.11 * (0.7 + 0.7 * noise(p * vec2(3.0, 12.0)));
}
