/*
 * Draws a three-dimensional model with WebGL by stepping a ray per pixel through a distance
 * function, and returns the picture as a canvas. `sculpt` joins TOOLS, the model and CAMERA into
 * one fragment shader, in this order because GLSL needs a declaration before its use: the model
 * builds on the shapes of TOOLS, and CAMERA calls the `map` and `surfaceOf` of the model. Light,
 * camera and colours reach the shader as uniforms, from DEFAULTS or from the caller. Each call has
 * a WebGL context of its own and gives it up at the end.
 */
import { createCanvas, sheet } from './canvas.js';

// A small ray marcher. A model gives `vec2 map(vec3 p)`, the distance to the nearest surface and its material, and
// `Surface surfaceOf(float material, vec3 p, vec3 normal)`, its colour, gloss and softness.

const VERTEX = `#version 300 es
in vec2 corner;
void main() { gl_Position = vec4(corner, 0., 1.); }`;

/**
 * The version line has to be the very first of the shader, so nothing may come before it in this
 * string. Distances are negative inside a shape. `blend` joins two shapes with a soft seam of
 * width k, which must not be 0: with a = b = .1 and k = .2, h is 1 and the result .1 - .05 = .05,
 * while shapes at least k apart in distance give the plain minimum. `carve` cuts b out of a with
 * the same soft seam.
 */
const TOOLS = `#version 300 es
precision highp float;
uniform vec2 size;
uniform vec3 eye, target, keyFrom, keyColor, fillColor, bounceColor, rimColor;
uniform float zoom, keySoftness, pose, flatness;
out vec4 result;
struct Surface { vec3 color; float gloss; float softness; };

float hash(vec3 p) { p = fract(p * .3183099 + .1); p *= 17.; return fract(p.x * p.y * p.z * (p.x + p.y + p.z)); }
float noise(vec3 x) {
  vec3 i = floor(x), f = fract(x);
  f = f * f * (3. - 2. * f);
  return mix(mix(mix(hash(i), hash(i + vec3(1,0,0)), f.x), mix(hash(i + vec3(0,1,0)), hash(i + vec3(1,1,0)), f.x), f.y),
             mix(mix(hash(i + vec3(0,0,1)), hash(i + vec3(1,0,1)), f.x), mix(hash(i + vec3(0,1,1)), hash(i + vec3(1,1,1)), f.x), f.y), f.z);
}
float cloud(vec3 p) { return noise(p) * .5 + noise(p * 2.1) * .3 + noise(p * 4.3) * .2; }
float ball(vec3 p, float r) { return length(p) - r; }
float egg(vec3 p, vec3 r) { float k = length(p / r); return k * (k - 1.) / max(length(p / (r * r)), 1e-4); }
float box(vec3 p, vec3 b, float r) { vec3 q = abs(p) - b + r; return length(max(q, 0.)) + min(max(q.x, max(q.y, q.z)), 0.) - r; }
float ring(vec3 p, float r, float thick) { return length(vec2(length(p.xz) - r, p.y)) - thick; }
float tube(vec3 p, vec3 a, vec3 b, float ra, float rb) {
  vec3 pa = p - a, ba = b - a;
  float h = clamp(dot(pa, ba) / dot(ba, ba), 0., 1.);
  return length(pa - ba * h) - mix(ra, rb, h);
}
float can(vec3 p, float r, float h, float edge) {
  vec2 d = abs(vec2(length(p.xz), p.y)) - vec2(r, h) + edge;
  return min(max(d.x, d.y), 0.) + length(max(d, 0.)) - edge;
}
float blend(float a, float b, float k) { float h = max(k - abs(a - b), 0.) / k; return min(a, b) - h * h * k * .25; }
float carve(float a, float b, float k) { return -blend(-a, b, k); }
vec2 nearer(vec2 a, vec2 b) { return a.x < b.x ? a : b; }
vec3 turnY(vec3 p, float a) { float c = cos(a), s = sin(a); return vec3(c * p.x + s * p.z, p.y, c * p.z - s * p.x); }
vec3 turnX(vec3 p, float a) { float c = cos(a), s = sin(a); return vec3(p.x, c * p.y - s * p.z, s * p.y + c * p.z); }
vec3 turnZ(vec3 p, float a) { float c = cos(a), s = sin(a); return vec3(c * p.x - s * p.y, s * p.x + c * p.y, p.z); }
float oval(vec2 p, vec2 r) { return smoothstep(1.12, .88, length(p / r)); }
`;

