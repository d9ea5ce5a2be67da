import { expect, test } from 'vitest';
import { jumpTime } from './jumping';

test.each([
  [5, 0.0169],
  [50, 0.1457],
  [72.976, 0.2],
  [300, 0.5677],
  [490, 1.2887],
  [491, Number.POSITIVE_INFINITY],
])('a car rises %d uu in %d seconds', (height, time) => {
  expect(jumpTime(height)).toBeCloseTo(time, 4);
});
