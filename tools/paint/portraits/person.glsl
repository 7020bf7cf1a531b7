// A person, as a sculptor would model one: the head is about two units high, its middle at the origin, facing +z.
#define STRIDE 0.85
#define REACH 7.0
#define BOUNCES 2
#define LAMPS 2
#include "trace.glsl"

uniform vec3 skin;
uniform vec3 lips;
uniform vec3 iris;
uniform vec3 hairColour;
uniform vec3 cloth;
uniform vec3 trim;
uniform vec3 wall;
uniform vec3 glow;
uniform vec3 key;
uniform float hair;
uniform float beard;
uniform float hat;
uniform float glasses;
uniform float clothes;
uniform float jewel;
uniform float place; // what is behind
uniform float age;
uniform float freckles;
uniform vec4 face; // width of the jaw, length, size of the nose, fullness of the lips
uniform vec4 eyes; // size, how wide open, slant, thickness of the brows
uniform vec3 look; // smile, teeth, brows up
uniform vec3 pose; // turned aside, nodding, leaning

const int SKIN = 0, EYE = 1, HAIR = 2, CLOTH = 3, TRIM = 4, FRAME = 5, LENS = 6, GOLD = 7, BROW = 8;
const vec3 EYE_AT = vec3(0.30, 0.0, 0.535);
const float EYE_SIZE = 0.205;

// How far a point on the eye is outside the opening between the lids.
float lids(vec3 e) {
  float x = e.x / EYE_SIZE, y = e.y / EYE_SIZE - eyes.z * x;
  float upper = 0.50 * eyes.y - 0.60 * x * x + 0.08 * x;
  float lower = -0.42 + 0.46 * x * x + 0.08 * look.x;
  return max(y - upper, lower - y) * EYE_SIZE;
}

float skull(vec3 p) {
  float d = ellipsoid(p - vec3(0, 0.22, -0.10), vec3(0.79, 0.84, 0.90));
  return smoothMin(d, ellipsoid(p - vec3(0, -0.30 * face.y, 0.10), vec3(0.60 * face.x, 0.68 * face.y, 0.66)), 0.25);
}

// The mouth, flat: where its line runs, and how far it is from the middle (0) to a corner (1).
float mouthHalf() { return 0.205 + look.x * 0.05 + look.y * 0.05; }
float mouthLine(float x) { return -0.475 * face.y + 1.35 * look.x * x * x - 0.006 * cos(x * 22.0) * face.w; }
// The lips, shown apart by teeth: height above the upper lip's edge, depth below the lower one's.
vec2 lipsFrom(vec3 p, out float taper) {
  taper = sqrt(max(1.0 - square(p.x / mouthHalf()), 0.0));
  float y = p.y - mouthLine(p.x);
  return vec2(y - 0.012 * look.y * taper, -y - 0.105 * look.y * taper);
}

float torso(vec3 p) {
  return smoothMin(
    ellipsoid(p - vec3(0, -2.12, -0.32), vec3(1.10 + 0.22 * face.x, 0.84, 0.52)),
    cone(p, vec3(0, -0.9, -0.2), vec3(0, -1.7, -0.28), 0.32, 0.48), 0.34);
}

