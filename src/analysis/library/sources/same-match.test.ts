import { describe, expect, it } from 'vitest';
import { claimClosest, type MatchFingerprint, sameMatch } from './same-match';

const END = 1_700_000_000_000;
const match: MatchFingerprint = { map: 'Stadium_P', teamSize: 2, endsAt: END, score: [2, 1] };

it.each<[string, Partial<MatchFingerprint>, boolean]>([
  ['the map in other letters', { map: 'stadium_p' }, true],
  ['another map', { map: 'Park_P' }, false],
  ['an unknown team size', { teamSize: 0 }, true],
  ['another team size', { teamSize: 3 }, false],
  ['an end three minutes later', { endsAt: END + 180_000 }, true],
  ['a later end', { endsAt: END + 180_001 }, false],
  ['no score', { score: undefined }, true],
  ['the opposite score', { score: [1, 2] }, false],
])('compares matches with %s', (_, difference, same) => {
  expect(sameMatch(match, { ...match, ...difference })).toBe(same);
});

describe('claimClosest', () => {
  const ending = <T extends string>(seconds: Record<T, number>) =>
    Object.entries<number>(seconds).map(([item, after]) => ({
      item,
      fingerprint: { ...match, endsAt: END + after * 1000 },
    }));

  it('gives each item the closest match that nothing closer claims', () => {
    const taken = new Set(['taken']);
    const claims = claimClosest(
      ending({ a: 0, b: 40, c: 900 }),
      ending({ taken: 0, x: 100, y: -150 }),
      taken,
    );
    expect([...claims]).toEqual([
      ['b', 'x'],
      ['a', 'y'],
    ]);
    expect([...taken]).toEqual(['taken', 'x', 'y']);
  });

  it('prefers the first of equally close ones', () => {
    expect([...claimClosest(ending({ a: 0, b: 0 }), ending({ x: 170, y: -170 }), new Set())]).toEqual([
      ['a', 'x'],
      ['b', 'y'],
    ]);
  });
});
