import { expect, test } from 'vitest';
import { columnUnit } from './column-unit';

test.each([
  ['Goals', 'count', ''],
  ['Shooting %', '%', ''],
  ['Boost used per minute (BPM)', 'boost/min', ''],
  ['Boost stolen (amount)', 'boost', ''],
  ['Overfill on stolen pads (amount)', 'boost', ''],
  ['Time at 0 boost', 's', 'seconds'],
  ['Time at 0 boost', '%', '%'],
  ['Average boost', 'boost (0-100)', '0-100'],
  ['MVP', '% of games', '% of games'],
])('%s in "%s" says its unit once', (label, unit, shown) => {
  expect(columnUnit({ label, unit })).toBe(shown);
});