float skinAt(vec3 p) {
  vec3 q = vec3(abs(p.x), p.yz);
  float d = skull(p);
  d = smoothMin(d, length(q - vec3(0.33 * face.x, -0.28 + look.x * 0.03, 0.46)) - 0.24 * face.x, 0.22); // cheeks
  d = smoothMin(d, ellipsoid(p - vec3(0, -0.84 * face.y, 0.42), vec3(0.20 * face.x, 0.15, 0.17)), 0.22); // chin
  d = smoothMax(d, -ellipsoid(q - vec3(0.30, 0.03, 0.90), vec3(0.24, 0.17, 0.20)), 0.14); // where the eyes lie
  d = smoothMin(d, cone(p, vec3(0, 0.08, 0.70), vec3(0, -0.20, 0.84), 0.07, 0.085 * face.z), 0.12); // nose
  d = smoothMin(d, length(p - vec3(0, -0.21, 0.86)) - 0.095 * face.z, 0.06);
  d = smoothMin(d, length(q - vec3(0.095 * face.z, -0.235, 0.79)) - 0.065 * face.z, 0.06);
  d = smoothMax(d, -(length(q - vec3(0.05 * face.z, -0.31, 0.85)) - 0.022), 0.03);
  // mouth
  if (d < 0.1 && p.z > 0.3 && abs(p.y + 0.47 * face.y) < 0.32) {
    float taper;
    vec2 away = lipsFrom(p, taper);
    float full = face.w * taper;
    d -= 0.020 * full * exp(-square((away.x - 0.026 * face.w) / 0.028));
    d -= 0.028 * full * exp(-square((away.y - 0.034 * face.w) / 0.036));
    float apart = max(away.x, away.y);
    d += 0.035 * smoothstep(1.05, 0.9, abs(p.x) / mouthHalf()) * (look.y > 0.0 ? smoothstep(0.012, -0.012, apart) : 0.5 * exp(-square(away.x / 0.011)));
    d += 0.018 * exp(-square(length(vec2(abs(p.x) - mouthHalf() - 0.01, p.y - mouthLine(p.x))) / 0.035));
  }
  // lines of age, from the nose to the mouth and on the forehead
  if (age > 0.0 && d < 0.1 && p.z > 0.3) {
    d += age * 0.016 * exp(-square(segment(q.xy, vec2(0.15, -0.24), vec2(0.33, -0.46)) / 0.022));
    d += age * 0.006 * sin(p.y * 75.0 + cos(p.x * 5.0)) * smoothstep(0.40, 0.5, p.y) * smoothstep(0.72, 0.62, p.y) * smoothstep(0.45, 0.2, q.x);
    d += age * 0.010 * exp(-square(segment(q.xy, vec2(0.20, -0.19), vec2(0.40, -0.20)) / 0.018));
  }
  // lids
  if (d < 0.2 && abs(p.y) < 0.4 && p.z > 0.2) {
  vec3 e = (q - EYE_AT) / eyes.x;
  float lid = smoothMax(length(e) - EYE_SIZE - 0.022, -lids(e), 0.018) * eyes.x;
  d = smoothMin(d, lid, 0.05);
  d = max(d, -max(length(e) - EYE_SIZE - 0.001, lids(e)) * eyes.x);
  }
  // ears
  if (q.x > 0.5) {
    vec3 ear = q - vec3(0.80, -0.06, -0.08);
    ear.xz = turned(0.45) * ear.xz;
    float shell = ellipsoid(ear, vec3(0.07, 0.22, 0.14));
    shell = smoothMax(shell, -ellipsoid(ear - vec3(0.06, 0.02, 0.02), vec3(0.06, 0.14, 0.08)), 0.04);
    d = smoothMin(d, shell, 0.05);
  }
  float body = smoothMin(torso(p), cone(p, vec3(0, -0.6, -0.14), vec3(0, -1.5, -0.24), 0.36 * face.x, 0.40 * face.x), 0.10);
  return smoothMin(d, body, 0.14);
}

// Hair is carved in strands that run down from the crown.
float strands(vec3 p, float many, float curl) {
  float a = mix(p.x * 1.5, atan(p.x, p.z + 0.15), smoothstep(0.45, 0.65, length(p.xz + vec2(0, 0.15))));
  a += curl * 0.10 * sin(p.y * 7.0 + 2.0 * sin(a * 3.0)) + 0.05 * sin(p.y * 3.0 + a * 5.0);
  float s = a * many;
  return abs(fract(s) - 0.5) * 0.6 + abs(fract(s * 2.3 + 0.3) - 0.5) * 0.4;
}

float hairShell(vec3 p, float thick) {
  return ellipsoid(p - vec3(0, 0.24, -0.12), vec3(0.80, 0.84, 0.90) + thick);
}
float faceOpening(vec3 p, float high, float wide) {
  return ellipsoid(p - vec3(0, high - 0.95, 0.80), vec3(wide, 0.95, 0.62));
}

float curls(vec3 p) {
  vec3 c = p * 10.0 + 1.2 * sin(p.yzx * 4.0);
  return 0.075 * (0.5 - 0.5 * sin(c.x) * sin(c.y) * sin(c.z)) + 0.035 * abs(sin(c.x * 2.0 + c.y * 1.7 + 2.0 * sin(c.z)));
}
// Short hair leaves the temples free.
float temples(vec3 p) { return (p.z - 0.10 - 1.25 * max(p.y + 0.02, 0.0) - 0.2 * min(p.y, 0.0)) * 0.6; }

