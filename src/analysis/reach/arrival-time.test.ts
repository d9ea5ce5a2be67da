import { expect, test } from 'vitest';
import { AIR_GRID, arrivalTimes } from './arrival-grid';
import { arrivalTimeOf } from './arrival-time';
import type { CarState, Vector3 } from './car-state';

/** On the floor at the centre spot, facing a side wall. */
const resting: CarState = {
  position: [0, 0, 17],
  velocity: [0, 0, 0],
  forward: [1, 0, 0],
  up: [0, 0, 1],
  boost: 0,
  surface: 'ground',
  hold: 0,
  floating: 0,
  hasDodge: true,
};
/** High up, without another jump. */
const flying: Partial<CarState> = {
  position: [0, 0, 1000],
  velocity: [1000, 0, 0],
  surface: 'air',
  hasDodge: false,
};
const climbing: Partial<CarState> = {
  position: [4079, 0, 400],
  velocity: [0, 0, 1400],
  forward: [0, 0, 1],
  up: [-1, 0, 0],
  surface: 'wall',
};

const CONTACT = 140;
const never = Number.POSITIVE_INFINITY;

test.each<[what: string, state: Partial<CarState>, ball: Vector3, time: number]>([
  ['touches the ball already', {}, [100, 0, 91], 0],
  // 500 uu/s faster at once.
  ['dodges into the ball', { velocity: [1400, 0, 0] }, [1000, 0, 91.25], (1000 - CONTACT) / 1900],
  ['reaches the ball in a double jump', {}, [0, 0, 600], 0.89],
  ['jumps in vain', {}, [0, 0, 750], never],
  ['drives up beside the goal', { position: [2000, 4000, 17] }, [2000, 5120, 640], 2.56],
  ['finds no wall in the goal', { position: [0, 4000, 17] }, [0, 5120, 640], never],
  ['goes on up a wall without boost', climbing, [4000, 0, 1000], 0.37],
  ['jumps, turns its nose up and boosts', { velocity: [1000, 0, 0], boost: 100 }, [2000, 0, 1000], 1.19],
  ['falls onto the ball without boost', flying, [1000, 0, 675], 0.86],
  ['falls past the ball', flying, [1000, 0, 1000], never],
  ['is kept up by its dodge', { ...flying, floating: 0.5 }, [1000, 0, 1000], (1000 - CONTACT) / 1000],
  [
    'lands from its flip and drives on',
    { ...flying, position: [0, -2560, 90], velocity: [0, 2200, -15], up: [0, 1, 0], floating: 0.25 },
    [0, 0, 93],
    (2560 - CONTACT) / 2200,
  ],
])('a car that %s', (_, state, [x, y, z], time) => {
  expect(arrivalTimeOf({ ...resting, ...state })(x, y, z)).toBeCloseTo(time, 1);
});

test('a car that jumps keeps what it could reach, until it has dodged', () => {
  const pointsOf = (state: Partial<CarState>) =>
    [600, 900, 1200]
      .flatMap(z => [
        ...arrivalTimes(
          AIR_GRID,
          z,
          arrivalTimeOf({ ...resting, velocity: [900, 0, 0], boost: 50, ...state }),
        ),
      ])
      .filter(time => time <= 1.5).length;
  const jumped: Partial<CarState> = {
    position: [31, 0, 27],
    velocity: [900, 0, 305],
    surface: 'air',
    hold: 0.165,
  };
  const before = pointsOf({});
  expect(before).toBeGreaterThan(100);
  expect(pointsOf(jumped)).toBeGreaterThan(0.7 * before);
  expect(pointsOf({ ...jumped, hold: 0, hasDodge: false })).toBeLessThan(0.3 * before);
});
