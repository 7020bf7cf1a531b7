// Light that bounces between solid things. A scene says what is where (map), what it is made of (matter),
// what surrounds it (sky) and which lamps shine on it (lamp).
layout(location = 1) out vec4 surface; // for the cleaning: which way the first thing that was hit faces, how far it is,
layout(location = 2) out vec4 paint; // and its colour

struct Matter {
  vec3 colour;
  float gloss; // how much it mirrors, seen from straight above
  float rough;
  vec3 glow;
  vec3 under; // how far each colour of light creeps round an edge, as under skin or wax
};
struct Lamp {
  vec3 towards;
  vec3 colour;
  float width;
};
float map(vec3 p);
Matter matter(vec3 p, vec3 normal);
vec3 sky(vec3 towards);
Lamp lamp(int i);

// The nearest thing so far, and which it is: a map() starts with nothing() and puts its things one by one.
float nearest;
int part;
void nothing() { nearest = 1e3; }
void put(float distance_, int which) {
  if (distance_ < nearest) {
    nearest = distance_;
    part = which;
  }
}

Matter plain(vec3 colour) { return Matter(colour, 0.03, 0.6, vec3(0), vec3(0)); }
Matter glazed(vec3 colour, float gloss, float rough) { return Matter(colour, gloss, rough, vec3(0), vec3(0)); }

vec3 normalAt(vec3 p, float e) {
  vec2 k = vec2(1, -1);
  return normalize(k.xyy * map(p + k.xyy * e) + k.yyx * map(p + k.yyx * e) + k.yxy * map(p + k.yxy * e) + k.xxx * map(p + k.xxx * e));
}
float march(vec3 from, vec3 towards, float reach, int steps) {
  float way = 0.0;
  for (int i = 0; i < steps; i++) {
    float d = map(from + towards * way);
    if (d < 0.001 * (1.0 + way * 0.3)) return way;
    way += d * STRIDE;
    if (way > reach) return -1.0;
  }
  return way;
}
float free(vec3 from, vec3 towards, float reach) {
  float way = 0.01;
  for (int i = 0; i < 48; i++) {
    float d = map(from + towards * way);
    if (d < 0.001) return 0.0;
    way += max(d * STRIDE, 0.004);
    if (way > reach) break;
  }
  return 1.0;
}
vec3 around(vec3 axis, float width) {
  float turn = chance() * 2.0 * PI, out_ = sqrt(chance()) * width;
  vec3 side = normalize(cross(axis, abs(axis.y) < 0.9 ? vec3(0, 1, 0) : vec3(1, 0, 0)));
  return normalize(axis + out_ * (cos(turn) * side + sin(turn) * cross(axis, side)));
}
vec3 scattered(vec3 normal) {
  float z = chance() * 2.0 - 1.0, turn = chance() * 2.0 * PI;
  return normalize(normal + vec3(sqrt(1.0 - z * z) * vec2(cos(turn), sin(turn)), z) * 0.999);
}
float fresnel(float gloss, float cosine) { return gloss + (1.0 - gloss) * pow(clamp(1.0 - cosine, 0.0, 1.0), 5.0); }

vec3 lit(vec3 p, vec3 normal, vec3 towards, Matter m, int i) {
  Lamp l = lamp(i);
  vec3 to = around(l.towards, l.width);
  float cosine = dot(normal, to);
  vec3 wrap = clamp((cosine + m.under) / (1.0 + m.under), 0.0, 1.0);
  if (max(wrap.x, max(wrap.y, wrap.z)) <= 0.0) return vec3(0);
  float open = free(p + normal * 0.004, to, REACH);
  float straight = max(cosine, 0.0);
  vec3 diffuse = m.colour * (straight * open + max(wrap * wrap - straight, 0.0) * mix(open, 1.0, 0.3));
  vec3 halfway = normalize(to - towards);
  float power = 2.0 / max(m.rough * m.rough * m.rough * m.rough, 1e-4);
  float shine = pow(max(dot(normal, halfway), 0.0), power) * (power + 8.0) / 25.0 * fresnel(m.gloss, dot(halfway, to)) * max(cosine, 0.0);
  return (diffuse + min(shine, 30.0) * open) * l.colour;
}

vec3 trace(vec3 from, vec3 towards, vec3 backdrop) {
  vec3 sum = vec3(0), weight = vec3(1);
  surface = vec4(0, 0, 0, REACH);
  paint = vec4(backdrop, 1);
  for (int bounce = 0; bounce < BOUNCES; bounce++) {
    float way = march(from, towards, REACH, bounce == 0 ? 160 : 60);
    if (way < 0.0) return sum + weight * (bounce == 0 ? backdrop : min(sky(towards), vec3(6)));
    vec3 p = from + towards * way;
    vec3 normal = normalAt(p, 0.0008 * (1.0 + way * 0.2));
    Matter m = matter(p, normal);
    sum += weight * m.glow;
    if (bounce == 0) {
      surface = vec4(normal, way);
      paint = vec4(m.colour, 1);
    }
    if (bounce == 0) for (int i = 0; i < LAMPS; i++) sum += weight * lit(p, normal, towards, m, i);
    else {
      int i = min(int(chance() * float(LAMPS)), LAMPS - 1);
      sum += weight * float(LAMPS) * lit(p, normal, towards, m, i);
    }
    float mirrored = fresnel(m.gloss, -dot(normal, towards)) * (1.0 - m.rough * 0.7);
    float odds = clamp(mirrored, 0.0, 1.0);
    if (bounce == 0 && odds > 0.01) odds = max(odds, 0.2);
    if (chance() < odds) {
      towards = around(reflect(towards, normal), m.rough * m.rough);
      if (dot(towards, normal) <= 0.0) return sum;
      weight *= mirrored / odds;
    } else {
      towards = scattered(normal);
      weight *= m.colour * (1.0 - mirrored) / (1.0 - odds);
    }
    from = p + normal * 0.003;
  }
  return sum;
}

// Through a lens that is sharp at the distance of `aim`.
vec3 photograph(vec3 eye, vec3 aim, float zoom, float lens, vec2 at) {
  vec3 ahead = normalize(aim - eye), side = normalize(cross(ahead, vec3(0, 1, 0.001))), up = cross(side, ahead);
  vec3 towards = ahead * zoom + side * at.x + up * at.y;
  vec3 sharp = eye + towards / zoom * length(aim - eye);
  float turn = chance() * 2.0 * PI, out_ = sqrt(chance()) * lens;
  eye += out_ * (cos(turn) * side + sin(turn) * up);
  towards = normalize(sharp - eye);
  return trace(eye, towards, sky(towards));
}

vec3 wood(vec2 p, vec3 dark, vec3 pale) {
  float board = floor(p.x * 0.9);
  p.y += board * 7.3;
  float rings = clouds(vec2(p.x * 3.0, p.y * 0.35) + board, 4);
  float grain = noise(vec2(p.x * 42.0 + rings * 16.0, p.y * 1.6));
  vec3 c = mix(dark, pale, 0.35 * grain + 0.65 * fract(rings * 5.0) * (0.6 + 0.4 * hash(board)));
  return c * mix(0.25, 1.0, smoothstep(0.0, 0.012, abs(fract(p.x * 0.9 + 0.5) - 0.5)));
}
