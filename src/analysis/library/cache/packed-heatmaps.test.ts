import { expect, it } from 'vitest';
import type { Heatmap, MatchHeatmaps } from '../../stats/match-stats';
import { packHeatmaps, unpackHeatmaps } from './packed-heatmaps';

/** A map with these seconds in its first cells. */
function map(...seconds: number[]): Heatmap {
  return { cols: 24, rows: 30, cells: [...seconds, ...Array<number>(720 - seconds.length).fill(0)] };
}

const MAPS: MatchHeatmaps = {
  players: [map(0.01, 1.27, 1.28, 0.29, 163.83, 163.84), map(1.1, 0, 20_971.52)],
  teams: [map(), map(300)],
  ball: map(...Array<number>(720).fill(35_000_000.07)),
};

it('packs maps that come out as they were', () => {
  const packed = packHeatmaps(MAPS)!;
  expect(packed.length).toBeLessThan(JSON.stringify(MAPS).length / 2);
  expect(unpackHeatmaps(packed)).toEqual(MAPS);
});

it.each<[string, object]>([
  ['no maps of players', { players: undefined }],
  ['one team', { teams: [map()] }],
  ['no map of the ball', { ball: undefined }],
  ['a cell finer than a hundredth', { ball: map(0.005) }],
  ['a cell without a number', { teams: [map(), map(null as unknown as number)] }],
  ['a negative cell', { players: [map(-1)] }],
  ['a cell beyond what packs', { players: [map(1e9)] }],
  ['another grid', { players: [{ cols: 1, rows: 1, cells: [1] }] }],
])('packs no match that was stored with %s', (_, fault) => {
  expect(packHeatmaps({ ...MAPS, ...fault })).toBeNull();
});
