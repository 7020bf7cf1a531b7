// Burgundy blossoms that hardly move.
float petal(vec2 p, float long_, float wide) { // from the heart outwards
  float y = p.y / long_;
  float w = wide * pow(max(y, 0.0), 0.55) * sqrt(max(1.02 - y, 0.0)) * 1.75;
  return max(abs(p.x) - w, max(-p.y, p.y - long_));
}
vec3 skin(vec2 p, float long_, float wide, float shade_) {
  float y = p.y / long_, x = p.x / wide;
  float veins = pow(0.5 + 0.5 * sin(x / (0.35 + y) * 17.0 + 3.0 * noise(p * 9.0)), 3.0);
  vec3 c = mix(rgb(0x3c0618), rgb(0xc02c58), smoothstep(0.0, 0.95, y) * (0.55 + 0.45 * cos(x * 1.3 + 0.5)));
  c = mix(c, rgb(0x5c0a26), veins * 0.55 * (1.0 - 0.5 * y));
  c += rgb(0xff9ab8) * 0.22 * smoothstep(0.65, 1.0, abs(x)) * y;
  return c * shade_ * (0.85 + 0.25 * noise(p * 60.0));
}
vec3 lay(vec3 c, vec2 p, float turn, float long_, float wide, float shade_) {
  p = turned(turn) * p;
  float wavy = 0.012 * sin(p.y * 26.0 / long_ * 0.4 + turn * 3.0);
  float d = petal(p + vec2(wavy, 0.0), long_, wide);
  c *= mix(0.45, 1.0, smoothstep(-0.02, 0.07, petal(p + vec2(-0.02, 0.03), long_, wide)));
  return mix(c, skin(p, long_, wide, shade_), smoothstep(0.005, -0.004, d));
}
vec3 blossom(vec3 c, vec2 p, float big, float t) {
  p /= big;
  float breath = 0.03 * sin(t);
  c = lay(c, p, 0.0 + breath * 0.5, 0.58, 0.20, 0.62);
  c = lay(c, p, 2.25 - breath, 0.58, 0.19, 0.55);
  c = lay(c, p, -2.25 - breath, 0.58, 0.19, 0.55);
  c = lay(c, p, 1.18 + breath, 0.64, 0.36, 0.95);
  c = lay(c, p, -1.18 + breath, 0.64, 0.36, 0.85);
  c = lay(c, p, 2.75, 0.20, 0.09, 1.25); // the lip
  c = lay(c, p, -2.75, 0.20, 0.09, 1.25);
  c = lay(c, p, PI, 0.30, 0.075, 1.5);
  float heart = length(p * vec2(1.0, 0.8) - vec2(0.0, 0.012)) - 0.050;
  vec3 pollen = mix(rgb(0xc88a2c), rgb(0xfff0c8), smoothstep(0.05, -0.03, length(p - vec2(-0.012, 0.03))));
  return mix(c, pollen, smoothstep(0.006, -0.006, heart));
}
vec3 picture(vec2 at) {
  float t = time * 2.0 * PI;
  vec3 c = mix(rgb(0x3a0e24), rgb(0x08040a), smoothstep(0.1, 1.5, length(at - vec2(-0.2, 0.25))));
  for (float i = 0.0; i < 14.0; i++) { // lights far behind
    vec2 p = at - vec2(hash(i) * 2.2 - 1.1, hash(i + 20.0) * 2.8 - 1.4);
    float r = 0.07 + 0.11 * hash(i + 9.0);
    c += mix(rgb(0xc8506a), rgb(0xd89a4c), hash(i + 4.0)) * 0.09 * smoothstep(r, r * 0.86, length(p)) * (0.7 + 0.3 * sin(t + i * 2.0));
  }
  vec2 sway = vec2(0.014 * sin(t), 0.006 * cos(t));
  float stem = abs(at.x - 0.38 + 0.30 * at.y * at.y - 0.25 * at.y - sway.x * at.y) - 0.014;
  if (at.y < 0.95) c = mix(c, mix(rgb(0x182010), rgb(0x5a6a34), smoothstep(0.014, -0.014, stem)), smoothstep(0.005, -0.004, stem));
  for (float i = 0.0; i < 3.0; i++) { // buds
    vec2 b = turned(-0.5 - 0.2 * i) * (at - vec2(0.26 - 0.16 * i, 0.94 + 0.09 * i) - sway * (2.0 + i));
    float d = length(b * vec2(1.5, 1.0)) - 0.085 + 0.014 * i;
    c = mix(c, mix(rgb(0x3c0a1c), rgb(0xa83a5c), smoothstep(0.06, -0.06, b.x + b.y * 0.4)) * 0.8, smoothstep(0.006, -0.004, d));
  }
  c = blossom(c, turned(-0.35 + 0.02 * sin(t + 1.0)) * (at - vec2(0.50, 0.52) - sway * 1.4), 0.62, t + 1.0);
  c = blossom(c, turned(0.30 + 0.02 * sin(t + 2.0)) * (at - vec2(0.46, -0.62) - sway * 0.5), 0.66, t + 2.0);
  c = blossom(c, turned(0.10 + 0.02 * sin(t)) * (at - vec2(-0.16, -0.02) - sway), 1.02, t);
  for (float i = 0.0; i < 26.0; i++) { // gold dust, rising
    float r = hash(i + 2.0), up = fract(hash(i + 50.0) + time * (1.0 + floor(r * 2.0)));
    vec2 p = at - vec2(hash(i) * 2.0 - 1.0 + 0.05 * sin(t + i), up * 3.0 - 1.5);
    c += rgb(0xffc878) * 1.1 * exp(-dot(p, p) * 26000.0 * (0.4 + r)) * sin(up * PI);
  }
  return c;
}
