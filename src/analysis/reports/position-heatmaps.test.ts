import { expect, test } from 'vitest';
import { madeGame } from './made-games';
import { aggregateHeatmap, heatmapsByRole } from './position-heatmaps';

const CELLS = 720;

/** Seconds in the first cell, the second and the last. */
function cells(first: number, second: number, last = 0): number[] {
  const grid = Array<number>(CELLS).fill(0);
  [grid[0], grid[1], grid[CELLS - 1]] = [first, second, last];
  return grid;
}

function corners({ cells, games }: { cells: number[]; games?: number }) {
  return [cells[0], cells[1], cells[CELLS - 1], games];
}

test('a long game weighs as much as a short one', async () => {
  const games = [
    madeGame({ players: [{ team: 0, cells: cells(300, 100) }], ballCells: cells(1, 0) }),
    madeGame({ players: [{ team: 0, cells: cells(0, 1) }], result: 'loss' }),
    madeGame({ players: [{ team: 0, cells: cells(0, 0) }] }),
    madeGame({ players: [{ team: 0, cells: cells(1, 0) }], standardArena: false }),
    madeGame({ players: [{ team: 0, cells: cells(1, 0) }], mePlayer: null }),
  ];
  const set = await aggregateHeatmap(games);
  expect(corners(set.all)).toEqual([0.375, 0.625, 0, 2]);
  expect(corners(set.wins)).toEqual([0.75, 0.25, 0, 1]);
  expect(corners(set.losses)).toEqual([0, 1, 0, 1]);
  expect(corners(set.winsMinusLosses)).toEqual([0.75, -0.75, 0, undefined]);
  expect(corners(set.ball)).toEqual([1, 0, 0, 1]);
});

test('the ball is turned to the side of the player, whose own map is stored that way', async () => {
  const orange = { team: 1, cells: cells(1, 0) } as const;
  const blue = { team: 0, cells: cells(0, 1) } as const;
  const games = [
    madeGame({ players: [orange, blue, { team: 0, cells: cells(3, 1) }], ballCells: cells(1, 0) }),
    madeGame({ players: [blue], ballCells: cells(1, 0) }),
  ];
  const { all, ball } = await aggregateHeatmap(games.slice(0, 1));
  expect(corners(all)).toEqual([1, 0, 0, 1]);
  expect(corners(ball)).toEqual([0, 0, 1, 1]);
  expect(corners((await aggregateHeatmap(games)).ball)).toEqual([0.5, 0, 0.5, 2]);
  expect(corners((await heatmapsByRole(games)).opponents)).toEqual([0.375, 0.625, 0, 1]);
});

test('a match that was stored without maps adds nothing', async () => {
  const withMaps = madeGame({ players: [{ team: 0, cells: cells(1, 0) }], ballCells: cells(1, 0) });
  const without = { ...withMaps, heatmaps: { players: [] } } as unknown as typeof withMaps;
  const { all, ball } = await aggregateHeatmap([without, withMaps]);
  expect([all.games, ball.games]).toEqual([1, 1]);
});
