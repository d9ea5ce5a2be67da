// How long each player was the last one back, the first one up, the nearest to the ball or the farthest from
// it, among the teammates on the field.
import { upfield } from '../../shared/field';
import { distance } from '../timeline/body-math';
import { membersOf } from '../timeline/teams';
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
  const members = membersOf(players, team);
  if (members.length < 2) return;
  // Who of them is on the field at one frame, and where: each measure is lowest for the foremost in its rank.
  const who = new Int32Array(members.length);
  const back = new Float64Array(members.length);
  const forward = new Float64Array(members.length);
  const near = new Float64Array(members.length);
  const far = new Float64Array(members.length);

  for (let i = 0; i < play.frames.length; i++) {
    const frame = play.frames[i];
    let count = 0;
    for (let k = 0; k < members.length; k++) {
      const car = players[members[k]];
      if (!car.present[frame]) continue;
      who[count] = members[k];
      back[count] = upfield(team, car.y[frame]);
      forward[count] = -back[count];
      near[count] = distance(car, play.ball, frame);
      far[count] = -near[count];
      count++;
    }
    if (count < 2) continue;
    const step = dt[frame];
    for (let k = 0; k < count; k++) ranks.seconds[who[k]] += step;
    creditLowest(back, who, count, step, ranks.mostBack);
    creditLowest(forward, who, count, step, ranks.mostForward);
    creditLowest(near, who, count, step, ranks.closestToBall);
    creditLowest(far, who, count, step, ranks.farthestFromBall);
  }
}

/** Shares a step's time among the players with the lowest value. */
function creditLowest(
  values: Float64Array,
  who: Int32Array,
  count: number,
  step: number,
  seconds: Float64Array,
): void {
  let lowest = values[0];
  for (let k = 1; k < count; k++) if (values[k] < lowest) lowest = values[k];
  let tied = 0;
  for (let k = 0; k < count; k++) if (values[k] - lowest <= RANK_TIE_UU) tied++;
  for (let k = 0; k < count; k++) if (values[k] - lowest <= RANK_TIE_UU) seconds[who[k]] += step / tied;
}