float hairAt(vec3 p) {
  int style = int(hair);
  if (style == 0) return 9.0;
  float hull = style == 5 ? ellipsoid(p - vec3(0, 0.42, -0.22), vec3(1.24, 1.12, 1.12)) : ellipsoid(p - vec3(0, 0.35, -0.12), vec3(1.02, 1.05, 1.14));
  if (style > 5) hull = min(hull, max(length(p.xz + vec2(0, 0.1)) - 1.12, p.y - 0.4));
  if (style == 9) hull = min(hull, length(p - vec3(0, 1.22, -0.3)) - 0.4);
  if (hull > 0.15) return hull;
  vec3 q = vec3(abs(p.x), p.yz);
  float nape = -0.05 - 0.45 * smoothstep(0.1, -0.6, p.z);
  float d;
  if (style == 1) { // cropped close
    d = hairShell(p, 0.025);
    d = smoothMax(d, -faceOpening(p, 0.60, 0.66), 0.05);
    d = smoothMax(d, max(nape - p.y, temples(p)), 0.04);
    return d + 0.006 * noise(p * 45.0);
  }
  if (style == 2) { // short, brushed up in front
    d = hairShell(p, 0.07);
    d = smoothMin(d, ellipsoid(p - vec3(0.10, 0.88, 0.30), vec3(0.62, 0.30, 0.55)), 0.2);
    d = smoothMax(d, -faceOpening(p, 0.60, 0.64), 0.08);
    d = smoothMax(d, max(nape - p.y, temples(p)), 0.06);
    vec3 s = p - vec3(0.1, 0.2, 0.1);
    return d + 0.05 * strands(vec3(s.x + 0.35 * s.z, s.y, 1.0), 9.0, 0.4);
  }
  if (style == 3) { // parted at the side
    d = hairShell(p, 0.08);
    d = smoothMin(d, ellipsoid(p - vec3(0.16, 0.80, 0.26), vec3(0.66, 0.30, 0.58)), 0.15);
    d = smoothMax(d, -faceOpening(p, 0.57 + 0.10 * p.x, 0.66), 0.07);
    d = smoothMax(d, max(nape - p.y, temples(p)), 0.06);
    vec3 part = p - vec3(-0.42, 0.9, 0.0);
    d += 0.06 * exp(-square(part.x / 0.035)) * smoothstep(0.2, 0.6, p.y);
    return d + 0.045 * strands(vec3(p.z * 0.8, p.x, part.x + 0.4), 8.0, 0.2);
  }
  if (style == 4) { // short curls
    d = hairShell(p, 0.14);
    d = smoothMin(d, ellipsoid(p - vec3(0, 0.80, 0.20), vec3(0.74, 0.42, 0.70)), 0.2);
    d = smoothMax(d, -faceOpening(p, 0.62, 0.66), 0.08);
    d = smoothMax(d, max(nape - p.y, temples(p)), 0.08);
    return d + curls(p) - 0.02;
  }
  if (style == 5) { // a round cloud of hair
    d = ellipsoid(p - vec3(0, 0.42, -0.22), vec3(1.22, 1.10, 1.10));
    d = smoothMax(d, -faceOpening(p, 0.62, 0.70), 0.12);
    return d + 0.05 * noise(p * 9.0) + 0.04 * noise(p * 21.0);
  }
  // long ones: a cap and what falls from it
  float curl = style == 7 ? 1.0 : 0.15;
  float low = style == 8 ? -0.72 : style == 9 || style == 10 ? -0.2 : -1.75;
  d = hairShell(p, 0.08);
  float fringe = style == 8 ? 0.30 : 0.60;
  if (style <= 8) {
    float swing = 0.06 * curl * sin(p.y * 6.0 + sign(p.x)) + 0.08 * smoothstep(0.0, -1.5, p.y);
    vec2 fall = vec2(p.x, p.z + 0.16);
    float tube = (length(fall / vec2(0.90 + swing, 0.86 + swing)) - 1.0) * 0.86;
    tube = smoothMax(tube, p.y - 0.3, 0.1);
    tube = smoothMax(tube, low - p.y, 0.15);
    d = smoothMin(d, tube, 0.12);
    d = smoothMax(d, -(length(vec2(max(abs(p.x) - 0.20, 0.0), p.z - 0.62)) - 0.55 - 0.05 * sin(p.y * 3.0)) - 3.0 * max(p.y + 0.1, 0.0), 0.08);
  } else {
    d = smoothMax(d, nape - 0.1 - p.y, 0.06);
  }
  d = smoothMax(d, -faceOpening(p, fringe, 0.66), 0.06);
  if (style == 9) d = smoothMin(d, length((p - vec3(0, 1.22, -0.30)) / vec3(1, 0.9, 1)) - 0.34, 0.06);
  if (style == 10) {
    float plait = 0.17 + 0.035 * abs(sin(p.y * 9.0));
    d = smoothMin(d, cone(p, vec3(0.55, -0.45, -0.25), vec3(0.70, -1.6, 0.35), plait, plait * 0.8), 0.12);
  }
  vec3 s = style == 9 || style == 10 ? vec3(p.x, p.z * 0.6, p.y * 0.8 - 0.2) : p;
  return d + 0.05 * strands(s, style == 7 ? 5.0 : 7.0, curl);
}

