// The two sides of a match, as the player's and the other one where it is known who the player is.
import type { Team } from '../../analysis/timeline/timeline';

export const TEAM_COLOURS = ['Blue', 'Orange'] as const;

/** The player's side first. */
export function sidesOf(myTeam: Team | null): [Team, Team] {
  return myTeam === 1 ? [1, 0] : [0, 1];
}

/** The goals of blue and orange in that order. */
export function ownFirst(
  score: readonly [blue: number, orange: number],
  myTeam: Team | null,
): [own: number, other: number] {
  const [own, other] = sidesOf(myTeam);
  return [score[own], score[other]];
}

export function sideName(team: Team, myTeam: Team | null): string {
  if (myTeam === null) return TEAM_COLOURS[team];
  return team === myTeam ? 'Your team' : 'Opponents';
}
