import { expect, test } from 'vitest';
import { benchmarkCell, levelOf, rankAtLevel } from './benchmarks';

test.each([
  [2, 'boost.bpm', 315, 2.5],
  [2, 'boost.bpm', 200, 0],
  [2, 'boost.bpm', 500, 7],
  [2, 'movement.pctGround', 0.63, 2.9375],
  [2, 'movement.pctGround', 0.9, 0],
])('in a team of %i, %s of %d is level %d', (teamSize, key, value, level) => {
  expect(levelOf(teamSize, key, value)).toBeCloseTo(level, 3);
});

test.each([
  [1, 'movement.powerslidesPerMin'],
  [4, 'boost.bpm'],
  [2, 'boost.avgBoost'],
])('in a team of %i, %s tells no level', (teamSize, key) => {
  expect(levelOf(teamSize, key, 1)).toBeUndefined();
});

test.each([
  [2.5, 'platinum'],
  [-1, 'bronze'],
  [9, 'pro'],
])('level %d is %s', (level, rank) => expect(rankAtLevel(level)).toBe(rank));

test.each([
  [3, 'gold', 'core.shots', { label: 'Gold average', value: 1.63, unvalidatedMode: true }],
  [2, 'pro', 'core.shootingPct', { label: "Pro players' average", value: 0.365, approximate: true }],
  [1, 'diamond', 'core.assists', { value: null, reason: 'not applicable in 1v1' }],
  [2, 'diamond', 'core.mvp', { value: null, reason: 'no benchmark for this stat' }],
  [4, 'gold', 'core.shots', { value: null, reason: 'no benchmark for this mode' }],
  [2, 'gold', 'boost.avgBoost', { value: null, reason: "not comparable to ballchasing's definition" }],
  [
    2,
    'supersonic-legend',
    'core.shots',
    { value: null, reason: "no SSL averages exist in ballchasing's data" },
  ],
] as const)('in a team of %i, %s players have %s', (teamSize, rank, key, cell) => {
  expect(benchmarkCell(teamSize, rank, key)).toMatchObject(cell);
});

test('only what needs a remark has one', () => {
  expect(Object.keys(benchmarkCell(2, 'gold', 'core.shots'))).toEqual(['rank', 'label', 'value']);
  expect(benchmarkCell(4, 'gold', 'core.shots')).not.toHaveProperty('unvalidatedMode');
});
