#version 300 es
// Takes the grain out of traced light: neighbours on the same surface are averaged, edges and colours stay.
precision highp float;
uniform sampler2D film;
uniform sampler2D surfaces;
uniform sampler2D paints;
uniform float exposures;
uniform float reach; // 1, 2, 4 ... pixels from pass to pass
uniform float last;
out vec4 cleaned;

void main() {
  ivec2 here = ivec2(gl_FragCoord.xy), size = textureSize(film, 0);
  vec4 surface = texelFetch(surfaces, here, 0) / exposures;
  vec3 paint = texelFetch(paints, here, 0).rgb / exposures + 0.02;
  bool first = reach == 1.0;
  vec3 own = texelFetch(film, here, 0).rgb / (first ? exposures * paint : vec3(1));
  // A single ray that found the lamp, or missed it, must not stand for its pixel: ask the neighbours.
  float brightness = 0.0, asked = 0.0;
  for (int y = -1; y <= 1; y++)
    for (int x = -1; x <= 1; x++) {
      ivec2 at = clamp(here + ivec2(x, y) * int(reach), ivec2(0), size - 1);
      vec3 turn = texelFetch(surfaces, at, 0).xyz / exposures - surface.xyz;
      vec3 p = texelFetch(paints, at, 0).rgb / exposures + 0.02;
      float w = exp(-dot(turn, turn) * 24.0 - dot(p - paint, p - paint) * 300.0);
      brightness += w * dot(texelFetch(film, at, 0).rgb / (first ? exposures * p : vec3(1)), vec3(0.3, 0.6, 0.1));
      asked += w;
    }
  brightness /= asked;
  float odd = (dot(own, vec3(0.3, 0.6, 0.1)) - brightness) / (brightness + 0.05);
  float weights = exp(-odd * odd * (first ? 1.0 : 3.0)) + 0.02;
  vec3 sum = own * weights;
  for (int y = -2; y <= 2; y++)
    for (int x = -2; x <= 2; x++) {
      ivec2 at = here + ivec2(x, y) * int(reach);
      if (x == 0 && y == 0 || any(lessThan(at, ivec2(0))) || any(greaterThanEqual(at, size))) continue;
      vec4 s = texelFetch(surfaces, at, 0) / exposures;
      vec3 p = texelFetch(paints, at, 0).rgb / exposures + 0.02;
      vec3 c = texelFetch(film, at, 0).rgb / (first ? exposures * p : vec3(1));
      vec3 turn = s.xyz - surface.xyz, tint = p - paint;
      float gap = abs(s.w - surface.w) / (0.02 * reach + 0.004 * surface.w);
      float lighter = abs(dot(c, vec3(0.3, 0.6, 0.1)) - brightness) / (brightness + 0.05);
      float w = exp(-dot(turn, turn) * 24.0 - dot(tint, tint) * 300.0 - gap * 0.5 - lighter * lighter * (first ? 0.4 : 3.0 * sqrt(reach)));
      w *= exp(-float(x * x + y * y) * 0.35);
      sum += c * w;
      weights += w;
    }
  cleaned = vec4(sum / weights * (last > 0.5 ? paint : vec3(1)), 1);
}
