// How a cone is painted. Both shaders work in replay space, and end at the walls that cut the field's corners off.
import { FLOOR_GRID } from '../../../../analysis/reach/arrival-grid';
import { FIELD_CORNER_SUM, FIELD_HALF_X, FIELD_HALF_Y } from '../../../../shared/field';

const STOP_AT_CORNERS = `if (abs(place.x) + abs(place.y) > ${FIELD_CORNER_SUM.toFixed(1)}) discard;`;

export const FLOOR_VERTEX = `
varying vec2 place;
void main() {
  place = position.xy;
  gl_Position = projectionMatrix * modelViewMatrix * vec4(position, 1.0);
}`;

/**
 * Bands for when the car could be where, worked out for every pixel from a coarse grid of arrival times. One cone fades
 * into the next, each with its share of 1, and both go `ahead` with the car.
 */
export const FLOOR_FRAGMENT = `
uniform sampler2D arrivals[2];
uniform vec2 ahead[2];
uniform float share[2];
uniform vec4 shells;
uniform vec4 shown;
uniform vec3 colors[4];
varying vec2 place;

const vec2 half_field = vec2(${FIELD_HALF_X.toFixed(1)}, ${FIELD_HALF_Y.toFixed(1)});
const ivec2 last = ivec2(${FLOOR_GRID.columns - 1}, ${FLOOR_GRID.rows - 1});

// How much each of four points in a row counts. The grid is coarse: a smooth curve near them says more than one
// that goes through all of them.
vec4 weights(float part) {
  float part2 = part * part;
  float part3 = part2 * part;
  float rest = 1.0 - part;
  return vec4(
    rest * rest * rest,
    3.0 * part3 - 6.0 * part2 + 4.0,
    3.0 * (part2 + part - part3) + 1.0,
    part3
  ) / 6.0;
}

float arrival(sampler2D times, vec2 point) {
  ivec2 corner = ivec2(floor(point)) - 1;
  vec4 across = weights(fract(point.x));
  vec4 along = weights(fract(point.y));
  float time = 0.0;
  for (int row = 0; row < 4; row++) {
    for (int column = 0; column < 4; column++) {
      ivec2 texel = clamp(corner + ivec2(column, row), ivec2(0), last);
      time += along[row] * across[column] * texelFetch(times, texel, 0).r;
    }
  }
  return time;
}

/** With the colour multiplied by its opacity. */
vec4 bands(sampler2D times, vec2 ahead) {
  float time = arrival(times, (place - ahead + half_field) / ${FLOOR_GRID.spacing.toFixed(1)});
  float pixel = fwidth(time);
  vec4 early = shells - time;
  // A replay's times are a tenth of a second off, give or take: the bands fade out.
  vec4 inside = shown / (1.0 + exp(-18.138 * early));
  vec4 off = early / min(0.03, 1.2 * pixel + 0.001);
  vec4 edge = shown * exp(-off * off);
  vec3 color = vec3(0.0);
  for (int shell = 3; shell >= 0; shell--) {
    color = mix(color, colors[shell], min(1.0, inside[shell] + edge[shell]));
  }
  float fill = max(max(inside.x, inside.y), max(inside.z, inside.w));
  float line = max(max(edge.x, edge.y), max(edge.z, edge.w));
  float alpha = min(0.9, 0.14 * fill + 0.85 * line);
  return vec4(color * alpha, alpha);
}

void main() {
  vec4 sum = vec4(0.0);
  if (share[0] > 0.0) sum += share[0] * bands(arrivals[0], ahead[0]);
  if (share[1] > 0.0) sum += share[1] * bands(arrivals[1], ahead[1]);
  ${STOP_AT_CORNERS}
  if (sum.a < 0.004) discard;
  gl_FragColor = vec4(sum.rgb / sum.a, sum.a);
  #include <colorspace_fragment>
}`;

export const SHELL_VERTEX = `
varying vec2 place;
varying vec3 eye;
varying vec3 facing;
void main() {
  vec4 seen = modelViewMatrix * vec4(position, 1.0);
  place = position.xy;
  eye = -seen.xyz;
  facing = normalMatrix * normal;
  gl_Position = projectionMatrix * seen;
}`;

/** Like a soap bubble: it hides most at its rim. */
export const SHELL_FRAGMENT = `
uniform vec3 color;
uniform float alpha;
uniform float share;
varying vec2 place;
varying vec3 eye;
varying vec3 facing;
void main() {
  ${STOP_AT_CORNERS}
  float rim = 1.0 - abs(dot(normalize(facing), normalize(eye)));
  gl_FragColor = vec4(color, share * (alpha + 0.3 * rim * rim));
  #include <colorspace_fragment>
}`;