// How far inside the bearded part of the face: it ends at the cheeks, the ears and the mouth.
float bearded(vec3 p) {
  float x = abs(p.x);
  float upper = -0.36 - 0.08 * smoothstep(0.1, 0.3, x) + 0.50 * smoothstep(0.34, 0.74, x);
  float mouth = length(vec2(max(x - 0.11, 0.0) * 0.9, (p.y - mouthLine(p.x) + 0.025 + 0.04 * look.y) * 1.3)) - 0.085 - 0.04 * look.y;
  return min(upper - p.y, min(mouth, 0.35 * (p.z + 0.12)));
}

float beardAt(vec3 p) {
  if (beard < 1.5) return 9.0; // stubble is only a shade
  float thick = beard < 2.5 ? 0.035 : 0.07;
  vec3 q = vec3(abs(p.x), p.yz);
  float d = smoothMin(skull(p), length(q - vec3(0.33 * face.x, -0.28, 0.46)) - 0.24 * face.x, 0.22);
  d = smoothMin(d, ellipsoid(p - vec3(0, -0.84 * face.y, 0.42), vec3(0.20 * face.x, 0.15, 0.17)), 0.22);
  if (beard > 2.5) d = smoothMin(d, ellipsoid(p - vec3(0, -0.92, 0.36), vec3(0.34, 0.30, 0.27)), 0.25);
  d -= mix(-0.05, 0.02 + thick, smoothstep(-0.02, 0.12, bearded(p)));
  float whiskers = ellipsoid(q - vec3(0.11, -0.375 * face.y - 0.15 * q.x, 0.80), vec3(0.17, 0.045 + thick * 0.4, 0.07));
  d = smoothMin(d, whiskers, 0.04);
  return d + 0.5 * thick * strands(vec3(p.x * 0.8, p.y, p.z + 0.1), 12.0, 0.8);
}

float browAt(vec3 p) {
  vec3 q = vec3(abs(p.x), p.yz);
  float x = clamp((q.x - 0.12) / 0.40, 0.0, 1.0);
  float y = 0.30 + 0.06 * look.z + 0.06 * sin(x * 2.6) - 0.075 * x;
  float z = 0.757 - 0.27 * x * x;
  float thick = mix(0.036, 0.010, x * x) * eyes.w * smoothstep(-0.25, 0.2, x);
  return length(vec3(0.12 + 0.40 * x, y, z) - q) - thick;
}

// `edge` is what has the second colour: seams, collars, a shirt below.
float clothAt(vec3 p, out float edge) {
  float skin_ = torso(p) + 0.02 * sin(p.x * 4.0 + 3.0 * noise(p * 2.0)) * smoothstep(-1.3, -1.9, p.y);
  vec3 ring = p - vec3(0, -1.06, -0.14);
  ring.yz = turned(-0.36) * ring.yz;
  float round_ = length(ring.xz / vec2(1.0, 0.94)), hole = ellipsoid(p - vec3(0, -0.98, -0.02), vec3(0.56, 0.42, 0.62));
  int kind = int(clothes);
  if (kind == 0) { // round neck
    edge = length(vec2(skin_ - 0.03, hole)) - 0.042;
    return smoothMax(skin_ - 0.035, -hole, 0.02);
  }
  if (kind == 1) { // roll neck
    edge = 9.0;
    float roll = max(abs(round_ - 0.46) - 0.05, abs(ring.y + 0.07) - 0.28) - 0.035;
    return smoothMin(skin_ - 0.035, roll + 0.010 * sin(atan(ring.x, ring.z) * 40.0), 0.08);
  }
  // a shirt's collar, open in front
  float high = ring.y + 0.02, gap = abs(ring.x) - 0.05 - 1.1 * max(high + 0.20, 0.0) * step(0.0, ring.z);
  float fall = -0.13 - 0.20 * smoothstep(0.42, 0.16, abs(ring.x)) * step(0.0, ring.z);
  float collar = max(abs(round_ - 0.47 - 0.30 * max(0.10 - high, 0.0)) - 0.018, max(high - 0.14, fall - high));
  collar = max(collar * 0.7, ring.z > 0.0 ? -gap * 0.8 : -9.0) - 0.012;
  float vee = (abs(p.x) - 0.42 * (p.y + 1.85)) * 0.9;
  if (p.z < -0.2) vee = 9.0;
  if (kind == 2) { // shirt
    edge = 9.0;
    float d = smoothMax(skin_ - 0.035, -min(hole, vee), 0.02);
    return min(d, collar);
  }
  if (kind == 3) { // scarf
    vec3 w = ring + vec3(0, 0.02, -0.04);
    w.xy = turned(0.14) * w.xy;
    edge = torus(w * vec3(1, 0.72, 1), 0.50, 0.19) * 0.85 + 0.022 * sin(w.y * 26.0 + 5.0 * noise(p * 2.0) + 3.0 * atan(w.x, w.z));
    edge = min(edge, box(p - vec3(0.28, -1.75, 0.40), vec3(0.17, 0.50, 0.05), 0.05) + 0.012 * sin(p.x * 40.0));
    return skin_ - 0.035;
  }
  if (kind == 4) { // wide neckline
    float scoop = ellipsoid(p - vec3(0, -1.00, 0.10), vec3(0.86, 0.62, 0.9));
    edge = length(vec2(skin_ - 0.025, scoop)) - 0.03;
    return smoothMax(skin_ - 0.03, -scoop, 0.02);
  }
  // jacket over a shirt
  edge = min(smoothMax(skin_ - 0.025, -min(hole, vee + 0.06), 0.02), collar);
  float lapel = (abs(p.x) - 0.10 - 0.62 * (p.y + 1.95)) * 0.8;
  if (p.z < -0.1) lapel = hole - 0.06;
  return smoothMax(skin_ - 0.065 - 0.03 * smoothstep(0.20, 0.17, lapel), -lapel, 0.02);
}

