// One ruler for all games of a team size, however old: the player's lobbies of today, and for speed the ranks.
import { type DimensionId, perDimension } from '../card/card-parts';
import { type DimensionScores, type MeasuredRow, percentile } from '../card/card-scores';
import { gradePercentiles, type Letter } from '../card/lobby-grades';
import { type Ruler, rulerOf } from '../card/lobby-ruler';
import { PRO_CARD_SNAPSHOT } from '../card/pro-card-snapshot';
import { gradeRankScores, rankScores, scaleOf } from '../card/rank-grades';
import type { HistoryRow } from '../history-row';
import { standingReference } from './history-games';

export interface ModeRuler {
  mode: number;
  /** The players of today's lobbies, 0 where they are too few to compare with. */
  playerGames: number;
  score: (row: MeasuredRow) => DimensionScores;
  lobby: Ruler['lobby'];
}

export async function modeRuler(rows: readonly HistoryRow[], mode: number): Promise<ModeRuler> {
  const reference = standingReference(rows, mode) ?? [];
  const { score, lobby } = await rulerOf(new Map([[mode, reference]]));
  return {
    mode,
    playerGames: reference.length,
    score: row => {
      const scores = score(row);
      const ranked = rankScores(row);
      return perDimension(({ id }) => (scaleOf(id) === 'ranks' ? ranked : scores)[id]);
    },
    lobby,
  };
}

export interface GradedGames {
  grade: Letter | '?';
  /** A percentile of the lobby or a position among the ranks; null without a letter. */
  value: number | null;
  games: number;
}

/** What a game adds to a grade: its percentile of the lobby, or on the ranks scale its score. */
export function placeOf(score: number, dimension: DimensionId, { lobby }: ModeRuler): number {
  return scaleOf(dimension) === 'ranks' ? score : percentile(score, lobby[dimension]);
}

export function gradePlaces(
  places: readonly number[],
  dimension: DimensionId,
  { mode }: ModeRuler,
): GradedGames {
  const games = places.length;
  if (scaleOf(dimension) === 'ranks') {
    const { grade, d } = gradeRankScores([{ mode, scores: places }], dimension);
    return { grade, value: d, games };
  }
  const { grade, pct } = gradePercentiles(places);
  return { grade, value: pct, games };
}

/** Where professionals stand on this ruler. */
export function prosValue(dimension: DimensionId, ruler: ModeRuler): number | null {
  if (ruler.playerGames === 0) return null;
  const pros = PRO_CARD_SNAPSHOT.rows.filter(({ mode }) => mode === ruler.mode);
  const scores = pros.map(row => ruler.score(row)[dimension]).filter(score => score !== null);
  const places = scores.map(score => placeOf(score, dimension, ruler));
  return gradePlaces(places, dimension, ruler).value;
}
