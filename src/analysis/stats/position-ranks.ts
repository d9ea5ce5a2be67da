// How long each player was the last one back, the first one up, the nearest to the ball or the farthest from
// it, among the teammates on the field.

import { upfield } from '../../shared/field';
import { distance } from '../timeline/body-math';
import type { MatchTimeline, Team } from '../timeline/timeline';
import type { CountedPlay } from './counted-play';

/** Seconds per player. */
export interface PositionRanks {
  /** With a teammate on the field: only then is there anything to rank. */
  seconds: Float64Array;
  mostBack: Float64Array;
  mostForward: Float64Array;
  closestToBall: Float64Array;
  farthestFromBall: Float64Array;
}

/** uu: players this near to the foremost one share the rank. */
const RANK_TIE_UU = 1;

export function positionRanks(timeline: MatchTimeline, play: CountedPlay): PositionRanks {
  const perPlayer = () => new Float64Array(timeline.players.length);
  const ranks = {
    seconds: perPlayer(),
    mostBack: perPlayer(),
    mostForward: perPlayer(),
    closestToBall: perPlayer(),
    farthestFromBall: perPlayer(),
  };
  rankTeam(timeline, play, 0, ranks);
  rankTeam(timeline, play, 1, ranks);
  return ranks;
}

function rankTeam({ dt, players }: MatchTimeline, play: CountedPlay, team: Team, ranks: PositionRanks): void {
  const members = [...players.keys()].filter(player => players[player].team === team);
  if (members.length < 2) return;
  const { seconds, mostBack, mostForward, closestToBall, farthestFromBall } = ranks;
  // Who of them is on the field at one frame, how far up it, and how far from the ball.
  const who = new Int32Array(members.length);
  const up = new Float64Array(members.length);
  const away = new Float64Array(members.length);

  for (let i = 0; i < play.frames.length; i++) {
    const frame = play.frames[i];
    let count = 0;
    let back = Number.POSITIVE_INFINITY;
    let front = Number.NEGATIVE_INFINITY;
    let near = Number.POSITIVE_INFINITY;
    let far = Number.NEGATIVE_INFINITY;
    for (let k = 0; k < members.length; k++) {
      const car = players[members[k]];
      if (!car.present[frame]) continue;
      const y = upfield(team, car.y[frame]);
      const toBall = distance(car, play.ball, frame);
      if (y < back) back = y;
      if (y > front) front = y;
      if (toBall < near) near = toBall;
      if (toBall > far) far = toBall;
      who[count] = members[k];
      up[count] = y;
      away[count] = toBall;
      count++;
    }
    if (count < 2) continue;

    let atBack = 0;
    let atFront = 0;
    let atNear = 0;
    let atFar = 0;
    for (let k = 0; k < count; k++) {
      if (up[k] - back <= RANK_TIE_UU) atBack++;
      if (front - up[k] <= RANK_TIE_UU) atFront++;
      if (away[k] - near <= RANK_TIE_UU) atNear++;
      if (far - away[k] <= RANK_TIE_UU) atFar++;
    }
    const step = dt[frame];
    for (let k = 0; k < count; k++) {
      const player = who[k];
      seconds[player] += step;
      if (up[k] - back <= RANK_TIE_UU) mostBack[player] += step / atBack;
      if (front - up[k] <= RANK_TIE_UU) mostForward[player] += step / atFront;
      if (away[k] - near <= RANK_TIE_UU) closestToBall[player] += step / atNear;
      if (far - away[k] <= RANK_TIE_UU) farthestFromBall[player] += step / atFar;
    }
  }
}
