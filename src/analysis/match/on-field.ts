// Who was there for a goal: players come late, leave early and lose their connection.
import { membersOf } from '../timeline/teams';
import type { Team } from '../timeline/timeline';
import { type GoalEvent, playStart } from './goal-factors';
import { type MatchTrack, sampleAt } from './match-track';

/** The side's players who were on the field in the play that ended in a goal and hadn't left by the shot. */
export function onField(track: MatchTrack, team: Team, goal: GoalEvent, shotT: number): number[] {
  const members = membersOf(track.players, team);
  const staying = members.filter(player => !hasLeft(track, player, shotT));
  const from = playStart(track, goal);
  const playing = staying.filter(player => isPresent(track, player, from, goal.t));
  // Somebody of the side has to answer for the goal.
  return [playing, staying, members].find(({ length }) => length > 0) ?? [];
}

/** Gone for good, while the match went on. Off the field at its very end is only demolished. */
function hasLeft(track: MatchTrack, player: number, t: number): boolean {
  return track.kickoffs.some(kickoff => kickoff > t) && !isPresent(track, player, t, track.duration);
}

function isPresent(track: MatchTrack, player: number, from: number, to: number): boolean {
  return track.cars[player].alive.subarray(sampleAt(track, from), sampleAt(track, to) + 1).includes(1);
}