float hatAt(vec3 p, out float band) {
  band = 9.0;
  int kind = int(hat);
  if (kind == 0) return 9.0;
  if (kind == 1) { // knitted cap
    vec3 t = p;
    t.yz = turned(-0.22) * t.yz;
    float d = ellipsoid(t - vec3(0, 0.36, -0.08), vec3(0.90, 0.90, 0.97));
    float ribs = abs(sin(atan(t.x, t.z + 0.1) * 22.0));
    d = max(d, 0.40 - t.y) + 0.018 * ribs;
    band = max(abs(length(t.xz / vec2(0.90, 0.97) + vec2(0, 0.08)) - 1.0) * 0.9 - 0.05, abs(t.y - 0.42) - 0.14) - 0.03 + 0.018 * ribs;
    return d;
  }
  if (kind == 2) { // brimmed hat
    vec3 t = p - vec3(0, 0.50, -0.10);
    t.yz = turned(-0.12) * t.yz;
    float r = length(t.xz / vec2(0.95, 1.05));
    float crown = smoothMax(cylinder(t - vec3(0, 0.34, 0), 0.90 - 0.16 * smoothstep(0.0, 0.7, t.y), 0.36, 0.12), t.y - 0.56 - 0.25 * abs(t.x), 0.08);
    float brim = max(abs(t.y - 0.10 * square(max(r - 0.8, 0.0)) * (abs(t.x) > 0.0 ? 2.5 : 1.0)) - 0.02, r - 1.42) * 0.7;
    band = max(abs(length(t.xz) - 0.90) - 0.02, abs(t.y - 0.10) - 0.09);
    return smoothMin(crown, brim, 0.05);
  }
  if (kind == 3) { // headscarf
    float d = ellipsoid(p - vec3(0, 0.20, -0.14), vec3(0.92, 0.98, 1.00));
    d = smoothMin(d, cone(p, vec3(0, -0.55, -0.05), vec3(0, -1.55, -0.12), 0.66, 0.88), 0.3);
    vec3 t = p - vec3(0, -0.10, 0.85);
    float open = ellipsoid(t, vec3(0.60, 0.86, 0.60));
    float folds = sin(length(p.xy - vec2(0.1, 0.2)) * 17.0 + 2.0 * noise(p * 2.2));
    d += 0.016 * folds * smoothstep(0.4, -0.6, p.y) + 0.01 * sin(p.x * 6.0 + p.y * 13.0);
    d = smoothMax(d, -open, 0.05);
    vec3 wrap = p - vec3(0, -1.10, 0.02);
    wrap.xy = turned(0.18) * wrap.xy;
    wrap.yz = turned(-0.25) * wrap.yz;
    d = smoothMin(d, torus(wrap * vec3(1, 0.75, 1), 0.58, 0.22) + 0.02 * sin(wrap.y * 30.0 + 4.0 * noise(p * 2.0)), 0.10);
    return d;
  }
  if (kind == 4) { // peaked cap
    float d = ellipsoid(p - vec3(0, 0.34, -0.10), vec3(0.88, 0.88, 0.95));
    d = max(d, 0.46 - p.y + 0.1 * p.z);
    vec3 t = p - vec3(0, 0.52, 0.70);
    float peak = max(length(t.xz / vec2(0.74, 0.80)) - 1.0, abs(t.y + 0.30 * t.x * t.x + 0.12 * t.z) - 0.025) * 0.6;
    band = length(p - vec3(0, 1.22, -0.1)) - 0.05;
    return smoothMin(d, peak, 0.03);
  }
  if (kind == 5) { // turban
    float d = ellipsoid(p - vec3(0, 0.56, -0.12), vec3(0.98, 0.74, 1.04));
    d = smoothMax(d, 0.40 + 0.25 * p.z * 0.3 - p.y, 0.08);
    float wrap = (p.y - 0.5) * 3.4 + abs(p.x) * 2.4 * smoothstep(-0.3, 0.6, p.z);
    return d + 0.035 * abs(sin(wrap * 2.6)) - 0.01;
  }
  // beret
  vec3 t = p - vec3(0.12, 0.77, -0.16);
  t.xy = turned(0.20) * t.xy;
  return ellipsoid(t, vec3(1.02, 0.40, 1.04)) + 0.004 * noise(p * 24.0);
}

