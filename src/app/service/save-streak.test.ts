import { expect, test } from 'vitest';
import type { ReplayLibrary } from '../../analysis/library/library';
import { madeGame } from '../../analysis/reports/made-games';
import { saveStreak } from './save-streak';

const RANKED_DOUBLES = 11;
const PRIVATE_MATCH = 6;

/** What the player did in their matches, newest first: such as "saved A" or "logged B". */
function streakOf(
  matches: [what: string, playlistId?: number | null][],
  missed = '',
  undecided = '',
): number {
  const played = matches.map(([what, playlistId = RANKED_DOUBLES], index) => {
    const [source, id] = what.split(' ');
    return { source, game: madeGame({ id, playlistId, playedAt: 1000 - index }) };
  });
  const library = {
    games: { all: () => played.filter(({ source }) => source === 'saved').map(({ game }) => game) },
    sources: {
      replayGuid: (game: (typeof played)[0]['game']) => game.meta.id,
      extraMatches: () =>
        played
          .filter(({ source }) => source !== 'saved')
          .map(({ game: { meta }, source }) => ({
            meta,
            dataLevel: source === 'logged' ? 'log' : source,
          })),
    },
  } as unknown as ReplayLibrary;
  return saveStreak(library, { missed: new Set(missed), undecided: new Set(undecided) });
}

test('only matchmade matches count, up to the newest without a replay', () => {
  expect(streakOf([['logged A'], ['saved B'], ['saved C'], ['saved D'], ['logged E']], '', 'A')).toBe(3);
  expect(streakOf([['saved A'], ['recorded B'], ['saved C']])).toBe(1);
  expect(
    streakOf([['saved A'], ['recorded B', PRIVATE_MATCH], ['saved C', PRIVATE_MATCH], ['saved D']]),
  ).toBe(2);
  expect(streakOf([['saved A'], ['logged B', null], ['saved C']])).toBe(1);
  expect(streakOf([['saved A'], ['awaited B'], ['logged C']])).toBe(2);
  expect(streakOf([['saved A'], ['saved B'], ['saved C']], 'B')).toBe(1);
  expect(streakOf([])).toBe(0);
});
