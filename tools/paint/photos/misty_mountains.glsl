// Ridge behind ridge in the morning, each paler than the one before it.
float crest(float x, float i) {
  float h = clouds(vec2(x * (0.7 + 0.16 * i) + i * 13.7, i * 3.1), 7) - 0.5;
  return h * (0.62 - 0.035 * i) + 0.05 * ridges(vec2(x * 3.0 + i * 5.0, i), 4);
}

vec3 picture(vec2 at) {
  vec2 sun = vec2(0.28, 0.46);
  float from = length(at - sun);
  vec3 air = mix(rgb(0xf2b98a), rgb(0x6b7fa3), smoothstep(0.1, 1.3, at.y + 0.25 * abs(at.x - sun.x)));
  air += vec3(1.6, 0.85, 0.42) * exp(-from * from * 9.0) + vec3(5.0, 3.6, 2.4) * smoothstep(0.072, 0.066, from);
  float veil = clouds(vec2(at.x * 1.3, at.y * 7.0) + 3.0, 5);
  air = mix(air, rgb(0xf7cfae) * 1.1, smoothstep(0.45, 0.8, veil) * 0.5 * smoothstep(1.2, 0.3, at.y));
  vec3 c = air;
  for (float i = 0.0; i < 8.0; i++) {
    float x = at.x + time * 0.012 * exp2(i * 0.95); // from a train the near ones run
    float ridge = 0.30 - i * 0.205 + crest(x, i) * (0.8 + 0.1 * i), top = ridge;
    // trees on the near ones
    if (i > 4.0) {
      float many = 95.0 - 9.0 * i, cell = floor(x * many);
      for (float k = -1.0; k <= 1.0; k++) {
        float tall = (0.010 + 0.030 * hash(cell + k + i * 51.0)) * (i - 3.5) * 0.9;
        float off = abs(x * many - cell - k - 0.5) / many;
        top = max(top, 0.30 - i * 0.205 + crest((cell + k + 0.5) / many, i) * (0.8 + 0.1 * i) + tall - off * (3.4 + 2.0 * noise(at.y * 180.0 + cell)) );
      }
    }
    float depth = i / 7.0;
    vec3 hill = mix(rgb(0xc79a8c), rgb(0x10202c), pow(depth, 0.62));
    hill += vec3(0.35, 0.16, 0.06) * (1.0 - depth) * exp(-square((at.x - sun.x) * 1.6));
    float mist = smoothstep(0.05, 0.42, ridge - at.y) * (0.45 + 0.8 * clouds(vec2(x * 2.2 + i * 9.0, at.y * 6.0), 4));
    hill = mix(hill, mix(rgb(0xf0c3a4), rgb(0x8fa3b5), depth) * (1.0 - 0.35 * depth), clamp(mist * (0.95 - 0.55 * depth), 0.0, 1.0));
    c = mix(c, hill, smoothstep(-0.0015, 0.0015, top - at.y));
  }
  return c;
}
