// Fans of gold on burgundy, as the twenties papered their walls.
vec3 picture(vec2 at) {
  const float S = 0.40;
  vec2 p = at;
  float light_ = 0.35 + 1.1 * exp(-dot(at - vec2(0.0, 0.25), at - vec2(0.0, 0.25)) * 0.9);
  float row0 = floor(p.y / (S * 0.5));
  vec3 c = vec3(0);
  for (float k = -2.0; k <= 0.0; k++) { // the fan in front hides those above it
    float row = row0 + k, shift = mod(row, 2.0) * S;
    vec2 d = vec2(mod(p.x + shift + S, 2.0 * S) - S, p.y - row * S * 0.5);
    float r = length(d) / S;
    if (r > 1.0) continue;
    float turn = atan(d.x, d.y), id = hash(vec2(row, floor((p.x + shift + S) / (2.0 * S))));
    float ribs = abs(fract(turn / PI * 9.0 + 0.5) - 0.5) / 9.0 * PI * r;
    float velvet = 0.55 + 0.45 * smoothstep(0.2, 1.0, r) + 0.10 * noise(at * 260.0);
    c = mix(rgb(0x2c040e), rgb(0x8c1430), velvet * 0.75) * (0.75 + 0.35 * id) * smoothstep(1.25, 0.75, r * 0.9 + 0.1);
    c *= mix(0.40, 1.0, smoothstep(1.0, 0.90, r));
    float wire = min(abs(r - 0.965) - 0.018, abs(r - 0.88) - 0.005);
    wire = min(wire, abs(r - 0.40) - 0.010);
    wire = min(wire, max(ribs - 0.006, abs(r - 0.64) - 0.24));
    wire = min(wire, r - 0.13);
    wire = min(wire, length(vec2(ribs, r - 0.80)) - 0.016);
    float sheen = 0.5 + 0.5 * sin(turn * 2.0 + at.x * 2.0 - at.y * 1.3 + 1.0);
    vec3 metal = mix(rgb(0x6a3c12), rgb(0xffd890), sheen * sheen);
    c = mix(c, metal, smoothstep(0.006, -0.002, wire));
    break;
  }
  return c * light_;
}
