import { expect, test } from 'vitest';
import { testPlacement } from './test-placement';

const display = (id: number, x: number, width: number, height: number) => ({
  id,
  workArea: { x, y: 0, width, height },
});
const primary = display(1, 0, 1920, 1080);
const wide = display(2, 1920, 1600, 900);
const tall = display(3, 3520, 1000, 1600);
const place = (displays: (typeof primary)[], wanted?: number) =>
  testPlacement(displays, 1, wanted, 1180, 820);

test('test windows open on a secondary display, a tall one first, or on none', () => {
  const onWide = { bounds: { x: 2130, y: 40, width: 1180, height: 820 } };
  const onTall = { bounds: { x: 3520, y: 390, width: 1000, height: 820 } };
  expect(place([primary, wide, tall])).toEqual(onTall);
  expect(place([primary, wide, tall], 1)).toEqual(onWide);
  expect(place([primary, wide, tall], 0)).toEqual(onTall);
  expect(place([primary, wide])).toEqual(onWide);
  expect(place([primary], 0)).toEqual({ offscreen: true });
});
