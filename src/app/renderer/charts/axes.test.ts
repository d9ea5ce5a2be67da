import { expect, test } from 'vitest';
import { roundScale, valueScale } from './axes';

const points = (...values: number[]) => values.map((value, t) => ({ t, value, rolling: null }));

test.each([
  ['shares', valueScale(points(0.32, 0.96), 'pct'), [0.2, 0.4, 0.6, 0.8, 1]],
  ['a share that never changes', valueScale(points(1, 1), 'pct'), [0.9, 0.92, 0.94, 0.96, 0.98, 1]],
  ['nothing but zeros', valueScale(points(0, 0), 'uu'), [0, 2, 4, 6, 8, 10]],
  ['a few goals', valueScale(points(0, 3), 'count'), [0, 1, 2, 3]],
  ['what the professionals reach', valueScale(points(1, 2), 'per-min', [9]), [0, 2, 4, 6, 8, 10]],
  ['ratings', roundScale(973, 1088, 10), [950, 1000, 1050, 1100]],
])('the axis of %s stands at round numbers and holds all of it', (_, { ticks }, expected) => {
  expect(ticks).toEqual(expected);
});

test('one odd game in fifty leaves the scale as it is', () => {
  const games = points(...Array.from({ length: 99 }, (_, index) => 400 + index), 9000);
  expect(valueScale(games, 'uu')).toMatchObject({ low: 400, high: 500 });
});
