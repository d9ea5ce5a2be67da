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
  ['rises with the rating', [5, 5, 6], [500, 510, 530], true],
  ['falls while the rating rises', [6, 5], [500, 510], false],
  ['changes while the rating stands', [5, 6], [500, 500], false],
  ['is never told twice in a row', [5, null, 6], [500, 510, 520], false],
])('trusts tiers of a playlist whose tier %s: %j at ratings %j: %s', (_, tiers, ratings, trusted) => {
  const readings = tiers.map((tier, index) => ({ tier, mmr: ratings[index] }));
  expect(tierTracksPlaylist(readings)).toBe(trusted);
});
