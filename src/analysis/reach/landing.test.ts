import { expect, test } from 'vitest';
import type { CarState, Vector3 } from './car-state';
import { landingOf } from './landing';

const falling: CarState = {
  position: [0, 0, 500],
  velocity: [-1000, 0, 0],
  forward: [1, 0, 0],
  up: [0, 0, 1],
  boost: 0,
  surface: 'air',
  hasDodge: false,
};

test('a car lands where its fall ends, and rolls on backwards', () => {
  const { t, v, x } = landingOf(falling);
  expect(t).toBeCloseTo(1.2191, 4);
  expect(x).toBeCloseTo(-1219.1, 1);
  expect(v).toBe(-1000);
});

const side = Math.SQRT1_2;
test.each<[lying: string, forward: Vector3, up: Vector3, seconds: number]>([
  ['on its roof, rolls over', [1, 0, 0], [0, 0, -1], 0.7289],
  ['on its nose, pitches', [0, 0, -1], [1, 0, 0], 0.7101],
  ['on its side, rolls', [1, 0, 0], [0, 1, 0], 0.4433],
  ['half on its side and half on its nose, does both', [0.5, 0.5, -side], [side, -side, 0], 0.5971],
])('a car that is low and lies %s before it can drive', (_, forward, up, seconds) => {
  const { t } = landingOf({ ...falling, position: [0, 0, 17], forward, up });
  expect(t).toBeCloseTo(seconds, 4);
});
