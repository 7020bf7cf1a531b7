// Light falls into the reef, and small fish cross it.
float fish(vec2 p, float beat) {
  p.y += 0.10 * p.x * sin(beat + p.x * 3.0) * step(p.x, 0.0);
  float body = length(p * vec2(1.0, 2.1)) - 0.42;
  float tail = max(abs(p.y) - 0.12 - 0.9 * (-p.x - 0.45), max(-p.x - 0.68, p.x + 0.34));
  return min(body, tail);
}
vec3 swarm(vec3 c, vec2 at, float t, float id, float many, float far) {
  for (float i = 0.0; i < many; i++) {
    float r = hash(i + id * 31.0), q = hash(i * 3.0 + id);
    float x = fract(r + (id > 1.0 ? -time : time)) * 3.0 - 1.5;
    vec2 p = (at - vec2(x, (id > 1.0 ? 0.62 : 0.10) + 0.24 * (q - 0.5) + 0.05 * sin(t + r * 20.0) - 0.05 * x)) / far;
    if (id > 1.0) p.x = -p.x;
    float d = fish(p, t * 6.0 + r * 30.0);
    vec3 skin = id > 1.0 ? mix(rgb(0x1c6a9c), rgb(0xf0d050), smoothstep(-0.1, 0.15, p.y)) : rgb(0xff7a24);
    if (id < 2.0) skin = mix(skin, vec3(0.92), smoothstep(0.07, 0.045, min(abs(p.x - 0.16), abs(p.x + 0.14))));
    skin *= 0.45 + 0.45 * smoothstep(-0.2, 0.2, p.y);
    if (length(p - vec2(0.28, 0.04)) < 0.035) skin = vec3(0.01);
    c = mix(c, skin, smoothstep(0.05, -0.03, d));
  }
  return c;
}
// A branch forks, and each part forks again.
float branches(vec2 p, float sway, float id) {
  float d = 9.0, long_ = 0.42, thick = 0.060;
  for (float i = 0.0; i < 6.0; i++) {
    d = min(d, segment(p, vec2(0), vec2(0, long_)) - thick * (1.0 - 0.25 * clamp(p.y / long_, 0.0, 1.0)));
    p.y -= long_ * 0.92;
    p.x = abs(p.x + 0.02 * (hash(id + i) - 0.5));
    p = turned(sway * 0.25 - 0.40 - 0.18 * hash(id * 3.0 + i)) * p;
    long_ *= 0.76;
    thick *= 0.74;
  }
  return d;
}
vec3 picture(vec2 at) {
  float t = time * 2.0 * PI;
  vec3 c = mix(rgb(0x0a3a5c), rgb(0x1c8ab0), smoothstep(-0.9, 1.5, at.y)) * 0.75;
  c = mix(c, rgb(0x04203c), smoothstep(0.2, -1.3, at.y));
  vec2 from = at - vec2(0.25, 2.3);
  float turn = from.x / -from.y;
  float rays = noise(vec2(turn * 13.0 + 0.5 * sin(t), 1.0 + 0.5 * cos(t))) * noise(vec2(turn * 29.0 - 0.6 * sin(t), 4.0 + 0.4 * cos(t)));
  c += rgb(0x7ad8e8) * 0.75 * rays * smoothstep(-0.9, 1.4, at.y);
  float reef = -0.45 + 0.28 * (clouds(vec2(at.x * 1.6 + 4.0, 0.0), 5) - 0.4) + 0.30 * at.x * at.x;
  c = mix(c, mix(rgb(0x0e3c54), rgb(0x1a5a74), clouds(at * 6.0, 4)) * 0.7, smoothstep(0.0, 0.02, reef - at.y));
  c = swarm(c, at, t, 2.0, 13.0, 0.075);
  for (float i = 0.0; i < 15.0; i++) {
    float row = floor(i / 5.0), side = fract(i * 0.618 + 0.06) * 2.3 - 1.15, kind = mod(i * 2.0 + row, 3.0);
    float big = (0.34 + 0.22 * hash(i + 2.0)) * (0.75 + 0.28 * row);
    vec2 p = (at - vec2(side, -0.70 - 0.25 * row + 0.30 * side * side)) / big;
    float sway = 0.10 * sin(t + i * 1.7);
    vec3 tint = mod(i, 5.0) < 1.0 ? rgb(0xff5a6a) : mod(i, 5.0) < 2.0 ? rgb(0xff9a4c) : mod(i, 5.0) < 3.0 ? rgb(0xb06ad8) : mod(i, 5.0) < 4.0 ? rgb(0xf0709a) : rgb(0x3ac0a8);
    float d, light_;
    if (kind < 1.0) {
      p.x += sway * p.y * p.y * 0.5;
      d = branches(p, sway, i);
      light_ = 0.25 + 0.75 * smoothstep(0.0, 1.3, p.y) * (0.7 + 0.5 * smoothstep(-0.02, -0.06, d));
    } else if (kind < 2.0) { // like a brain
      d = length(p * vec2(0.85, 1.15)) - 0.52;
      float maze = abs(sin(16.0 * clouds(p * 2.6 + i, 3) + 9.0 * length(p)));
      light_ = (0.20 + 0.75 * smoothstep(-0.5, 0.6, p.y + 0.3 * p.x)) * (0.45 + 0.6 * maze);
    } else { // a fan of weeds
      d = 9.0;
      for (float k = 0.0; k < 7.0; k++) {
        vec2 q = turned((k - 3.0) * 0.24) * p;
        q.x += sway * q.y * q.y + 0.05 * sin(q.y * 6.0 + k + t);
        d = min(d, max(abs(q.x) - 0.055 * (1.15 - q.y), abs(q.y - 0.45) - 0.5));
      }
      light_ = 0.25 + 0.70 * smoothstep(0.0, 1.0, p.y);
    }
    vec3 coral = tint * light_ * (0.8 + 0.35 * noise(p * 22.0));
    c *= mix(0.6, 1.0, smoothstep(-0.02, 0.12, d));
    c = mix(c, mix(rgb(0x145a7c) * 0.7, coral, 0.50 + 0.20 * row) * 0.85, smoothstep(0.02, -0.02, d));
  }
  c = swarm(c, at, t, 1.0, 7.0, 0.15);
  for (float i = 0.0; i < 22.0; i++) { // bubbles
    float up = fract(hash(i + 9.0) + time * (1.0 + floor(hash(i) * 2.0)));
    vec2 p = at - vec2(hash(i + 40.0) * 2.2 - 1.1 + 0.03 * sin(t * 2.0 + i), up * 3.2 - 1.6);
    float s = 0.010 + 0.016 * hash(i + 3.0), r = length(p) / s;
    c += rgb(0xa8e8f4) * (0.35 * smoothstep(0.35, 0.0, abs(r - 0.85)) + 0.5 * smoothstep(0.3, 0.0, length(p / s - vec2(-0.35, 0.4))));
  }
  return c;
}
