// Who plays for a team, and against whom.
import type { Team } from './timeline';

export function isTeam(value: unknown): value is Team {
  return value === 0 || value === 1;
}

export function otherTeam(team: Team): Team {
  return team === 0 ? 1 : 0;
}

/** The indices of the team's players. */
export function membersOf(players: readonly { team: Team }[], team: Team): number[] {
  return [...players.keys()].filter(player => players[player].team === team);
}
