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
  hold: 0,
  floating: 0,
  hasDodge: false,
};

test.each<[where: string, car: Partial<CarState>, t: number, position: Vector3, velocity: Vector3]>([
  ['where its fall ends', {}, 1.219, [-1219, 0, 17], [-1000, 0, 0]],
  ['later after a dodge', { floating: 0.5 }, 1.719, [-1719, 0, 17], [-1000, 0, 0]],
  ['on the wall that it flies into', { position: [-3579, 0, 500] }, 0.5, [-4079, 0, 418.75], [0, 0, -325]],
  ['in the goal', { position: [0, 5000, 200], velocity: [0, 700, 0] }, 0.75, [0, 5525.2, 17], [0, 700, 0]],
])('a car lands %s', (_, car, t, position, velocity) => {
  const [landing, landed] = landingOf({ ...falling, ...car });
  expect(landing).toBeCloseTo(t, 2);
  for (const axis of [0, 1, 2]) {
    expect(landed.position[axis]).toBeCloseTo(position[axis], -1);
    expect(landed.velocity[axis]).toBeCloseTo(velocity[axis], -1);
  }
});

test.each<[lying: string, up: Vector3, seconds: number]>([
  ['on its roof', [0, 0, -1], 0.75],
  ['on its side', [0, 1, 0], 0.31],
  ['a little askew', [0.4, 0, 0.92], 0],
])('a low car that lies %s turns over before it can drive', (_, up, seconds) => {
  expect(landingOf({ ...falling, position: [0, 0, 17], up })[0]).toBeCloseTo(seconds, 2);
});
