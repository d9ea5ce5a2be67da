// Grades a player's matches by the ranks whose typical match they come up to.
import { clamp, sum } from '../../../shared/numbers';
import { sampleOf } from '../statistics/tests-of-difference';
import type { DimensionId, PartId } from './card-parts';
import { type DimensionScores, type MeasuredRow, standardScores } from './card-scores';
import { BOUND_Z, LETTERS, type Letter, MIN_LETTER_GAMES } from './lobby-grades';
import { RATING_CALIBRATION, type RankAnchors } from './rating-calibration';

/** What a dimension is graded against: the player's own lobbies, or ranked players. */
export type Scale = 'lobby' | 'ranks';

/** Positions run from 0 to 6: 2 is a typical Gold match, 3 about Diamond, 4 Grand Champion, 5 SSL. */
const POSITION_MAX = 6;

/** All but `games` are null while the grade is "?". */
export interface RankGrade {
  grade: Letter | '?';
  /** The position of the player's average match, and its range. */
  d: number | null;
  lo: number | null;
  hi: number | null;
  /** The matches that counted. */
  games: number;
}

/** The team sizes with ranked players to compare with. */
export const RANK_MODES: readonly number[] = Object.keys(RATING_CALIBRATION.modes).map(Number);

export function scaleOf(dimension: DimensionId): Scale {
  return RANK_MODES.some(mode => anchorsOf(mode, dimension)) ? 'ranks' : 'lobby';
}

/** Whether a part counts towards its dimension's letter. */
export function gradedPart(scale: Scale, part: PartId): boolean {
  return scale === 'lobby' || RANK_MODES.some(mode => RATING_CALIBRATION.modes[mode]?.parts[part]?.length);
}

/** Null for the dimensions that aren't rated by rank, and for team sizes without ranked players. */
export function rankScores({ mode, measures }: MeasuredRow): DimensionScores {
  return standardScores(measures, RATING_CALIBRATION.modes[mode] ?? { parts: {}, scale: {} });
}

export function rankPosition(score: number, { G, mid, C, S }: RankAnchors): number {
  const knots = [G - 0.5, G, mid, C, S];
  // The outer segments go on beyond their ends.
  const upper = clamp(knots.filter(knot => knot < score).length, 1, knots.length - 1);
  const position = upper + (score - knots[upper - 1]) / (knots[upper] - knots[upper - 1]);
  return clamp(position, 0, POSITION_MAX);
}

export function positionBand(position: number): Letter {
  const steps = clamp(Math.floor(position), 0, LETTERS.length - 1);
  return LETTERS[LETTERS.length - 1 - steps];
}

/** A range that isn't clearly above about Diamond or below Gold reads C. */
export function rankLetter(lo: number, hi: number): Letter {
  if (lo >= 3) return positionBand(lo);
  return hi < 2 ? positionBand(hi) : 'C';
}

/** The scores of each team size are placed among its own ranks before they are averaged. */
export function gradeRankScores(
  byMode: readonly { mode: number; scores: readonly number[] }[],
  dimension: DimensionId,
): RankGrade {
  const placed = byMode.flatMap(({ mode, scores }) => {
    const anchors = anchorsOf(mode, dimension);
    if (!anchors || scores.length < 2) return [];
    const { n, mean, variance } = sampleOf(scores);
    const half = BOUND_Z * Math.sqrt(variance / n);
    const [lo, d, hi] = [mean - half, mean, mean + half].map(score => rankPosition(score, anchors));
    return [{ n, lo, d, hi }];
  });
  const games = sum(placed.map(({ n }) => n));
  if (games < MIN_LETTER_GAMES) return { grade: '?', d: null, lo: null, hi: null, games };
  const average = (end: 'lo' | 'd' | 'hi') => sum(placed.map(mode => mode[end] * mode.n)) / games;
  const [lo, hi] = [average('lo'), average('hi')];
  return { grade: rankLetter(lo, hi), d: average('d'), lo, hi, games };
}

/** One match by the scores of `rankScores`. */
export interface RankedRow {
  /** Team size. */
  mode: number;
  scores: DimensionScores;
}

export function gradeRankRows(rows: readonly RankedRow[], dimension: DimensionId): RankGrade {
  const byMode = RANK_MODES.map(mode => ({
    mode,
    scores: rows
      .filter(row => row.mode === mode)
      .map(({ scores }) => scores[dimension])
      .filter(score => score !== null),
  }));
  return gradeRankScores(byMode, dimension);
}

function anchorsOf(mode: number, dimension: DimensionId): RankAnchors | undefined {
  return RATING_CALIBRATION.modes[mode]?.anchors[dimension];
}
