// One score per dimension for a player's match: how its measures stand among those of other players.
import { inTurns } from '../../reports/in-turns';
import { inverseNormal } from '../statistics/distributions';
import { sampleOf } from '../statistics/tests-of-difference';
import {
  type CardMeasures,
  type CardPart,
  DIMENSIONS,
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

/** Values from the lowest up. */
export type Sorted = ArrayLike<number>;

/** Matches of other players that a match is placed among. */
export interface ScoreReference {
  /** Per part, their values in ascending order. */
  parts: Partial<Record<PartId, Sorted>>;
  /** How their own scores spread; a dimension without a spread isn't scored. */
  scale: Partial<Record<DimensionId, { mean: number; sd: number }>>;
}

/** How many of the ascending values lie below `x`, and how many are equal to it. */
export function rankIn(x: number, sorted: Sorted): { below: number; equal: number } {
  const below = countUpTo(x, sorted, false);
  return { below, equal: sorted[below] === x ? countUpTo(x, sorted, true) - below : 0 };
}

function countUpTo(x: number, sorted: Sorted, isIncluded: boolean): number {
  let low = 0;
  let high = sorted.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    const value = sorted[middle];
    if (value < x || (isIncluded && value === x)) low = middle + 1;
    else high = middle;
  }
  return low;
}

/** 0 to 100; a tie counts as half beaten. */
export function percentile(x: number, sorted: Sorted): number {
  if (sorted.length === 0) return 50;
  const { below, equal } = rankIn(x, sorted);
  return (100 * (below + equal / 2)) / sorted.length;
}

/** Where a value would lie if the sample followed the normal distribution: above 0 is good. */
export function normalScore(value: number, sorted: Sorted, better: CardPart['better']): number | null {
  if (sorted.length === 0) return null;
  const { below, equal } = rankIn(value, sorted);
  const score = inverseNormal((below + equal / 2 + 0.5) / (sorted.length + 1));
  return better === 'higher' ? score : -score;
}

/** Thirds don't add up exactly. */
const WEIGHT_TOLERANCE = 1e-9;

/** The weighted normal scores of each dimension's parts, null when less than half of its weight is known. */
export function rawScores(measures: CardMeasures, samples: ScoreReference['parts']): DimensionScores {
  return perDimension(({ parts }) => {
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

export function standardScores(measures: CardMeasures, { parts, scale }: ScoreReference): DimensionScores {
  return standardise(rawScores(measures, parts), scale);
}

function standardise(raw: DimensionScores, scale: ScoreReference['scale']): DimensionScores {
  return perDimension(({ id }) => {
    const score = raw[id];
    const spread = scale[id];
    return score === null || !spread ? null : (score - spread.mean) / spread.sd;
  });
}

/** The values that are known, from the lowest up. */
export function ascending(values: readonly (number | null)[]): Float64Array {
  return new Float64Array(values.filter(value => value !== null)).sort();
}

/** Other players' matches as a ruler for the player's own. */
export interface Ruler {
  score: (row: MeasuredRow) => DimensionScores;
  /** The ascending scores of the ruler's own matches. */
  lobby: Record<DimensionId, Sorted>;
}

/** Matches are scored against those of their own team size. */
export async function rulerOf(reference: readonly MeasuredRow[]): Promise<Ruler> {
  const byMode = new Map<number, ScoreReference>();
  const scores: DimensionScores[] = [];
  for (const mode of new Set(reference.map(row => row.mode))) {
    const matches = reference.filter(row => row.mode === mode).map(({ measures }) => measures);
    const { raw, ...modeReference } = await referenceOf(matches);
    byMode.set(mode, modeReference);
    for (const score of raw) scores.push(standardise(score, modeReference.scale));
  }
  return {
    score: ({ mode, measures }) => standardScores(measures, byMode.get(mode) ?? { parts: {}, scale: {} }),
    lobby: perDimension(({ id }) => ascending(scores.map(score => score[id]))),
  };
}

/** The reference that matches of one team size make, and their own scores before they are scaled. */
export async function referenceOf(
  matches: readonly CardMeasures[],
): Promise<ScoreReference & { raw: DimensionScores[] }> {
  const parts: ScoreReference['parts'] = {};
  for await (const { id } of inTurns(PARTS)) parts[id] = ascending(matches.map(measures => measures[id]));
  const raw: DimensionScores[] = [];
  for await (const measures of inTurns(matches)) raw.push(rawScores(measures, parts));
  const scale: ScoreReference['scale'] = {};
  for (const { id } of DIMENSIONS) {
    const known = raw.map(scores => scores[id]).filter(score => score !== null);
    if (known.length < 2) continue;
    const { mean, variance } = sampleOf(known);
    if (variance > 0) scale[id] = { mean, sd: Math.sqrt(variance) };
  }
  return { parts, scale, raw };
}
