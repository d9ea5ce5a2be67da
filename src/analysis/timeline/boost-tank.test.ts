import { expect, test } from 'vitest';
import { drainTank } from './boost-tank';

/** Seconds in which a boosting car burns 10. */
const STEP = 0.3;

test.each([
  ['burns until the game tells its level', [50, 50, 50, 50, 32], [0, 1, 1, 1, 0], [50, 50, 40, 30, 32]],
  ['runs dry', [15, 15, 15, 15, 0], [0, 1, 1, 1, 0], [15, 15, 5, 0, 0]],
  ['burns on from what a pad gave', [20, 20, 32, 32, 22], [1, 1, 1, 1, 0], [20, 10, 32, 22, 22]],
  ['burns until the car is demolished', [50, 50, 50, NaN], [1, 1, 1, 0], [50, 40, 30, NaN]],
  ['stays full where boost is unlimited', [100, 100, 100, 100], [1, 1, 1, 0], [100, 100, 100, 100]],
  ['stays full there, too, when the car is demolished', [100, 100, NaN], [1, 1, 0], [100, 100, NaN]],
])('a tank %s', (_, told, boosting, levels) => {
  const boost = Float32Array.from(told);
  drainTank({ boost, boosting: Uint8Array.from(boosting) }, new Float32Array(told.length).fill(STEP));
  expect(Array.from(boost, Math.round)).toEqual(levels);
});