/**
 * A ray goes only .82 of each distance, because shapes such as `egg` and `blend` give estimates
 * and a full step could pass through a thin part. It hits within .0007 * t, a tolerance that grows
 * with the way travelled, and past 40 the pixel stays transparent. In `shadowAt` a distance of 0
 * gives .5, and `light` reaches 0 only inside a shape, which makes the edge of the shadow soft.
 * `opennessAt` compares five distances along the normal with those over a flat, free surface,
 * where the sum is 0.
 */
const CAMERA = `
vec3 normalAt(vec3 p) {
  vec3 n = vec3(0.);
  for (int i = min(0, int(size.x)); i < 4; i++) {
    vec3 e = .5773 * (2. * vec3((((i + 3) >> 1) & 1), ((i >> 1) & 1), (i & 1)) - 1.);
    n += e * map(p + e * .0012).x;
  }
  return normalize(n);
}
float shadowAt(vec3 p, vec3 toLight) {
  float light = 1., t = .03;
  for (int i = min(0, int(size.x)); i < 40; i++) {
    float d = map(p + toLight * t).x;
    light = min(light, .5 + .5 * d / (keySoftness * t));
    if (light < 0. || t > 9.) break;
    t += clamp(d, .025, .4);
  }
  light = max(light, 0.);
  return light * light * (3. - 2. * light);
}
float opennessAt(vec3 p, vec3 n) {
  float closed = 0., weight = 1.;
  for (int i = min(0, int(size.x)); i < 5; i++) {
    float h = .02 + .13 * float(i);
    closed += (h - map(p + n * h).x) * weight;
    weight *= .72;
  }
  return clamp(1. - 1.1 * closed, 0., 1.);
}
void main() {
  vec2 uv = (gl_FragCoord.xy * 2. - size) / min(size.x, size.y);
  vec3 ahead = normalize(target - eye), right = normalize(cross(ahead, vec3(0, 1, 0))), up = cross(right, ahead);
  vec3 ray = normalize(uv.x * right + uv.y * up + zoom * ahead);
  float t = 1.;
  vec2 hit = vec2(1., -1.);
  for (int i = min(0, int(size.x)); i < 150; i++) {
    hit = map(eye + ray * t);
    if (hit.x < .0007 * t || t > 40.) break;
    t += hit.x * .82;
  }
  if (t > 40.) { result = vec4(0.); return; }
  vec3 p = eye + ray * t, n = normalAt(p), toKey = normalize(keyFrom);
  Surface s = surfaceOf(hit.y, p, n);
  float open = opennessAt(p, n), facing = max(dot(n, -ray), 0.);
  float key = smoothstep(-s.softness, 1., dot(n, toKey)) * shadowAt(p + n * .01, toKey);
  key = mix(key, max(smoothstep(.2, .25, key), step(.45, s.gloss)), flatness);
  open = mix(open, 1., flatness);
  vec3 light = keyColor * key + fillColor * open * (.6 + .4 * n.y) + bounceColor * open * (.5 - .5 * n.y);
  vec3 glint = keyColor * key * s.gloss * (1. - flatness) * pow(max(dot(n, normalize(toKey - ray)), 0.), 12. + 90. * s.gloss);
  vec3 rim = rimColor * pow(1. - facing, 3.) * open * smoothstep(-.4, .6, dot(n, normalize(vec3(-toKey.x, .6, -.5))));
  vec3 color = s.color * light + glint + rim * (.4 + .6 * s.color);
  color = color * (1. + color * .12) / (1. + color * .55) * 1.38;
  result = vec4(pow(clamp(color, 0., 1.), vec3(.4545)), 1.);
}`;

