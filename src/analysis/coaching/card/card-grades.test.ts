import { describe, expect, it, test } from 'vitest';
import { type CardMeasures, PARTS } from './card-parts';
import { normalScore, percentile } from './card-scores';
import { gradePercentiles, gradeRows, letterFor } from './lobby-grades';
import { rulerOf } from './lobby-ruler';
import { gradedPart, gradeRankScores, rankLetter, rankPosition, rankScores, scaleOf } from './rank-grades';
import { RATING_CALIBRATION } from './rating-calibration';

const NOTHING = Object.fromEntries(PARTS.map(({ id }) => [id, null])) as CardMeasures;
const measures = (known: Partial<CardMeasures>) => ({ ...NOTHING, ...known });
const row = (known: Partial<CardMeasures>, mode = 3) => ({ mode, measures: measures(known) });

describe('a match among those of other players', () => {
  test.each([
    [5, [5], 'higher', 0],
    [6, [5], 'higher', 0.6745],
    [6, [5], 'lower', -0.6745],
    [0, [0, 0, 0, 9], 'higher', -0.2533],
    [1, [], 'higher', null],
  ] as const)('%d among %j scores, with %s better, %s', (value, sorted, better, expected) => {
    const score = normalScore(value, sorted, better);
    expect(score === null ? null : Number(score.toFixed(4)) + 0).toBe(expected);
  });

  test.each([
    [3, [1, 2, 3, 4], 62.5],
    [2.5, [1, 2, 3, 4], 50],
    [7, [], 50],
  ])('%d beats so many of %j', (value, sorted, expected) => {
    expect(percentile(value, sorted)).toBe(expected);
  });

  it('has a score where half of a dimension is known', async () => {
    const others = [1, 2].map(
      value => Object.fromEntries(PARTS.map(({ id }) => [id, value])) as CardMeasures,
    );
    const { score } = await rulerOf(new Map([[3, others]]));
    const scored = (known: Partial<CardMeasures>) =>
      Object.entries(score(row(known))).flatMap(([id, value]) => (value === null ? [] : id));
    expect(scored({ avgSpeed: 1, impactPlays: 1, decisionMistakes: 1, failedShare: 1, shots: 1 })).toEqual([
      'flash',
      'intellect',
      'consistency',
    ]);
    expect(scored({ avgSpeed: 1, supersonic: 1, wavedashes: 1, behindBall: 1, lastManLeftNet: 1 })).toEqual([
      'speed',
    ]);
  });

  it('is scored only against its own team size, and where that shows any spread', async () => {
    const standard = [1, 2, 3].map(goals => measures({ goals, shots: goals, failedShare: 0.5 }));
    const { score, averageOf } = await rulerOf(
      new Map([
        [3, standard],
        [2, [measures({ shots: 1 })]],
      ]),
    );
    const { offense, consistency } = score(row({ goals: 2, shots: 2, failedShare: 0.1 }));
    expect([offense, consistency]).toEqual([expect.closeTo(0), null]);
    expect(score(row({ goals: 2, shots: 2 }, 2)).offense).toBeNull();
    expect([averageOf('shots'), averageOf('assists')]).toEqual([1.75, null]);
  });
});

describe('the letter against the lobby', () => {
  test.each([
    [81, 95, 'S'],
    [62, 90, 'B'],
    [55, 75, 'C'],
    [45, 70, 'C'],
    [40, 50, 'C'],
    [20, 35, 'D'],
    [10, 28, 'E'],
  ])('of %d to %d is %s', (lo, hi, letter) => {
    expect(letterFor(lo, hi)).toBe(letter);
  });

  it('needs ten matches', () => {
    const nothing = { grade: '?', pct: null, lo: null, hi: null };
    expect(gradePercentiles(Array(9).fill(62.5))).toEqual({ ...nothing, games: 9 });
    expect(gradePercentiles(Array(10).fill(62.5))).toEqual({
      grade: 'B',
      pct: 62.5,
      lo: 62.5,
      hi: 62.5,
      games: 10,
    });
  });

  it('is the middle one for a player like the lobby, also where most matches are at the bottom', async () => {
    const lobby = Array.from({ length: 400 }, (_, index) =>
      row({ impactPlays: index % 4 === 0 ? 1 + index : 0 }),
    );
    const ruler = await rulerOf(new Map([[3, lobby.map(({ measures }) => measures)]]));
    const { flash } = await gradeRows(lobby.slice(0, 200), ruler);
    expect(flash).toMatchObject({ grade: 'C', pct: expect.closeTo(50, -1) });
  });
});

describe('the letter against ranked players', () => {
  test.each([
    [-3, 0],
    [-2, 0],
    [-1.5, 1],
    [-1, 2],
    [-0.025, 3.5],
    [0.7, 5],
    [1.1, 6],
    [2, 6],
  ])('a score of %d is at position %d', (score, position) => {
    expect(rankPosition(score, { G: -1, mid: -0.35, C: 0.3, S: 0.7 })).toBeCloseTo(position);
  });

  test.each([
    [5, 5.9, 'S'],
    [4.1, 5.3, 'A'],
    [3.2, 4.5, 'B'],
    [2.5, 3.5, 'C'],
    [1.5, 2, 'C'],
    [0.5, 1.8, 'D'],
    [0.2, 0.9, 'E'],
  ])('of positions %d to %d is %s', (lo, hi, letter) => {
    expect(rankLetter(lo, hi)).toBe(letter);
  });

  it('weighs the matches of both team sizes, each placed among its own ranks', () => {
    const scores = (count: number, score: number) => Array<number>(count).fill(score);
    const typical = (mode: number, rank: 'G' | 'S') => RATING_CALIBRATION.modes[mode]!.anchors.speed![rank];
    const both = [
      { mode: 2, scores: scores(8, typical(2, 'G')) },
      { mode: 3, scores: scores(8, typical(3, 'S')) },
    ];
    expect(gradeRankScores(both, 'speed')).toMatchObject({ grade: 'B', d: expect.closeTo(3.5), games: 16 });
    const few = [
      { mode: 1, scores: scores(50, 0) },
      { mode: 2, scores: scores(1, 0) },
      { mode: 3, scores: scores(9, 0) },
    ];
    expect(gradeRankScores(few, 'speed')).toEqual({ grade: '?', d: null, lo: null, hi: null, games: 9 });
  });

  it('is given for speed alone, by the parts that are known of ranked players', () => {
    expect([scaleOf('speed'), scaleOf('flash')]).toEqual(['ranks', 'lobby']);
    expect(PARTS.filter(({ id }) => gradedPart('ranks', id)).map(({ id }) => id)).toEqual([
      'avgSpeed',
      'supersonic',
    ]);
    expect(gradedPart('lobby', 'shots')).toBe(true);
    const faster = [1300, 1500, 1700].map(avgSpeed => rankScores(row({ avgSpeed, supersonic: 0.1 })).speed);
    expect(faster).toEqual([...faster].sort((a, b) => a! - b!));
  });

  test.each([2, 3])('rests on typical matches that get better with the rank, %d a side', mode => {
    const { anchors, parts } = RATING_CALIBRATION.modes[mode]!;
    const { G, mid, C, S } = anchors.speed!;
    expect(G < mid && mid < C && C < S).toBe(true);
    expect(mid).toBeCloseTo((G + C) / 2, 5);
    const speeds = Array.from(parts.avgSpeed!);
    expect(speeds).toEqual(speeds.toSorted((a, b) => a - b));
  });
});
