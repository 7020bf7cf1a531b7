// A cat watches the evening from the window sill.
float cat(vec2 p) {
  float body = length((p - vec2(0.0, -0.16)) * vec2(1.0, 0.78)) - 0.205;
  float chest = length((p - vec2(-0.015, 0.05)) * vec2(1.0, 0.62)) - 0.125;
  float d = smoothMin(body, chest, 0.12);
  vec2 h = p - vec2(-0.03, 0.255);
  float head = length(h * vec2(0.88, 1.05)) - 0.108;
  vec2 e = vec2(abs(h.x + 0.004) - 0.074, h.y - 0.095);
  e = turned(-0.22) * e;
  head = smoothMin(head, max(abs(e.x) * 1.9 + e.y - 0.085, -e.y - 0.06) * 0.5, 0.02);
  d = smoothMin(d, head, 0.035);
  d = max(d, -p.y - 0.335);
  vec2 t = p - vec2(0.18, -0.35); // the tail hangs over the edge
  float way = clamp(-t.y / 0.42, 0.0, 1.0);
  float tail = length(vec2(t.x - 0.07 * sin(way * 5.0) - 0.02, t.y + way * 0.42)) - 0.030 + 0.006 * way;
  return smoothMin(d, tail, 0.03) + 0.004 * noise(p * 130.0) - 0.002;
}
vec3 evening(vec2 at) {
  vec3 c = mix(rgb(0xff9a5c) * 1.2, rgb(0x3a3f7a), smoothstep(-0.35, 0.95, at.y));
  float veil = clouds(vec2(at.x * 1.5, at.y * 5.0) + 2.0, 6);
  c = mix(c, rgb(0xff8a7a) * 1.1, smoothstep(0.45, 0.75, veil) * 0.7);
  for (float i = 0.0; i < 3.0; i++) { // roofs, soft
    float x = at.x * (3.0 + i) + i * 2.7, r = hash(floor(x) + i * 9.0);
    float top = -0.30 - 0.12 * i + 0.22 * r - 0.10 * abs(fract(x) - 0.5) * step(0.4, r);
    c = mix(c, mix(rgb(0xa85a64), rgb(0x2a2038), i / 2.0), smoothstep(0.0, 0.035, top - at.y));
  }
  for (float i = 0.0; i < 26.0; i++) {
    vec2 p = vec2(hash(i) * 2.4 - 1.2, -0.72 + 0.42 * hash(i + 31.0));
    float d = length(at - p) / (0.022 + 0.03 * hash(i + 3.0));
    c += mix(rgb(0xffa040), rgb(0xffe0a0), hash(i + 8.0)) * 0.75 * smoothstep(1.0, 0.85, d);
  }
  return c;
}
vec3 picture(vec2 at) {
  vec3 c = evening(at);
  float sill = -0.62;
  // the frame, and curtains that glow
  float bar = min(abs(at.x - 0.02) - 0.022, abs(at.y - 0.52) - 0.018);
  c = mix(c, rgb(0x1a1216), smoothstep(0.004, -0.002, bar));
  float fold = at.x + 0.03 * sin(at.y * 3.0) * sign(at.x);
  float open = 0.70 + 0.09 * sin(at.y * 1.8 + 1.0);
  if (abs(fold) > open) {
    float pleat = sin(fold * 70.0 + 3.0 * noise(at * vec2(6.0, 1.0)));
    c = mix(c * 0.35, rgb(0xc87a5a) * (0.35 + 0.22 * pleat), 0.75);
  }
  vec2 p = (at - vec2(-0.22, -0.26)) / 1.08;
  float d = cat(p);
  if (at.y < sill) c = mix(rgb(0x2a1a1c), rgb(0x8a5040), exp((at.y - sill) * 16.0)) * (0.75 + 0.2 * noise(at * vec2(4.0, 90.0)));
  // a plant at its side
  vec2 v = at - vec2(0.45, sill);
  float pot = max(abs(v.x) - 0.10 - 0.16 * v.y, abs(v.y - 0.09) - 0.09);
  for (float i = 0.0; i < 9.0; i++) {
    float a = (i - 4.0) * 0.30 + 0.1 * sin(i * 5.0), long_ = 0.36 + 0.14 * hash(i);
    vec2 l = turned(-a) * (v - vec2(0, 0.15));
    l.x -= 0.22 * l.y * l.y * sign(a) * 1.6;
    float leaf = abs(l.x) - 0.034 * sin(clamp(l.y / long_, 0.0, 1.0) * PI);
    pot = min(pot, max(leaf, max(-l.y, l.y - long_)));
  }
  c = mix(c, rgb(0x140e14), smoothstep(0.003, -0.002, pot));
  float rim = smoothstep(-0.018, 0.0, d) * smoothstep(-0.4, 0.3, p.y);
  c = mix(c, rgb(0x120c12) + rgb(0xff9a60) * 0.55 * rim, smoothstep(0.003, -0.002, d));
  return c;
}
