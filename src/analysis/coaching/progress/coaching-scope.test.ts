import { describe, expect, it } from 'vitest';
import { coachingScope, partChanges } from './coaching-scope';
import { MINUTE, madeHistory, madeParts } from './made-history';

const idsOf = (rows: readonly { id: string }[] = []) => rows.map(({ id }) => id);

describe('what a coaching read looks at', () => {
  it('is the latest stretch of games against the one before', () => {
    const rows = madeHistory(130);
    const { kind, scope, before, mode } = coachingScope(rows, {})!;
    expect([kind, mode, idsOf(scope), idsOf(before)]).toEqual([
      'stretch',
      3,
      idsOf(rows.slice(80)),
      idsOf(rows.slice(30, 80)),
    ]);
    expect(coachingScope(rows.slice(0, 49), {})).toBeNull();
  });

  it('is a session against all other games of its team size', () => {
    const rows = madeHistory(12, game => (game === 5 || game === 9 ? { mode: 2, pl: 2 } : {}));
    const session = { from: 4 * 10 * MINUTE, to: 6 * 10 * MINUTE };
    const { scope, before } = coachingScope(rows, {}, session)!;
    expect(idsOf(scope)).toEqual(['match 4', 'match 6']);
    expect(before).toHaveLength(8);
    expect(coachingScope(rows, {}, { ...session, to: session.to - 1 })).toBeNull();
    expect(coachingScope(rows.slice(0, 9), { from: session.from }, session)).toBeNull();
  });
});

describe('what changed between two stretches', () => {
  it('is told by size, with whether it is for the better', () => {
    const [before, scope] = [0, 1].map(stretch =>
      madeHistory(30, game => ({
        me: {
          parts: madeParts(game, {
            avgSpeed: 1500 + stretch,
            failedShare: (game % 7) / 10 + 0.4 * stretch,
            goals: game % 3,
            supersonic: null,
          }),
          stats: {},
        },
      })),
    );
    expect(partChanges(scope, before)).toEqual([
      { id: 'avgSpeed', now: 1501, was: 1500, word: 'up', better: true, size: Infinity },
      expect.objectContaining({ id: 'failedShare', word: 'up', better: false }),
    ]);
  });

  it('is nothing where one part of nineteen differs no more than chance makes it', () => {
    const [before, scope] = [0, 1].map(stretch =>
      madeHistory(30, game => ({
        me: { parts: madeParts(game, { goals: (game % 7) + 1.1 * stretch }), stats: {} },
      })),
    );
    expect(partChanges(scope, before)).toEqual([]);
  });
});
