import { expect, it } from 'vitest';
import { tierMajor, tierName, tierTracksPlaylist } from './logged-tiers';

it.each([
  [1, 'Bronze I', 'bronze'],
  [18, 'Champion III', 'champion'],
  [19, 'Grand Champion I', 'grand-champion'],
  [22, 'Supersonic Legend', 'supersonic-legend'],
  [0, null, null],
  [23, null, null],
  [null, null, null],
])('names tier %s "%s"', (tier, name, rank) => {
  expect([tierName(tier), tierMajor(tier)]).toEqual([name, rank]);
});

it.each([
  [
    'rises with the rating',
    [
      [5, 500],
      [5, 510],
      [6, 530],
    ],
    true,
  ],
  [
    'falls while the rating rises',
    [
      [6, 500],
      [5, 510],
    ],
    false,
  ],
  [
    'changes while the rating stands',
    [
      [5, 500],
      [6, 500],
    ],
    false,
  ],
  [
    'never changes',
    [
      [5, 500],
      [null, 510],
      [6, 520],
    ],
    false,
  ],
] as const)('trusts tiers of a playlist whose tier %s: %s', (_, readings, trusted) => {
  expect(tierTracksPlaylist(readings.map(([tier, mmr]) => ({ tier, mmr })))).toBe(trusted);
});
