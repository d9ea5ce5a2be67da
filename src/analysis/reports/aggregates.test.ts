import { expect, test } from 'vitest';
import { statMeans, trend } from './aggregates';
import { statRows } from './game-numbers';
import { madeGame } from './made-games';

/** A game of two against one, the values in the order me, teammate, opponent. */
function gameWith(playedAt: number, key: string, [me, mate, opponent]: (number | undefined)[], meta = {}) {
  const numbers = (value?: number) => (value === undefined ? {} : { [key]: value });
  return madeGame({
    playedAt,
    players: [
      { team: 0, numbers: numbers(me) },
      { team: 0, numbers: numbers(mate) },
      { team: 1, numbers: numbers(opponent) },
    ],
    ...meta,
  });
}

test('a statistic is compared with the others in the same game', async () => {
  const games = [
    gameWith(1, 'boost.bpm', [300, 200, 100]),
    gameWith(2, 'boost.bpm', [100, undefined, 300], { result: 'loss' }),
    gameWith(3, 'boost.bpm', [900, 900, 900], { mePlayer: null }),
    gameWith(4, 'boost.bpm', [900, 900, 900], { standardArena: false }),
  ];
  expect(statRows(games, 'boost.bpm')).toEqual([
    { matchId: 'match at 1', playedAt: 1, result: 'win', me: 300, teammates: 200, opponents: 100 },
    { matchId: 'match at 2', playedAt: 2, result: 'loss', me: 100, teammates: null, opponents: 300 },
  ]);
  const means = await statMeans(games);
  expect(means.find(({ key }) => key === 'boost.bpm')).toMatchObject({
    me: 200,
    teammates: 200,
    opponents: 200,
  });
});

test('a goal counts on every arena', () => {
  const game = gameWith(1, 'core.goals', [2, 0, 1], { standardArena: false });
  expect(statRows([game], 'core.goals')).toHaveLength(1);
});

test('a trend averages over the latest games that have a value', async () => {
  const values = [4, 1, undefined, 3];
  const games = [3, 1, 2, 0].map(playedAt => gameWith(playedAt, 'boost.bpm', [values[playedAt], 9, 9]));
  const points = (await trend(games, 'boost.bpm', 2)).map(({ value, rolling }) => [value, rolling]);
  expect(points).toEqual([
    [4, 4],
    [1, 2.5],
    [null, 1],
    [3, 3],
  ]);
});