float glassesAt(vec3 p, out float lens) {
  lens = 9.0;
  int kind = int(glasses);
  if (kind == 0) return 9.0;
  vec3 q = vec3(abs(p.x), p.yz) - vec3(0.315, -0.01, 0.86);
  q.xz = turned(-0.16) * q.xz;
  float rim = kind == 1 ? length(q.xy) - 0.235 : box(q.xy, vec2(0.255, kind == 3 ? 0.19 : 0.175), kind == 3 ? 0.15 : 0.07);
  float frame = length(vec2(rim, q.z)) - (kind == 1 ? 0.016 : 0.026);
  lens = max(rim, abs(q.z) - 0.006);
  vec3 a = vec3(abs(p.x), p.yz);
  frame = min(frame, capsule(a, vec3(0, 0.04, 0.91), vec3(0.08, 0.02, 0.89), 0.018));
  return min(frame, capsule(a, vec3(0.565, 0.05, 0.80), vec3(0.82, 0.04, 0.0), 0.018));
}

float jewelAt(vec3 p) {
  int kind = int(jewel);
  if (kind == 0) return 9.0;
  vec3 q = vec3(abs(p.x), p.yz);
  if (kind == 1) return length(q - vec3(0.84, -0.27, -0.02)) - 0.045;
  if (kind == 2) return length(vec2(length(q.xy - vec2(0.85, -0.42)) - 0.14, q.z + 0.02)) - 0.018;
  return length(vec2(torso(p), ellipsoid(p - vec3(0, -0.92, 0), vec3(0.50, 0.44, 0.8)))) - 0.016;
}

// Body and head do not turn together.
vec3 inHead(vec3 p) {
  float neck = smoothstep(-1.5, -0.7, p.y);
  p.xz = turned(pose.x * mix(0.35, 1.0, neck)) * p.xz;
  p.yz = turned(pose.y * neck) * p.yz;
  p.xy = turned(pose.z * neck) * p.xy;
  return p;
}

float map(vec3 p) {
  vec3 h = inHead(p);
  // most of the way nothing is near
  float hull = min(ellipsoid(h - vec3(0, 0.1, -0.1), vec3(1.5, 1.5, 1.6)), ellipsoid(p - vec3(0, -2.2, -0.2), vec3(1.6, 1.5, 1.1)));
  if (hull > 0.3) return hull;
  nothing();
  put(skinAt(h), SKIN);
  put(length(vec3(abs(h.x), h.yz) - EYE_AT) - EYE_SIZE * eyes.x, EYE);
  float second;
  if (int(hat) != 3) {
    float d = hairAt(h);
    put(int(hat) != 0 && hair != 5.0 ? max(d, h.y - 0.62) : d, HAIR);
  }
  if (h.z > -0.3 && h.y < 0.4) put(beardAt(h), HAIR);
  if (h.z > 0.3 && abs(h.y - 0.3) < 0.25) put(browAt(h), BROW);
  if (p.y < -0.7) {
    put(clothAt(h, second), CLOTH);
    put(second, TRIM);
  }
  put(hatAt(h, second), TRIM);
  put(second, CLOTH);
  put(glassesAt(h, second), FRAME);
  if (glasses > 2.5) put(second, LENS);
  put(jewelAt(h), GOLD);
  return nearest;
}