/**
 * Each key is the name of a uniform: a number becomes a float, an array a vector of its length.
 * `keyFrom` is a direction towards the light, not a place, as the shader normalizes it. TOOLS
 * doesn't declare the hairstyle or the colours of skin, hair and wear, so a model that reads them
 * has to declare them itself.
 */
const DEFAULTS = {
  eye: [0, 0, 7],
  target: [0, 0, 0],
  zoom: 2.6,
  keyFrom: [-0.6, 0.8, 0.8],
  keyColor: [1.5, 1.4, 1.25],
  fillColor: [0.4, 0.44, 0.52],
  bounceColor: [0.24, 0.18, 0.14],
  rimColor: [0.25, 0.25, 0.3],
  keySoftness: 0.16,
  pose: 0,
  // 1 paints light and shade as two flat tones.
  flatness: 0,
  hairstyle: 0,
  skinColor: [0.78, 0.47, 0.33],
  hairColor: [0.13, 0.045, 0.025],
  wearColor: [0.68, 0.33, 0.05],
};

/** Renders a model on a transparent ground. */
export function sculpt(model, width, height, light = {}) {
  const canvas = createCanvas(width, height);
  // Premultiplied alpha fits what the shader writes: a ray that misses gives 0 in all four
  // channels, and a hit is fully opaque.
  const gl = canvas.getContext('webgl2', { premultipliedAlpha: true, preserveDrawingBuffer: true });
  const program = gl.createProgram();
  for (const [type, source] of [
    [gl.VERTEX_SHADER, VERTEX],
    [gl.FRAGMENT_SHADER, TOOLS + model + CAMERA],
  ]) {
    const shader = gl.createShader(type);
    gl.shaderSource(shader, source);
    gl.compileShader(shader);
    // A mistake in a model shows up here. The lines in the log count from the start of the joined
    // source, so those of TOOLS come before the model's own.
    if (!gl.getShaderParameter(shader, gl.COMPILE_STATUS)) throw new Error(gl.getShaderInfoLog(shader));
    gl.attachShader(program, shader);
  }
  gl.linkProgram(program);
  // biome-ignore lint/correctness/useHookAtTopLevel: a call of WebGL, not a hook of React
  gl.useProgram(program);
  gl.bindBuffer(gl.ARRAY_BUFFER, gl.createBuffer());
  // One triangle that is larger than the picture covers all of it: the far corner (1, 1) lies just
  // on the edge between (3, -1) and (-1, 3). So each pixel runs the shader once, without a seam.
  gl.bufferData(gl.ARRAY_BUFFER, new Float32Array([-1, -1, 3, -1, -1, 3]), gl.STATIC_DRAW);
  const corner = gl.getAttribLocation(program, 'corner');
  gl.enableVertexAttribArray(corner);
  gl.vertexAttribPointer(corner, 2, gl.FLOAT, false, 0, 0);
  // Later entries win, so `light` overrides the defaults, but the size always follows the canvas.
  for (const [name, value] of Object.entries({ ...DEFAULTS, ...light, size: [width, height] })) {
    // Null for a uniform that the shader doesn't use, and WebGL then ignores the value. That is
    // why a model needn't use every default, and also why a misspelt key in `light` has no effect
    // and raises no error.
    const location = gl.getUniformLocation(program, name);
    if (typeof value === 'number') gl.uniform1f(location, value);
    else gl[`uniform${value.length}fv`](location, value);
  }
  gl.drawArrays(gl.TRIANGLES, 0, 3);
  // The copy has to come before the context is given up, because the drawing is lost with it.
  const copy = sheet(width, height, (context) => context.drawImage(canvas, 0, 0));
  // Browsers allow only a limited number of live contexts, and painting many models would
  // otherwise reach it before garbage collection frees them.
  gl.getExtension('WEBGL_lose_context')?.loseContext();
  return copy;
}
