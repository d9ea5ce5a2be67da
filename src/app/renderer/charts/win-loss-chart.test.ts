import { expect, test } from 'vitest';
import { valueRange } from './axes';
import { niceCeil } from './win-loss-chart';

test.each([
  [0, 4],
  [5, 5],
  [6, 10],
  [11, 20],
  [21, 25],
  [26, 40],
  [41, 50],
  [51, 100],
])('an axis for up to %i games ends at %i', (most, end) => {
  expect(niceCeil(most)).toBe(end);
});

const points = (...values: number[]) => values.map((value, t) => ({ t, value, rolling: null }));

test('the axis of a chart leaves room around its values, but never shows a share above 100%', () => {
  expect(valueRange(points(3, 3))).toEqual([1.9, 4.1]);
  expect(valueRange(points(0, 1), { isShare: true })).toEqual([0, 1]);
  expect(valueRange(points(-1, 1), { more: [9] })).toEqual([-1.5, 9.5]);
});
