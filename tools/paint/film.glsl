#version 300 es
// What every picture is exposed on: one call of picture() is one ray of light; the studio adds up many of them.
precision highp float;
precision highp int;
uniform vec2 size;
uniform float exposure; // which ray of the pixel this is
uniform float time;
uniform float variant;
uniform vec3 view; // where the middle of the picture looks, and how much it takes in
layout(location = 0) out vec4 light;

const float PI = 3.14159265;

// Rays are spread by a sequence of its own for each choice that a ray makes, shifted for each pixel: far less
// grain than with plain random numbers.
uint pixel;
int choice;
uint mixed(uint n) {
  n = (n ^ 61u) ^ (n >> 16u);
  n *= 9u;
  n ^= n >> 4u;
  n *= 0x27d4eb2du;
  return n ^ (n >> 15u);
}
const float STEPS[12] = float[12](0.7549, 0.5698, 0.4142, 0.7321, 0.2361, 0.6458, 0.3166, 0.6056, 0.1231, 0.3589, 0.7958, 0.8284);
float chance() {
  uint shift = mixed(pixel + uint(choice) * 0x9e3779b9u);
  float way = choice < 12 ? exposure * STEPS[choice] : float(mixed(shift ^ mixed(uint(exposure) + 77u)) >> 8u) / 16777216.0;
  choice++;
  return fract(float(shift >> 8u) / 16777216.0 + way);
}

float hash(float p) {
  p = fract(p * 0.1031);
  p *= p + 33.33;
  return fract(p * (p + p));
}
float hash(vec2 p) {
  vec3 q = fract(vec3(p.xyx) * 0.1031);
  q += dot(q, q.yzx + 33.33);
  return fract((q.x + q.y) * q.z);
}
float hash(vec3 p) {
  p = fract(p * 0.1031);
  p += dot(p, p.zyx + 31.32);
  return fract((p.x + p.y) * p.z);
}
vec2 hash2(vec2 p) {
  vec3 q = fract(vec3(p.xyx) * vec3(0.1031, 0.1030, 0.0973));
  q += dot(q, q.yzx + 33.33);
  return fract((q.xx + q.yz) * q.zy);
}
float noise(float p) {
  float i = floor(p), f = fract(p);
  return mix(hash(i), hash(i + 1.0), f * f * (3.0 - 2.0 * f));
}
float noise(vec2 p) {
  vec2 i = floor(p), f = fract(p);
  f = f * f * (3.0 - 2.0 * f);
  return mix(mix(hash(i), hash(i + vec2(1, 0)), f.x), mix(hash(i + vec2(0, 1)), hash(i + vec2(1, 1)), f.x), f.y);
}
float noise(vec3 p) {
  vec3 i = floor(p), f = fract(p);
  f = f * f * (3.0 - 2.0 * f);
  return mix(
    mix(mix(hash(i), hash(i + vec3(1, 0, 0)), f.x), mix(hash(i + vec3(0, 1, 0)), hash(i + vec3(1, 1, 0)), f.x), f.y),
    mix(mix(hash(i + vec3(0, 0, 1)), hash(i + vec3(1, 0, 1)), f.x), mix(hash(i + vec3(0, 1, 1)), hash(i + vec3(1, 1, 1)), f.x), f.y),
    f.z);
}
const mat2 TURN = mat2(0.8, 0.6, -0.6, 0.8);
float clouds(vec2 p, int octaves) {
  float sum = 0.0, part = 0.5;
  for (int i = 0; i < octaves; i++) {
    sum += part * noise(p);
    p = TURN * p * 2.03 + 17.1;
    part *= 0.5;
  }
  return sum;
}
float clouds(vec3 p, int octaves) {
  float sum = 0.0, part = 0.5;
  for (int i = 0; i < octaves; i++) {
    sum += part * noise(p);
    p.xz = TURN * p.xz;
    p = p * 2.03 + 17.1;
    part *= 0.5;
  }
  return sum;
}
// Ridges instead of hills.
float ridges(vec2 p, int octaves) {
  float sum = 0.0, part = 0.5, last = 1.0;
  for (int i = 0; i < octaves; i++) {
    float n = 1.0 - abs(noise(p) * 2.0 - 1.0);
    n *= n;
    sum += part * n * last;
    last = n;
    p = TURN * p * 2.07 + 9.7;
    part *= 0.5;
  }
  return sum;
}

mat2 turned(float angle) {
  float s = sin(angle), c = cos(angle);
  return mat2(c, -s, s, c);
}
float square(float x) { return x * x; }
vec3 rgb(int hex) {
  vec3 c = vec3(float(hex >> 16 & 255), float(hex >> 8 & 255), float(hex & 255)) / 255.0;
  return pow(c, vec3(2.2));
}
float smoothMin(float a, float b, float k) {
  float h = max(k - abs(a - b), 0.0) / k;
  return min(a, b) - h * h * k * 0.25;
}
float smoothMax(float a, float b, float k) { return -smoothMin(-a, -b, k); }
float ellipsoid(vec3 p, vec3 r) {
  float k = length(p / r);
  return k * (k - 1.0) / max(length(p / (r * r)), 1e-5);
}
float capsule(vec3 p, vec3 a, vec3 b, float r) {
  vec3 pa = p - a, ba = b - a;
  return length(pa - ba * clamp(dot(pa, ba) / dot(ba, ba), 0.0, 1.0)) - r;
}
float cone(vec3 p, vec3 a, vec3 b, float ra, float rb) {
  vec3 pa = p - a, ba = b - a;
  float h = clamp(dot(pa, ba) / dot(ba, ba), 0.0, 1.0);
  return length(pa - ba * h) - mix(ra, rb, h);
}
float box(vec3 p, vec3 b, float r) {
  vec3 q = abs(p) - b + r;
  return length(max(q, 0.0)) + min(max(q.x, max(q.y, q.z)), 0.0) - r;
}
float box(vec2 p, vec2 b, float r) {
  vec2 q = abs(p) - b + r;
  return length(max(q, 0.0)) + min(max(q.x, q.y), 0.0) - r;
}
float torus(vec3 p, float ring, float r) { return length(vec2(length(p.xz) - ring, p.y)) - r; }
float cylinder(vec3 p, float radius, float half_, float r) {
  vec2 d = vec2(length(p.xz) - radius, abs(p.y) - half_) + r;
  return min(max(d.x, d.y), 0.0) + length(max(d, 0.0)) - r;
}
float segment(vec2 p, vec2 a, vec2 b) {
  vec2 pa = p - a, ba = b - a;
  return length(pa - ba * clamp(dot(pa, ba) / dot(ba, ba), 0.0, 1.0));
}

vec3 picture(vec2 at); // x from -1 to 1 over the width, y upwards

void main() {
  pixel = uint(gl_FragCoord.x) * 1973u + uint(gl_FragCoord.y) * 9277u * 1031u;
  choice = 0;
  vec2 shake = vec2(chance(), chance()) + vec2(chance(), chance()) - 1.0;
  vec2 at = (gl_FragCoord.xy + shake * 0.8) * 2.0 / size.x - vec2(1.0, size.y / size.x);
  light = vec4(clamp(picture(at * view.z + view.xy), 0.0, 60.0), 1.0);
}
