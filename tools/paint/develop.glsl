#version 300 es
// From light to a picture: glow round the bright places, a film's curve, darker corners, and a breath of grain that keeps skies smooth.
precision highp float;
uniform sampler2D film;
uniform vec2 size;
uniform float gain;
uniform float glow;
uniform float rim;
out vec4 colour;

vec3 soft(vec2 at, float level) {
  vec2 step_ = exp2(level) / size;
  vec3 sum = vec3(0);
  for (int y = -1; y <= 1; y++)
    for (int x = -1; x <= 1; x++)
      sum += textureLod(film, at + vec2(x, y) * step_ * 0.75, level).rgb * float((2 - abs(x)) * (2 - abs(y)));
  return sum / 16.0;
}
vec3 curve(vec3 x) { return clamp(x * (2.51 * x + 0.03) / (x * (2.43 * x + 0.59) + 0.14), 0.0, 1.0); }
float hash(vec2 p) {
  vec3 q = fract(vec3(p.xyx) * 0.1031);
  q += dot(q, q.yzx + 33.33);
  return fract((q.x + q.y) * q.z);
}

void main() {
  vec2 at = gl_FragCoord.xy / size;
  vec3 c = textureLod(film, at, 0.0).rgb;
  if (glow > 0.0) {
    vec3 halo = soft(at, 2.0) * 0.3 + soft(at, 4.0) * 0.3 + soft(at, 5.5) * 0.25 + soft(at, 7.0) * 0.15;
    c = mix(c, halo, glow);
  }
  vec2 out_ = (at - 0.5) * vec2(size.x / max(size.x, size.y), size.y / max(size.x, size.y)) * 2.0;
  c *= gain * mix(1.0, 1.0 - smoothstep(0.3, 1.5, length(out_)), rim);
  c = pow(curve(c * 0.62), vec3(1.0 / 2.2));
  c = mix(vec3(dot(c, vec3(0.3, 0.6, 0.1))), c, 0.86);
  float n = hash(gl_FragCoord.xy) + hash(gl_FragCoord.xy + 91.7) - 1.0;
  colour = vec4(c + n * 0.5 / 255.0, 1);
}
