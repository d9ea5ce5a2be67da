import { expect, test } from 'vitest';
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
  hasDodge: true,
};
const flying: Partial<CarState> = { surface: 'air', hasDodge: false };

const CONTACT = 140;
/** With the second jump at the end of the first, a car rises that far. */
const DOUBLE_JUMP = 490.657;
const never = Number.POSITIVE_INFINITY;

test.each<[what: string, state: Partial<CarState>, ball: Vector3, time: number]>([
  ['touches the ball already', {}, [100, 0, 91], 0],
  // 500 uu/s faster after a tenth of a second.
  ['dodges into the ball', { velocity: [1400, 0, 0] }, [1000, 0, 91.25], 0.1 + (1000 - 140 - CONTACT) / 1900],
  ['just reaches the ball in a double jump', {}, [0, 0, 17 + DOUBLE_JUMP + 0.7 * CONTACT - 0.01], 1.328],
  ['jumps in vain', {}, [0, 0, 17 + DOUBLE_JUMP + 0.7 * CONTACT + 0.01], never],
  ['has no boost to fly with', {}, [0, 0, 900], never],
  ['climbs a wall without boost', { position: [4000, 0, 17] }, [4096, 0, 900], 1.491],
  ['finds no wall in the goal', { position: [0, 5000, 17] }, [0, 5120, 640], never],
  ['jumps, turns its nose up and boosts', { velocity: [1000, 0, 0], boost: 100 }, [2000, 0, 1000], 1.506],
  [
    'falls onto the ball without boost',
    { ...flying, position: [0, 0, 1000], velocity: [1000, 0, 0] },
    [1000, 0, 675],
    0.875,
  ],
])('a car that %s', (_, state, [x, y, z], time) => {
  expect(arrivalTimeOf({ ...resting, ...state })(x, y, z)).toBeCloseTo(time, 3);
});
