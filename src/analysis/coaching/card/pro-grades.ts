// The letters that professionals would get in the player's lobbies of today.
import { modeText } from '../../../shared/wording';
import { lobbiesOf, type ReferenceRow } from './card-games';
import { DIMENSIONS, type DimensionId } from './card-parts';
import { gradeRows, type Letter, MIN_LETTER_GAMES } from './lobby-grades';
import { rulerOf } from './lobby-ruler';
import { PRO_CARD_SNAPSHOT } from './pro-card-snapshot';
import { gradeRankRows, rankScores, scaleOf } from './rank-grades';

export interface ProGrades {
  /** In the order of `DIMENSIONS`; `pct` is a percentile of the lobbies. */
  dimensions: { id: DimensionId; grade: Letter | '?'; pct: number | null }[];
  playerGames: number;
  players: number;
}

/** The one mode that professionals are measured in. */
const PRO_MODE = 3;
export const PROS_HIDDEN_REASON = 'Play ranked 3v3 to see where pros sit in your lobbies';

/** On a chart of games of one team size. */
export function prosHiddenReason(mode: number): string {
  return mode === PRO_MODE ? PROS_HIDDEN_REASON : `Pros are measured in 3v3, and this is ${modeText(mode)}`;
}

/** `standing` holds the lobbies by team size; null where too few professionals play any of them. */
export async function gradePros(
  standing: ReadonlyMap<number, readonly ReferenceRow[]>,
): Promise<ProGrades | null> {
  const pros = PRO_CARD_SNAPSHOT.rows.filter(({ mode }) => standing.has(mode));
  if (pros.length < MIN_LETTER_GAMES) return null;
  const grades = await gradeRows(pros, await rulerOf(lobbiesOf(standing)));
  const ranked = pros.map(row => ({ mode: row.mode, scores: rankScores(row) }));
  return {
    dimensions: DIMENSIONS.map(({ id }) => {
      const { grade, pct } = grades[id];
      return { id, grade: scaleOf(id) === 'ranks' ? gradeRankRows(ranked, id).grade : grade, pct };
    }),
    playerGames: pros.length,
    players: new Set(pros.map(({ player }) => player)).size,
  };
}
