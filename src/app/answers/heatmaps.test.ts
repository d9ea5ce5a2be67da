import { expect, test } from 'vitest';
import type { AggregatedHeatmap } from '../../analysis/reports/position-heatmaps';
import { aggregateHeatmapView, heatmapView, whereYouPlayView } from './heatmaps';

/** Three columns whose rows each hold one value. */
const map = (rows: number[], games = 1): AggregatedHeatmap => ({
  cols: 3,
  rows: rows.length,
  cells: rows.flatMap(value => [value, value, value]),
  games,
});

test('a place shows as strongly as it was visited beside the most visited one', () => {
  const [own, middle, far] = [0, 1, 2].map(row => heatmapView('', 0, map([4, 0, 0])).cells[row * 3]);
  expect([own, middle, far]).toEqual([1, 0.375, 0]);
  expect(heatmapView('', 0, map([0, 0, 0])).cells).not.toContain(Number.NaN);
  expect(new Set(aggregateHeatmapView('', map([2, 2, 2])).cells)).toEqual(new Set([0]));
});

test('wins and losses are compared by the time in the own half, whose middle row counts half', () => {
  const wins = map([1, 2, 1], 4);
  const losses = map([2, 2, 0], 3);
  const winsMinusLosses = map([-1, 0, 1]);
  const set = { all: map([1, 1, 1], 7), ball: map([1, 1, 1], 7) };
  expect(whereYouPlayView({ ...set, wins, losses, winsMinusLosses })).toMatchObject({
    winGames: 4,
    ownHalf: { wins: 0.5, losses: 0.75, size: 'large' },
  });
  expect(whereYouPlayView({ ...set, wins, losses: map([0, 0, 0], 0), winsMinusLosses })).not.toHaveProperty(
    'ownHalf',
  );
});
