import { expect, test } from 'vitest';
import { BOOST_PADS, heatmapCell, nearestPad, normalizeForTeam } from './field';

test('every boost pad has its counterpart in the other half', () => {
  const counterparts = BOOST_PADS.map(({ x, y }) => nearestPad(-x, -y).pad);
  expect(counterparts).toEqual(BOOST_PADS.map((_, pad) => (pad < 6 ? 5 - pad : 39 - pad)));
  expect(BOOST_PADS.every(({ big }, pad) => big === pad < 6)).toBe(true);
});

test('the nearest pad is found with its distance, the lower number on a tie', () => {
  expect(nearestPad(-940, 3308)).toEqual({ pad: 29, distance: 2 });
  expect(nearestPad(0, 0)).toEqual({ pad: 17, distance: 1024 });
});

test.each([
  ['the corner at the blue goal', -4096, -5120, 0],
  ['the far corner', 4096, 5120, 719],
  ['a point outside the field', -5000, 6000, 696],
  ['the centre spot', 0, 0, 15 * 24 + 12],
])('the heatmap cell of %s', (_, x, y, cell) => {
  expect(heatmapCell(x, y)).toBe(cell);
});

test('each team sees its own goal at negative y', () => {
  expect(normalizeForTeam(0, 100, -200)).toEqual([100, -200]);
  expect(normalizeForTeam(1, 100, -200)).toEqual([-100, 200]);
});
