// Whose record of a match is whose: the player's own, the teammates' and the opponents'.
import type { MatchAnalysis } from '../match/match-analysis';
import type { TimeBasis } from '../stats/counted-play';
import type { PlayerMatchStats } from '../stats/match-stats';
import { withoutStandIns } from '../stats/stand-ins';

/** How the players of a match stand to the one who is followed through the matches. */
export interface MatchRoles {
  me: PlayerMatchStats;
  /** Without those who were hardly there. */
  teammates: PlayerMatchStats[];
  opponents: PlayerMatchStats[];
}

type Game = Pick<MatchAnalysis, 'meta' | 'players'>;

/** Undefined when it isn't known who of the match is "me". */
export function meIn({ meta, players }: Game): PlayerMatchStats | undefined {
  return players[meta.mePlayer ?? -1];
}

/** Null when it isn't known who of the match is "me". */
export function rolesOf(game: Game): MatchRoles | null {
  const me = meIn(game);
  if (!me) return null;
  const players = withoutStandIns(game.players);
  return {
    me,
    teammates: players.filter(player => player !== me && player.team === me.team),
    opponents: players.filter(player => player.team !== me.team),
  };
}

/** The player's record as measured over the whole match, or over live play where that was measured. */
export function inBase(player: PlayerMatchStats, basis: TimeBasis): PlayerMatchStats {
  return basis === 'live' && player.live ? { ...player, ...player.live } : player;
}
