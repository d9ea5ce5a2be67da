// Who goes for the ball, who supports and who is the last one back, at every moment of live play.
import { upfield } from '../../shared/field';
import { distance } from '../timeline/body-math';
import { membersOf } from '../timeline/teams';
import type { MatchTimeline, Team } from '../timeline/timeline';

const FIRST_MAN = 1;
export const SUPPORT = 2;

/** Per player and frame. There are no roles without a teammate on the field, nor while the ball is dead. */
export interface TeamRoles {
  /** `FIRST_MAN`, `SUPPORT` or 0. */
  role: Uint8Array[];
  /** 1 for the last man, who can have either role. */
  lastMan: Uint8Array[];
}

export function teamRoles(timeline: MatchTimeline): TeamRoles {
  const perPlayer = () => timeline.players.map(() => new Uint8Array(timeline.frameCount));
  const roles = { role: perPlayer(), lastMan: perPlayer() };
  assignRoles(timeline, 0, roles);
  assignRoles(timeline, 1, roles);
  return roles;
}

function assignRoles({ frameCount, live, ball, players }: MatchTimeline, team: Team, roles: TeamRoles): void {
  const members = membersOf(players, team);
  if (members.length < 2) return;
  for (let frame = 0; frame < frameCount; frame++) {
    if (!live[frame]) continue;
    let present = 0;
    let first = -1;
    let firstAway = 0;
    let last = -1;
    let lastAway = 0;
    let lastY = 0;
    for (let k = 0; k < members.length; k++) {
      const player = members[k];
      const car = players[player];
      if (!car.present[frame]) continue;
      present++;
      const away = distance(car, ball, frame);
      const y = upfield(team, car.y[frame]);
      if (first < 0 || away < firstAway) {
        first = player;
        firstAway = away;
      }
      if (last < 0 || y < lastY || (y === lastY && away > lastAway)) {
        last = player;
        lastY = y;
        lastAway = away;
      }
    }
    if (present < 2) continue;
    for (let k = 0; k < members.length; k++) {
      if (players[members[k]].present[frame]) roles.role[members[k]][frame] = SUPPORT;
    }
    roles.role[first][frame] = FIRST_MAN;
    roles.lastMan[last][frame] = 1;
  }
}
