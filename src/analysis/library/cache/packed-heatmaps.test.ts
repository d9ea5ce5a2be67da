import { expect, it } from 'vitest';
import type { Heatmap, MatchHeatmaps } from '../../stats/match-stats';
import { packHeatmaps } from './packed-heatmaps';

/** A map with these seconds in its first cells. */
function map(...seconds: number[]): Heatmap {
  return { cols: 24, rows: 30, cells: [...seconds, ...Array<number>(720 - seconds.length).fill(0)] };
}

const MAPS: MatchHeatmaps = {
  players: [map(0.01, 1.27, 1.28, 0.29, 163.83, 163.84), map(1.1, 0, 20_971.52)],
  teams: [map(), map(300)],
  ball: map(...Array<number>(720).fill(35_000_000.07)),
};

it('packs maps that read, save and copy as before', () => {
  const packed = packHeatmaps(MAPS);
  expect(packed).not.toBe(MAPS);
  expect(packed).toEqual(MAPS);
  expect(JSON.stringify(packHeatmaps(packed))).toBe(JSON.stringify(MAPS));
  expect(structuredClone(packed)).toEqual(MAPS);
});

it.each<[string, unknown]>([
  ['no maps', undefined],
  ['no map of the ball', { ...MAPS, ball: undefined }],
  ['a cell finer than a hundredth', { ...MAPS, ball: map(0.005) }],
  ['a cell without a number', { ...MAPS, teams: [map(null as unknown as number)] }],
  ['a negative cell', { ...MAPS, players: [map(-1)] }],
  ['a cell beyond what packs', { ...MAPS, players: [map(1e9)] }],
  ['another grid', { ...MAPS, players: [{ cols: 1, rows: 1, cells: [1] }] }],
])('leaves a match alone that was stored with %s', (_, maps) => {
  expect(packHeatmaps(maps as MatchHeatmaps)).toBe(maps);
});
