// One score per dimension for a player's match: how its measures stand among those of other players.
import { inverseNormal } from '../statistics/distributions';
import {
  type CardMeasures,
  type CardPart,
  type Dimension,
  type DimensionId,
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
function rankIn(x: number, sorted: Sorted): { below: number; equal: number } {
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

/** The weighted normal scores of a dimension's parts; null when less than half of its weight is known. */
export function rawScore(
  { parts }: Dimension,
  measured: (part: PartId) => number | null,
  samples: ScoreReference['parts'],
): number | null {
  let sum = 0;
  let covered = 0;
  for (const { id, better, weight } of parts) {
    const value = measured(id);
    const score =
      value === null || Number.isNaN(value) ? null : normalScore(value, samples[id] ?? [], better);
    if (score === null) continue;
    sum += weight * score;
    covered += weight;
  }
  return covered >= 0.5 - WEIGHT_TOLERANCE ? sum / covered : null;
}

export function standardScores(measures: CardMeasures, { parts, scale }: ScoreReference): DimensionScores {
  return perDimension(dimension => {
    const spread = scale[dimension.id];
    const score = spread ? rawScore(dimension, id => measures[id], parts) : null;
    return score === null || !spread ? null : (score - spread.mean) / spread.sd;
  });
}
