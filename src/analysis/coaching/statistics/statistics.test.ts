import { expect, test } from 'vitest';
import type { StatRow } from '../../reports/game-numbers';
import {
  binomAtLeast,
  binomAtMost,
  incompleteBeta,
  inverseNormal,
  logGamma,
  tQuantile,
  tTestP,
} from './distributions';
import { clumping } from './evenings';
import { newcombeZ, welchRange, wilsonZ } from './ranges';
import { rng, seedOf, shuffleInPlace } from './seeded-random';
import { bhThreshold, cohensD, cohensH, paired, severityOf, welchP } from './tests-of-difference';

// The expected numbers come from scipy and from the papers that introduced the intervals.

const A = [3, 5, 4, 6, 8, 7.5];
const B = [2, 2.5, 4, 3];

function pairs(mine: (number | null)[], others: (number | null)[]): StatRow[] {
  const game = { matchId: '', playedAt: 0, result: 'win', teammates: null } as const;
  return mine.map((me, index) => ({ ...game, me, opponents: others[index] }));
}

test.each([
  ['logGamma below a half', logGamma(0.3), 1.0957979948180756],
  ['logGamma', logGamma(7.5), 7.534364236758734],
  ['tTestP', tTestP(2.1, 9), 0.06511828241215196],
  ['tTestP with broken degrees of freedom', tTestP(-3.3, 4.7), 0.023544845344354696],
  ['tQuantile', tQuantile(0.1, 10), 1.8124611228107335],
  ['tQuantile without end', tQuantile(0.05, Infinity), 1.959964],
  ['binomAtLeast', binomAtLeast(7, 100, 0.05), 0.23398601598516827],
  ['binomAtMost', binomAtMost(2, 100, 0.05), 0.1182629811851204],
  ['inverseNormal in the low tail', inverseNormal(0.001), -3.09023231],
  ['inverseNormal', inverseNormal(0.3), -0.52440051],
  ['inverseNormal in the high tail', inverseNormal(0.99), 2.32634787],
  ['welchP', welchP(A, B), 0.01945689069202172],
  ['cohensH', cohensH(0.5, 0.25), Math.PI / 6],
])('%s', (_, value, expected) => {
  expect(value).toBeCloseTo(expected, 6);
});

test('values at the edge of a definition have a fixed answer', () => {
  expect([tTestP(NaN, 5), tTestP(0, 5), tTestP(Infinity, 5), tTestP(2, 0)]).toEqual([1, 1, 0, 1]);
  expect([incompleteBeta(0, 2, 3), incompleteBeta(1, 2, 3)]).toEqual([0, 1]);
  expect([tQuantile(0.1, 0), tQuantile(0.1, NaN)]).toEqual([Infinity, Infinity]);
  expect([inverseNormal(0), inverseNormal(0.5), inverseNormal(1)]).toEqual([-Infinity, 0, Infinity]);
  expect([binomAtLeast(0, 5, 0.5), binomAtLeast(6, 5, 0.5), binomAtMost(5, 5, 0.5)]).toEqual([1, 0, 1]);
});

test('the player beside the others of the same games', () => {
  const rows = pairs([3, null, 5, 4, 6, 1], [2, 9, 2.5, 4, 3, null]);
  const result = paired(rows, 'opponents');
  expect(result).toMatchObject({ n: 4, meMean: 4.5, otherMean: 2.875, meanDiff: 1.625 });
  expect(result?.p).toBeCloseTo(0.09936503735003761, 8);
  expect(result?.effectSizeBetween).toBeCloseTo(1.484705, 5);
  expect(paired(rows, 'teammates')).toBeNull();
  expect(paired(pairs([3, 4], [1, 2]), 'opponents')).toMatchObject({ p: 0, confidence: 1 });
  expect(paired(pairs([3, 4], [3, 4]), 'opponents')).toMatchObject({ p: 1, confidence: 0 });
});

test.each([
  ['all evening', [1, 1, 1, 3, 3, 3], 6],
  ['from game to game', [1, 3, 1, 3, 1, 3], 1],
])('games that vary %s', (_, values, expected) => {
  const evenings = [0, 0, 0, 1, 1, 1].map((day, game) => day * 86_400_000 + game * 360_000);
  expect(clumping(evenings, values)).toBeCloseTo(expected);
});

test('groups without any spread differ for certain or not at all, whatever rounding does', () => {
  const tenths = (count: number) => Array<number>(count).fill(0.1);
  expect([welchP(tenths(3), tenths(10)), welchP(tenths(3), [0.2, 0.2]), welchP([1], A)]).toEqual([1, 0, 1]);
  expect(cohensD(tenths(3), [0.2, 0.2])).toBe(0);
  expect(welchRange([3, 3], [1, 1])).toEqual({ diff: 2, lo: 2, hi: 2 });
});

test('of many tests the believed ones hold few chance findings', () => {
  expect(bhThreshold([0.01, 0.04], 0.05)).toBe(0.04);
  expect(bhThreshold([0.03, 0.2, 0.04], 0.05)).toBe(-1);
  expect(bhThreshold([], 0.05)).toBe(-1);
  expect([0.8, 0.5, 0.49, NaN].map(severityOf)).toEqual(['high', 'medium', 'low', 'low']);
});

test('ranges of a change and of shares', () => {
  const change = welchRange(A, B);
  expect(change?.lo).toBeCloseTo(0.9995924815334, 6);
  expect(change?.hi).toBeCloseTo(4.4170741851333, 6);
  expect(wilsonZ(7, 20)[0]).toBeCloseTo(0.1811918, 4);
  expect(wilsonZ(7, 20)[1]).toBeCloseTo(0.5671457, 4);
  expect([wilsonZ(0, 0), wilsonZ(0, 7)[0], wilsonZ(7, 7)[1]]).toEqual([[0, 1], 0, 1]);
  const [lo, hi] = newcombeZ(56, 70, 48, 80);
  expect([lo.toFixed(4), hi.toFixed(4)]).toEqual(['0.0524', '0.3339']);
});

test('the same games draw the same numbers', () => {
  const games = [1_700_000_000_000, 1_700_000_400_000].map(playedAt => ({ meta: { playedAt } }));
  expect(seedOf(games, 11)).toBe(1898695361);
  expect(seedOf([], 11)).toBe(2166136270);
  const draws = rng(0);
  expect([draws(), draws(), draws()]).toEqual([
    0.26642920868471265, 0.0003297457005828619, 0.2232720274478197,
  ]);
  const list = [0, 1, 2, 3];
  shuffleInPlace(list, rng(0));
  expect(list).toEqual([3, 2, 0, 1]);
});
