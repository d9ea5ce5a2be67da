// Games played in one sitting.
import type { MatchMeta } from '../match/match-meta';
import { byTime } from '../reports/match-filter';

/** The longest break within a sitting, in ms. */
const SESSION_GAP = 30 * 60_000;

/** The games of each session, all oldest first. */
export function sessionsOf<Game extends { meta: Pick<MatchMeta, 'playedAt' | 'durationSeconds'> }>(
  games: readonly Game[],
): Game[][] {
  const sessions: Game[][] = [];
  let previousEnd = -Infinity;
  for (const game of [...games].sort(byTime)) {
    const { playedAt, durationSeconds } = game.meta;
    if (playedAt - previousEnd > SESSION_GAP) sessions.push([]);
    sessions[sessions.length - 1].push(game);
    previousEnd = playedAt + durationSeconds * 1000;
  }
  return sessions;
}
