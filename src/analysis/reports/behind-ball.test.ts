import { expect, test } from 'vitest';
import type { Tier } from '../stats/ranks';
import { bifHeadline } from './behind-ball';
import { resolveRankBase } from './rank-base';

test.each([
  [0.794, 'supersonic-legend', { status: 'on-target', rank: 'pro', reference: 'pro', estimated: false }],
  [0.776, 'diamond', { status: 'on-target' }],
  [0.774, 'diamond', { status: 'below', rankLabel: 'Diamond', reference: 'your-rank', estimated: true }],
  [0.5, null, { status: 'no-target', rank: null, reference: 'none', target: null }],
  [null, 'diamond', { status: 'no-data', rankAverage: 0.727 }],
] as const)('%s of the time behind the ball, at rank %s', async (value, rank, headline) => {
  const estimate = async (): Promise<Tier | null> => rank;
  const base = await resolveRankBase(2, { compareWith: null, setting: null, logged: null, estimate });
  expect(bifHeadline(value, 3, 2, base)).toMatchObject(headline);
});
