import { expect, test } from 'vitest';
import { madeGame } from '../reports/made-games';
import { sessionsOf } from './sessions';

test('a session lasts until a break of more than 30 minutes after the end of a game', () => {
  const minute = 60_000;
  const starts = [0, 35 * minute, 70 * minute + 1];
  const games = starts.map(playedAt => madeGame({ playedAt, durationSeconds: 300 }));
  const [first, second, third] = games;
  expect(sessionsOf([third, first, second])).toEqual([[first, second], [third]]);
  expect(sessionsOf([])).toEqual([]);
});
