import { expect, test } from 'vitest';
import { driveTime, type FloorCar } from './driving';
import { drive } from './driving-speed';

const car: FloorCar = {
  x: 1000,
  y: 0,
  headingX: 0,
  headingY: 1,
  v: 0,
  boost: 0,
  isLanding: false,
  canFlip: false,
};

function driven(distance: number, v = 0, boost = 0) {
  const run = { t: 0, v, boost };
  drive(run, distance);
  return run;
}

test('a car gets to 1410 without boost, and to 2300 with enough of it', () => {
  expect(driven(50_000).v).toBeCloseTo(1410);
  // Enough for a third of a second.
  expect(driven(50_000, 1410, 100 / 9).v).toBeCloseTo(1410 + 2975 / 9);
  expect(driven(50_000, 1410, 100).v).toBe(2300);
});

test('a car that rolls backwards also has to make up for that way', () => {
  expect(driven(1000, -700).t).toBeCloseTo(0.2 + driven(1070).t);
});

test.each([
  ['nowhere when it is near enough', {}, 30, 0],
  ['straight ahead', {}, 2000, driven(1970).t],
  ['backwards to what is close behind it', {}, -400, driven(370).t],
  // The flip takes a second, and lands 480 behind with the nose to the point.
  [
    'half round in a flip, and on',
    { boost: 100, canFlip: true },
    -3000,
    1 + driven(2490, 500 * (16 / 15), 100).t,
  ],
])('a car goes %s', (_, state, y, time) => {
  expect(driveTime({ ...car, ...state }, 1000, y, 30)).toBeCloseTo(time);
});

test('a car that lands goes any way at once, with the part of its speed that points there', () => {
  const landing = { ...car, v: 2000, isLanding: true };
  expect(driveTime(landing, 2000, 0, 30)).toBeCloseTo(driven(970).t);
  expect(driveTime(landing, 1000, -1000, 30)).toBeCloseTo(driven(970, -2000).t);
});

test('a car shunts to reach what lies within its tightest turn, on either side alike', () => {
  const left = driveTime(car, 900, 0, 0);
  expect(left).toBeCloseTo(driveTime(car, 1100, 0, 0));
  expect(left).toBeLessThan(2);
});