float near(vec3 p, vec3 place_, float size_) {
  vec3 d = p - place_;
  return exp(-dot(d, d) / (size_ * size_));
}

Matter skinMatter(vec3 h, vec3 q) {
  vec3 c = skin * (0.96 + 0.08 * noise(h * 14.0));
  float flush = 0.5 * near(q, vec3(0.42, -0.25, 0.60), 0.22) + 0.4 * near(h, vec3(0, -0.22, 0.92), 0.12);
  flush += 0.45 * smoothstep(0.78, 0.90, q.x) * smoothstep(0.35, 0.0, abs(h.y + 0.05));
  c *= mix(vec3(1), vec3(1.10, 0.78, 0.72), flush);
  if (freckles > 0.0 && h.z > 0.3) {
    vec2 cell = floor(h.xy * 26.0), spot = cell + 0.25 + 0.5 * hash2(cell);
    float dots = smoothstep(0.22, 0.10, length(h.xy * 26.0 - spot)) * step(0.45, hash(cell + 5.0));
    c *= mix(vec3(1), vec3(0.78, 0.60, 0.50), dots * freckles * smoothstep(0.28, 0.1, abs(h.y + 0.16)) * smoothstep(0.62, 0.4, q.x));
  }
  if (beard == 1.0 && h.y > -0.95) c = mix(c, hairColour, 0.42 * smoothstep(0.0, 0.14, bearded(h)) * (0.65 + 0.5 * noise(h * 70.0)));
  if (h.z > 0.3) {
    float taper;
    vec2 away = lipsFrom(h, taper);
    float across = abs(h.x) / mouthHalf();
    float red = max(away.x - 0.050 * face.w * taper, away.y - 0.068 * face.w * taper);
    c = mix(c, lips, 0.8 * smoothstep(0.010, -0.010, red) * step(across, 1.0));
    float between = max(away.x, away.y);
    if (look.y > 0.0 && across < 1.0) {
      vec3 teeth = mix(vec3(0.84, 0.80, 0.74), vec3(0.12, 0.03, 0.03), smoothstep(0.72, 0.95, across));
      c = mix(c, teeth, smoothstep(0.004, -0.006, between));
    } else c *= mix(vec3(1), vec3(0.45, 0.28, 0.28), smoothstep(0.010, 0.003, abs(away.x)) * smoothstep(1.08, 0.9, across));
    vec3 e = (q - EYE_AT) / eyes.x;
    if (length(e) < EYE_SIZE + 0.05 && e.y > -0.03) c *= mix(1.0, 0.06, smoothstep(0.024, 0.012, lids(e)));
  }
  Matter m = glazed(c, 0.035, 0.50);
  m.under = vec3(0.32, 0.12, 0.08);
  return m;
}

Matter eyeMatter(vec3 h, vec3 q) {
  vec3 e = (q - EYE_AT) / eyes.x;
  vec3 gaze = normalize(inHead(vec3(0, 0, 9)) * vec3(0.75, 0.75, 1) - vec3(sign(h.x) * 0.3, 0, 0.5));
  gaze.x *= sign(h.x);
  float off = acos(clamp(dot(normalize(e), gaze), -1.0, 1.0));
  vec3 c = mix(iris * (0.4 + 0.7 * smoothstep(0.2, 0.5, off)), vec3(0.80, 0.77, 0.74), smoothstep(0.53, 0.57, off));
  c *= mix(1.0, 0.35, smoothstep(0.10, 0.0, abs(off - 0.54)));
  c *= smoothstep(0.20, 0.25, off);
  c *= mix(0.45, 1.0, smoothstep(-0.01, -0.06, lids(e))); // the lids' shadow
  return glazed(c, 0.05, 0.10);
}

Matter matter(vec3 p, vec3 normal) {
  map(p);
  vec3 h = inHead(p), q = vec3(abs(h.x), h.yz);
  if (part == EYE) return eyeMatter(h, q);
  if (part == SKIN) return skinMatter(h, q);
  if (part == HAIR) return glazed(hairColour * (0.85 + 0.3 * noise(h * 5.0)), 0.04, hair == 4.0 || hair == 5.0 ? 0.62 : 0.42);
  if (part == BROW) return plain(hairColour * 0.7);
  if (part == CLOTH) return glazed(cloth * (0.92 + 0.16 * noise(h * 60.0)), 0.02, 0.8);
  if (part == TRIM) return glazed(trim * (0.94 + 0.12 * noise(h * 50.0)), 0.02, 0.75);
  if (part == GOLD) return glazed(vec3(1.0, 0.62, 0.25), 0.75, 0.25);
  if (part == LENS) return glazed(vec3(0.015), 0.08, 0.05);
  if (glasses == 1.0) return glazed(vec3(0.75, 0.5, 0.22), 0.6, 0.25);
  return glazed(vec3(0.03, 0.025, 0.02), 0.06, 0.25);
}

