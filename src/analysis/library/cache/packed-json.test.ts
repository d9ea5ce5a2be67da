import { expect, test } from 'vitest';
import { packJson, unpackJson } from './packed-json';

test.each([
  [[null, true, false, 'Gö', '', 'Gö', {}, []]],
  [[0, 246, 247, -1, 0.07, -12.34, 0.1234, -0.0001, 1 / 3, 1e-9, 4e13, 1e300, -(2 ** 60)]],
  [{ e: [['V5', 0, 37]], k: { V5: ['gain', 'clock'] }, long: Array(300).fill(1.5) }],
])('%j comes out as it went in', value => expect(unpackJson(packJson(value))).toStrictEqual(value));

test('what JSON has no word for is left out as JSON leaves it out', () => {
  const value = { gone: undefined, list: [undefined, Number.NaN], zero: -0 };
  expect(unpackJson(packJson(value))).toStrictEqual(JSON.parse(JSON.stringify(value)));
});
