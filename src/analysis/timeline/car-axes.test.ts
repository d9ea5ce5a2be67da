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
    ['on the ground', [0, 0, 17, 1], 'ground'],
    ['on the ground beside a wall', [4000, 0, 17, 1], 'ground'],
    ['on its roof', [0, 0, 50, -1], 'air'],
    ['on a side wall', [4079, 0, 900, 0], 'wall'],
    ['on a back wall', [1500, -5100, 900, 0.1], 'wall'],
    ['in a corner', [3500, 4500, 900, 0], 'wall'],
    ['on the ceiling', [0, 0, 2030, -1], 'wall'],
    ['flying upright past a wall', [4000, 0, 900, 0.95], 'air'],
    ['flying in the middle', [0, 0, 900, 0], 'air'],
  ] as const)('%s', (_, [x, y, z, upZ], surface) => {
    expect(carSurface(x, y, z, upZ)).toBe(surface);
  });
});
