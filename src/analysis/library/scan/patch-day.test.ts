import { describe, expect, it } from 'vitest';
import { headerWorthReading, patchDayNotice } from './patch-day';

const failed = (buildVersion: string | null, date: number) => ({ buildVersion, date });

describe('patchDayNotice', () => {
  it.each([
    [
      'compares builds as numbers',
      ['1.9', '1.10'],
      [failed('1.11', 20), failed('1.12', 10)],
      { since: 10, count: 2 },
    ],
    ['takes missing parts as 0', ['1.10', null, 'beta'], [failed('1.10.0', 5)], null],
    ['passes over replays without a build number', ['1.10'], [failed(null, 5), failed('2.x', 5)], null],
    ['needs a replay that was read', [null, 'beta'], [failed('1.11', 5)], null],
  ])('%s', (_, parsed, failures, notice) => {
    expect(patchDayNotice(failures, parsed)).toEqual(notice);
  });
});

it.each([
  ['not a replay', true],
  ['timed out after 120 s', false],
  // Such as a file that OneDrive can't download now.
  ['UNKNOWN: unknown error, read', false],
  ["EBUSY: resource busy or locked, open 'a.replay'", false],
])('after "%s", whether the header is worth reading: %s', (error, isWorthIt) => {
  expect(headerWorthReading(error)).toBe(isWorthIt);
});
