// How long each player was the last one back, the first one up, the nearest to the ball or the farthest from
// it, among the teammates on the field.

import { upfield } from '../../shared/field';
import { distance } from '../timeline/body-math';
import type { MatchTimeline } from '../timeline/timeline';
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
  const { frameCount, dt, players } = timeline;
  const perPlayer = () => new Float64Array(players.length);
  const ranks: PositionRanks = {
    seconds: perPlayer(),
    mostBack: perPlayer(),
    mostForward: perPlayer(),
    closestToBall: perPlayer(),
    farthestFromBall: perPlayer(),
  };
  // The team's players on the field at one frame: who, how far up the field, how far from the ball.
  const who = new Int32Array(players.length);
  const up = perPlayer();
  const away = perPlayer();

  for (const team of [0, 1]) {
    const members = [...players.keys()].filter(player => players[player].team === team);
    if (members.length < 2) continue;
    for (let frame = 0; frame < frameCount; frame++) {
      if (!play.counted[frame]) continue;
      let count = 0;
      for (let k = 0; k < members.length; k++) {
        const car = players[members[k]];
        if (!car.present[frame]) continue;
        who[count] = members[k];
        up[count] = upfield(team, car.y[frame]);
        away[count] = distance(car, play.ball, frame);
        count++;
      }
      if (count < 2) continue;
      const step = dt[frame];
      for (let k = 0; k < count; k++) ranks.seconds[who[k]] += step;
      creditExtreme(ranks.mostBack, step, -1, up, who, count);
      creditExtreme(ranks.mostForward, step, 1, up, who, count);
      creditExtreme(ranks.closestToBall, step, -1, away, who, count);
      creditExtreme(ranks.farthestFromBall, step, 1, away, who, count);
    }
  }
  return ranks;
}

/** Splits the step among the players with the greatest value (`sign` 1) or the smallest (-1). */
function creditExtreme(
  credit: Float64Array,
  step: number,
  sign: 1 | -1,
  values: Float64Array,
  who: Int32Array,
  count: number,
): void {
  let extreme = Number.NEGATIVE_INFINITY;
  for (let k = 0; k < count; k++) extreme = Math.max(extreme, sign * values[k]);
  let tied = 0;
  for (let k = 0; k < count; k++) if (extreme - sign * values[k] <= RANK_TIE_UU) tied++;
  for (let k = 0; k < count; k++)
    if (extreme - sign * values[k] <= RANK_TIE_UU) credit[who[k]] += step / tied;
}
