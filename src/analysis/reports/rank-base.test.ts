import { expect, test } from 'vitest';
import { madeGame } from './made-games';
import { estimateRank, type RankSources, resolveRankBase } from './rank-base';

const UNKNOWN: RankSources = { compareWith: null, setting: null, logged: null, estimate: async () => null };

test.each([
  [
    { compareWith: 'gold', setting: 'silver' },
    { rank: 'gold', source: 'compare-with' },
  ],
  [
    { setting: 'champion', logged: 'silver' },
    { source: 'setting', targets: ['grand-champion', 'pro'] },
  ],
  [{ logged: 'pro' }, { source: 'provider', sourceLabel: 'from game logs', targets: [] }],
  [{ estimate: async () => 'diamond' }, { rank: 'diamond', source: 'estimated', estimated: true }],
  [{}, { rank: null, source: 'none', estimated: false, targets: [] }],
  [
    { setting: 'grand-champion' },
    {
      targets: ['pro'],
      note: "No SSL averages exist in ballchasing's data; Pro shown as the top reference.",
    },
  ],
] as [Partial<RankSources>, object][])('of %j the first counts', async (sources, base) => {
  expect(await resolveRankBase(2, { ...UNKNOWN, ...sources })).toMatchObject(base);
});

const games = (count: number, numbers: Record<string, number>) =>
  Array.from({ length: count }, (_, playedAt) =>
    madeGame({ playedAt, teamSize: 2, players: [{ team: 0, numbers }] }),
  );
const strong = { 'boost.bpm': 500, 'boost.bcpm': 500, 'core.shots': 2.5 };

test.each([
  ['too few games', games(49, strong), null],
  ['professional numbers', games(50, strong), 'grand-champion'],
  ['the upper of two middle levels', games(50, { ...strong, 'core.saves': 1.12 }), 'grand-champion'],
  ['too few statistics', games(50, { 'boost.bpm': 500, 'boost.bcpm': 500 }), null],
  ['falling statistics', games(50, { 'movement.pctGround': 0.7, ...strong, 'boost.bpm': 302 }), 'gold'],
])('a rank is guessed from %s', async (_, played, rank) => {
  expect(await estimateRank(played, 2)).toBe(rank);
  expect(await estimateRank(played, 3)).toBeNull();
});