vec3 sky(vec3 d) {
  vec3 c = mix(wall * 0.6, mix(glow, key, 0.5), 0.5 + 0.5 * d.y) * 0.7 + 0.08 + 0.25 * mix(glow, key, 0.4) * max(d.x, 0.0);
  // a tall window, seen in eyes and glasses
  vec2 w = vec2(d.x + 0.5, d.y - 0.42);
  return c + 6.0 * key * step(0.0, d.z) * smoothstep(0.24, 0.20, abs(w.x)) * smoothstep(0.30, 0.26, abs(w.y));
}

Lamp lamp(int i) {
  if (i == 0) return Lamp(normalize(vec3(-0.65, 0.60, 0.80)), key * 1.30, 0.35);
  return Lamp(normalize(vec3(0.85, 0.35, -0.60)), glow * 2.6, 0.25); // from behind
}

// Lights out of focus.
vec3 discs(vec2 at, float many, float size_, vec3 a, vec3 b) {
  vec3 sum = vec3(0);
  for (int layer = 0; layer < 3; layer++) {
    vec2 p = at * many * (1.0 + 0.35 * float(layer)) + float(layer) * 7.3 + wall.xy * 31.0;
    vec2 cell = floor(p);
    for (int y = -1; y <= 1; y++)
      for (int x = -1; x <= 1; x++) {
        vec2 c = cell + vec2(x, y);
        vec2 r = hash2(c + float(layer) * 17.0);
        float d = length(p - c - r) / (size_ * (0.6 + 0.6 * r.x));
        float disc = smoothstep(1.0, 0.90, d) * (0.65 + 0.35 * smoothstep(0.6, 0.95, d));
        sum += disc * mix(a, b, r.y) * step(0.45, hash(c * 1.7 + 3.0)) * (0.3 + r.x);
      }
  }
  return sum;
}

vec3 behind(vec2 at) {
  vec2 off = at - vec2(0.30, 0.25);
  vec3 c = mix(wall, glow, 0.6 * exp(-dot(off, off) * 0.9));
  int kind = int(place);
  if (kind == 1) return wall * (0.7 + 0.3 * at.y) + 0.45 * discs(at, 2.2, 0.42, glow, key * 0.8); // night
  if (kind == 2) { // leaves and sun between them
    c = wall * (0.35 + 1.1 * clouds(at * 1.7 + wall.xy * 20.0, 2));
    return c + 0.22 * discs(at, 2.6, 0.5, glow, wall * 2.0) * smoothstep(-0.9, 0.9, at.y + 0.3 * at.x);
  }
  if (kind == 3) { // sun through a window on the wall
    vec2 w = vec2(at.x - 0.35 * at.y - 0.25, at.y - 0.1 + 0.25 * at.x);
    float pane = smoothstep(0.62, 0.54, abs(w.x)) * smoothstep(0.85, 0.77, abs(w.y)) * smoothstep(0.02, 0.07, abs(w.x)) * smoothstep(0.02, 0.07, abs(w.y - 0.1));
    return wall * (0.8 + 0.2 * at.y) + glow * 0.55 * pane;
  }
  if (kind == 4) return mix(wall, glow * 0.8, smoothstep(0.005, -0.005, length(at - vec2(0, 0.08)) - 0.80)); // a painted disc
  if (kind == 5) { // the sea in the evening
    float y = at.y + 0.05;
    vec3 air = mix(glow, wall, smoothstep(0.0, 1.0, y));
    vec3 water = mix(wall * 0.5, glow * 0.6, exp(-square((at.x - 0.74) / 0.2)) * 0.8);
    return mix(water, air, smoothstep(-0.05, 0.05, y)) + key * 0.9 * smoothstep(0.17, 0.12, length(at - vec2(0.74, 0.30)));
  }
  return c;
}

vec3 picture(vec2 at) {
  vec3 eye = vec3(0, -0.10, 9.0);
  vec3 towards = normalize(vec3(at * 1.46, -9.0));
  return trace(eye + towards * 6.3, towards, behind(at));
}
