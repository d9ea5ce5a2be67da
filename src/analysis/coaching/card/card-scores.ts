// One score per dimension for a player's match: how its measures stand among those of other players.
import { inverseNormal } from '../statistics/distributions';
import { sampleOf } from '../statistics/tests-of-difference';
import {
  type CardMeasures,
  type CardPart,
  type Dimension,
  type DimensionId,
  PARTS,
  type PartId,
  perDimension,
} from './card-parts';

/** A player's match. Players of different team sizes are never compared. */
export interface MeasuredRow {
  /** Team size. */
  mode: number;
  measures: CardMeasures;
}

/** In standard deviations from the mean of the reference, null where too little was measured. */
export type DimensionScores = Record<DimensionId, number | null>;

/** Matches of other players that a match is placed among. */
export interface ScoreReference {
  /** Per part, their values in ascending order. */
  parts: Partial<Record<PartId, readonly number[]>>;
  /** How their own scores spread; a dimension without a spread isn't scored. */
  scale: Partial<Record<DimensionId, { mean: number; sd: number }>>;
}

/** How many of the ascending values lie below `x`, and how many are equal to it. */
export function rankIn(x: number, sorted: readonly number[]): { below: number; equal: number } {
  const below = countWhile(sorted, value => value < x);
  return { below, equal: countWhile(sorted, value => value <= x) - below };
}

/** By bisection: how many values from the start on pass, where none passes after one that doesn't. */
function countWhile(sorted: readonly number[], passes: (value: number) => boolean): number {
  let low = 0;
  let high = sorted.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (passes(sorted[middle])) low = middle + 1;
    else high = middle;
  }
  return low;
}

/** 0 to 100; a tie counts as half beaten. */
export function percentile(x: number, sorted: readonly number[]): number {
  if (sorted.length === 0) return 50;
  const { below, equal } = rankIn(x, sorted);
  return (100 * (below + equal / 2)) / sorted.length;
}

/** Where a value would lie if the sample followed the normal distribution: above 0 is good. */
export function normalScore(
  value: number,
  sorted: readonly number[],
  better: CardPart['better'],
): number | null {
  if (sorted.length === 0) return null;
  const { below, equal } = rankIn(value, sorted);
  const score = inverseNormal((below + equal / 2 + 0.5) / (sorted.length + 1));
  return better === 'higher' ? score : -score;
}

/** Thirds don't add up exactly. */
const WEIGHT_TOLERANCE = 1e-9;

/** The weighted normal scores of each dimension's parts, null when less than half of its weight is known. */
export function rawScores(measures: CardMeasures, samples: ScoreReference['parts']): DimensionScores {
  return perDimension(({ parts }: Dimension) => {
    let sum = 0;
    let covered = 0;
    for (const { id, better, weight } of parts) {
      const value = measures[id];
      const score = value === null ? null : normalScore(value, samples[id] ?? [], better);
      if (score === null) continue;
      sum += weight * score;
      covered += weight;
    }
    return covered >= 0.5 - WEIGHT_TOLERANCE ? sum / covered : null;
  });
}

/** The reference that matches of one team size make. */
export function modeReference(matches: readonly CardMeasures[]): ScoreReference {
  const parts: ScoreReference['parts'] = {};
  for (const { id } of PARTS) parts[id] = ascending(matches.map(measures => measures[id]));
  const scores = matches.map(measures => rawScores(measures, parts));
  const scale: ScoreReference['scale'] = {};
  for (const id of Object.keys(scores[0] ?? {}) as DimensionId[]) {
    const known = ascending(scores.map(score => score[id]));
    if (known.length < 2) continue;
    const { mean, variance } = sampleOf(known);
    if (variance > 0) scale[id] = { mean, sd: Math.sqrt(variance) };
  }
  return { parts, scale };
}

export function standardScores(measures: CardMeasures, { parts, scale }: ScoreReference): DimensionScores {
  const raw = rawScores(measures, parts);
  return perDimension(({ id }) => {
    const score = raw[id];
    const spread = scale[id];
    return score === null || !spread ? null : (score - spread.mean) / spread.sd;
  });
}

/** The values that are known, from the lowest up. */
export function ascending(values: readonly (number | null)[]): number[] {
  return values.filter(value => value !== null).sort((a, b) => a - b);
}

/** Scores matches against a reference of their own team size. */
export function scorer(reference: readonly MeasuredRow[]): (row: MeasuredRow) => DimensionScores {
  const modes = new Set(reference.map(({ mode }) => mode));
  const referenceOf = new Map(
    [...modes].map(mode => {
      const matches = reference.filter(row => row.mode === mode);
      return [mode, modeReference(matches.map(({ measures }) => measures))];
    }),
  );
  return ({ mode, measures }) => standardScores(measures, referenceOf.get(mode) ?? { parts: {}, scale: {} });
}
