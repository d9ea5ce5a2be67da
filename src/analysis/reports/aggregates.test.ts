import { expect, test } from 'vitest';
import { aggregate, distribution, statRows, summarize, trend } from './aggregates';
import { madeGame } from './made-games';

test.each([
  [[3, 1, Number.NaN, 2], { n: 3, mean: 2, median: 2, stdev: 1, min: 1, max: 3 }],
  [[1, 10, 2, 3], { n: 4, mean: 4, median: 2.5, min: 1, max: 10 }],
  [[5], { n: 1, mean: 5, median: 5, stdev: 0, min: 5, max: 5 }],
  [[], { n: 0, mean: null, median: null, stdev: null, min: null, max: null }],
])('the summary of %j', (values, summary) => {
  expect(summarize(values)).toMatchObject(summary);
});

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
  const { games: played, replayGames, stats } = await aggregate(games);
  expect([played, replayGames]).toEqual([3, 3]);
  expect(stats.find(stat => stat.key === 'boost.bpm')).toMatchObject({
    me: { n: 2, mean: 200 },
    teammates: { n: 1, mean: 200 },
    opponents: { n: 2, mean: 200 },
    meInWins: 300,
    meInLosses: 100,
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

test('a distribution puts the largest value into the last bin', () => {
  const spread = distribution(
    [gameWith(1, 'boost.bpm', [0, 5, 10]), gameWith(2, 'boost.bpm', [10, 10, 1])],
    'boost.bpm',
    2,
  );
  expect(spread).toEqual({
    key: 'boost.bpm',
    edges: [0, 5, 10],
    me: [1, 1],
    teammates: [0, 2],
    opponents: [1, 1],
  });
  const single = distribution([gameWith(1, 'boost.bpm', [7, 7, 7])], 'boost.bpm', 3);
  expect(single).toMatchObject({ edges: [7, 8, 9, 10], me: [1, 0, 0] });
});
