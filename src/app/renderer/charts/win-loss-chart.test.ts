import { expect, test } from 'vitest';
import { countEnd } from './win-loss-chart';

test.each([
  [0, 4],
  [5, 8],
  [10, 12],
  [20, 20],
  [21, 40],
  [41, 60],
  [201, 400],
])('an axis for up to %i games ends at %i', (most, end) => {
  expect(countEnd(most)).toBe(end);
});
