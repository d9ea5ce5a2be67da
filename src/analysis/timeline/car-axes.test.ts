import { describe, expect, test } from 'vitest';
import type { Quaternion, Vector } from '../parser/parsed-replay';
import { carAxes, carSurface } from './car-axes';
import { readMotion } from './motion';

function rotate({ x, y, z, w }: Quaternion, vector: Vector): number[] {
  // v + 2w(q × v) + 2q × (q × v)
  const cross = (a: Vector, b: Vector) => ({
    x: a.y * b.z - a.z * b.y,
    y: a.z * b.x - a.x * b.z,
    z: a.x * b.y - a.y * b.x,
  });
  const once = cross({ x, y, z }, vector);
  const twice = cross({ x, y, z }, once);
  return (['x', 'y', 'z'] as const).map(axis => vector[axis] + 2 * (w * once[axis] + twice[axis]));
}

test.each([
  [0, 0, 0.6, 0.8],
  [0, -0.6, 0, 0.8],
  [0.6, 0, 0, 0.8],
  [0.5, -0.1, 0.7, 0.5],
  [-0.3, 0.9, 0.1, -0.3],
])('the axes are those of the replicated rotation (%d, %d, %d, %d)', (...parts) => {
  const length = Math.hypot(...parts);
  const [x, y, z, w] = parts.map(part => part / length);
  const { yaw, pitch, roll } = readMotion({ location: { x: 0, y: 0, z: 0 }, rotation: { x, y, z, w } });
  const { forward, right, up } = carAxes(yaw, pitch, roll);
  const expected = [
    { x: 1, y: 0, z: 0 },
    { x: 0, y: 1, z: 0 },
    { x: 0, y: 0, z: 1 },
  ];
  for (const [index, axis] of [forward, right, up].entries()) {
    const rotated = rotate({ x, y, z, w }, expected[index]);
    for (const [component, value] of axis.entries()) expect(value).toBeCloseTo(rotated[component], 10);
  }
});

describe('a car', () => {
  test.each([
    ['on the ground', [0, 0, 17], [0, 0, 1], 'ground'],
    ['on the ground beside a wall', [4000, 0, 17], [0, 0, 1], 'ground'],
    ['on its roof', [0, 0, 50], [0, 0, -1], 'air'],
    ['on a side wall', [4079, 0, 900], [-1, 0, 0], 'wall'],
    ['on the curved foot of a wall', [4009, 0, 87], [-0.71, 0, 0.71], 'wall'],
    ['in a corner', [3690, 4350, 900], [-0.71, -0.71, 0], 'wall'],
    ['between a wall and a corner', [4055, 3798, 900], [-0.98, -0.2, 0], 'wall'],
    ['on the curve under the ceiling', [3929, 0, 1877], [-0.71, 0, -0.71], 'wall'],
    ['on the ceiling', [0, 0, 2027], [0, 0, -1], 'wall'],
    ['jumping off a wall', [3960, 0, 900], [-1, 0, 0], 'air'],
    ['with its roof to the wall', [4050, 0, 900], [1, 0, 0], 'air'],
    ['flying upright past a wall', [4050, 0, 900], [0, 0, 1], 'air'],
    ['jumping in the goal mouth', [0, -5150, 200], [0, 0.6, 0.8], 'air'],
  ] as const)('%s', (_, [x, y, z], up, surface) => {
    expect(carSurface(x, y, z, [...up])).toBe(surface);
  });
});
