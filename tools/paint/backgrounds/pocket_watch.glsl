// An open watch. Its wheels go on by whole teeth, so that the last picture is the first.
vec3 gold(float angle, float t) { // as a lamp that circles would show it
  float s = 0.5 + 0.5 * cos(angle * 2.0 - t), u = 0.5 + 0.5 * cos(angle * 3.0 + 1.7);
  return mix(rgb(0x4a2a0c), rgb(0xf8cf80), s * s * 0.75 + 0.20 * u * u);
}
float wheel(vec2 p, float radius, float teeth, float turn) {
  float r = length(p), a = atan(p.y, p.x) + turn;
  float tooth = smoothstep(-0.35, 0.35, cos(a * teeth)) * 0.045 * sqrt(radius);
  float rim = max(r - radius - tooth, radius * 0.76 - r);
  float spoke = max(abs(sin(a * 2.5)) * r - radius * 0.065, r - radius * 0.8);
  return min(min(rim, spoke), r - radius * 0.17);
}
vec3 set(vec3 c, vec2 p, float radius, float teeth, float turn, vec3 metal, float t) {
  float shadow = wheel(p + vec2(-0.014, 0.018), radius, teeth, turn);
  c *= mix(0.35, 1.0, smoothstep(-0.012, 0.022, shadow));
  float d = wheel(p, radius, teeth, turn), r = length(p);
  float ring = 0.85 + 0.15 * sin(r * 420.0);
  vec3 body = metal * gold(atan(p.y, p.x), t) * ring * (0.75 + 0.5 * smoothstep(-0.012, -0.002, d));
  c = mix(c, body, smoothstep(0.004, -0.003, d));
  float jewel = r - radius * 0.085;
  return mix(c, rgb(0xa81838) * (0.5 + 1.2 * smoothstep(0.06, 0.0, length(p - radius * 0.03))), smoothstep(0.004, -0.003, jewel));
}
vec3 picture(vec2 at) {
  float t = time * 2.0 * PI;
  vec2 p = (at - vec2(0.0, -0.04)) / 0.80;
  float r = length(p), a = atan(p.y, p.x);
  float fold = clouds(turned(0.5) * at * vec2(0.9, 2.2) + 2.0, 5);
  vec3 c = mix(rgb(0x080406), rgb(0x4a1420), smoothstep(0.30, 0.80, fold)) * (0.6 + 0.25 * noise(at * 240.0)); // velvet
  // the chain
  for (float i = 0.0; i < 13.0; i++) {
    float x = i / 12.0;
    vec2 link = vec2(0.10 + 0.86 * x, 1.36 + 0.10 * sin(x * 5.0) - 0.35 * x * x), q = turned(0.3 + 1.4 * x + (mod(i, 2.0) > 0.5 ? 0.0 : 0.2)) * (p - link);
    float ring = abs(length(q * vec2(1.0, mod(i, 2.0) > 0.5 ? 2.6 : 1.35)) - 0.046) - 0.014;
    c = mix(c, gold(atan(q.y, q.x) + i, t), smoothstep(0.006, -0.004, ring));
  }
  c *= mix(0.25, 1.0, smoothstep(0.98, 1.22, length(p - vec2(0.04, -0.05))));
  float bow = abs(length(p - vec2(0.0, 1.24)) - 0.13) - 0.024, crown = box(p - vec2(0.0, 1.07), vec2(0.075, 0.06), 0.02);
  c = mix(c, gold(atan(p.y - 1.24, p.x), t), smoothstep(0.006, -0.004, bow));
  c = mix(c, gold(p.x * 9.0, t) * (0.6 + 0.4 * sin(p.x * 170.0)), smoothstep(0.006, -0.004, crown));
  if (r < 1.03) {
    float bevel = sin(clamp((r - 0.88) / 0.15, 0.0, 1.0) * PI);
    c = gold(a, t) * (0.35 + 0.75 * bevel);
  }
  if (r < 0.89) {
    c = mix(rgb(0x1a1210), rgb(0x3c2c1e), 0.5 + 0.5 * sin(a * 60.0 + r * 40.0)) * 0.55; // the plate behind
    float go = t / 24.0; // a tooth of the first wheel
    c = set(c, p - vec2(-0.30, 0.24), 0.33, 24.0, go * 2.0, vec3(0.95, 0.85, 0.75), t);
    c = set(c, p - vec2(0.165, 0.37), 0.165, 12.0, -go * 4.0 + 0.13, vec3(1.05, 0.95, 0.85), t);
    c = set(c, p - vec2(0.30, -0.10), 0.30, 24.0, go * 2.0 + 0.05, vec3(0.85, 0.70, 0.58), t);
    c = set(c, p - vec2(-0.18, -0.38), 0.27, 20.0, -t / 20.0 * 2.0, vec3(1.0, 0.88, 0.74), t);
    // the balance swings
    vec2 b = p - vec2(0.235, -0.53);
    c = set(c, b, 0.17, 0.0, 0.9 * sin(t * 4.0), vec3(1.1, 1.0, 0.9), t);
    // the ring of hours
    float hours = smoothstep(0.006, -0.004, max(0.70 - r, r - 0.875));
    c = mix(c, rgb(0x14100e) * (0.8 + 0.3 * sin(r * 600.0)), hours);
    float mark = abs(fract(a / PI * 6.0 + 0.5) - 0.5) / 6.0 * PI * r, minute = abs(fract(a / PI * 30.0 + 0.5) - 0.5) / 30.0 * PI * r;
    float lines = min(max(mark - 0.014, abs(r - 0.775) - 0.055), max(minute - 0.004, abs(r - 0.855) - 0.010));
    lines = min(lines, abs(r - 0.70) - 0.006);
    c = mix(c, gold(a, t) * 1.1, smoothstep(0.005, -0.003, lines));
    // ten past ten
    vec2 h = turned(-1.05 + PI) * p, m = turned(1.05 + PI) * p;
    float hour = abs(h.x) - 0.028 * smoothstep(0.0, 0.16, -h.y) * smoothstep(0.46, 0.22, -h.y) - 0.004, long_ = abs(m.x) - 0.020 * smoothstep(0.0, 0.25, -m.y) * smoothstep(0.70, 0.35, -m.y) - 0.004;
    float hands = min(max(hour, abs(h.y + 0.20) - 0.26), max(long_, abs(m.y + 0.31) - 0.38));
    hands = min(hands, r - 0.042);
    c *= mix(0.45, 1.0, smoothstep(-0.01, 0.03, hands));
    c = mix(c, rgb(0xfff0d0) * (0.45 + 0.35 * sin(p.x * 5.0 + p.y * 3.0 + 1.0)), smoothstep(0.005, -0.003, hands));
    c += vec3(0.10, 0.10, 0.11) * smoothstep(0.25, 0.0, abs(p.x + p.y * 0.7 - 0.75 + 0.25 * sin(t))) * smoothstep(0.88, 0.6, r); // glass
  }
  return c * 0.8;
}
