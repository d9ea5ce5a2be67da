// Makes the matches of other players a ruler for the player's own.
import { inTurns } from '../../../shared/in-turns';
import { sampleOf } from '../statistics/tests-of-difference';
import {
  type CardMeasures,
  DIMENSIONS,
  type DimensionId,
  PARTS,
  type PartId,
  perDimension,
} from './card-parts';
import {
  type DimensionScores,
  type MeasuredRow,
  rawScore,
  type ScoreReference,
  type Sorted,
  standardScores,
} from './card-scores';

/** By team size, what each of the other players measured in a match. */
export type Lobbies = ReadonlyMap<number, Iterable<CardMeasures>>;

export interface Ruler {
  /** Places a match among those of its own team size. */
  score: (row: MeasuredRow) => DimensionScores;
  /** The scores of the lobbies' own matches, of all team sizes. */
  lobby: Record<DimensionId, Sorted>;
  averageOf: (part: PartId) => number | null;
}

export async function rulerOf(lobbies: Lobbies): Promise<Ruler> {
  const byMode = new Map<number, LobbyReference>();
  for (const [mode, matches] of lobbies) byMode.set(mode, await referenceOf(matches));
  const references = [...byMode.values()];
  const lobby = {} as Ruler['lobby'];
  for await (const { id } of inTurns(DIMENSIONS)) {
    lobby[id] = ascending(references.flatMap(({ scores }) => scores[id]));
  }
  return {
    score: ({ mode, measures }) => standardScores(measures, byMode.get(mode) ?? { parts: {}, scale: {} }),
    lobby,
    averageOf: part => averageOf(references.map(({ parts }) => parts[part] ?? [])),
  };
}

function averageOf(samples: readonly Sorted[]): number | null {
  let sum = 0;
  let count = 0;
  for (const sample of samples) {
    for (let index = 0; index < sample.length; index++) sum += sample[index];
    count += sample.length;
  }
  return count > 0 ? sum / count : null;
}

export interface LobbyReference extends ScoreReference {
  /** Those of its own matches, placed among themselves. */
  scores: Record<DimensionId, number[]>;
}

/** Of matches of one team size. A player can have met tens of thousands of others, so their numbers stay in lists. */
export async function referenceOf(matches: Iterable<CardMeasures>): Promise<LobbyReference> {
  const columns = Object.fromEntries(PARTS.map(({ id }) => [id, []])) as unknown as Record<PartId, number[]>;
  for await (const measures of inTurns(matches)) {
    for (const { id } of PARTS) columns[id].push(measures[id] ?? Number.NaN);
  }
  const parts: ScoreReference['parts'] = {};
  for await (const { id } of inTurns(PARTS)) parts[id] = ascending(columns[id]);
  const scale: ScoreReference['scale'] = {};
  const scores = perDimension((): number[] => []);
  for await (const dimension of inTurns(DIMENSIONS)) {
    const raw = columns.avgSpeed.flatMap(
      (_, match) => rawScore(dimension, id => columns[id][match], parts) ?? [],
    );
    const { mean = 0, variance = 0 } = raw.length > 0 ? sampleOf(raw) : {};
    if (variance === 0) continue;
    const sd = Math.sqrt(variance);
    scale[dimension.id] = { mean, sd };
    scores[dimension.id] = raw.map(score => (score - mean) / sd);
  }
  return { parts, scale, scores };
}

function ascending(values: readonly number[]): Sorted {
  return new Float64Array(values.filter(value => !Number.isNaN(value))).sort();
}
