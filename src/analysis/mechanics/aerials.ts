// Aerial hits: flying for a high ball.
import { distance } from '../timeline/body-math';
import type { MatchTimeline } from '../timeline/timeline';
import type { Attempt } from './attempt';
import type { Flight } from './flights';
import { AERIAL_BALL_Z, AERIAL_CAR_Z, AERIAL_REACH } from './mechanic-rules';
import { attemptOutcome, type Outcome } from './outcome';
import { isTouchedAround, touchesIn } from './touch-search';

/** Seconds from a hit off a wall to leaving the wall. */
const TAKEOFF_HIT = 0.3;

const MISSED: Outcome = { result: 'failed', beaten: 0, defenders: 0, payoff: 'missed' };

export function detectAerials(timeline: MatchTimeline, flights: readonly Flight[]): Attempt[] {
  const { time, ball, players } = timeline;
  return flights.flatMap(flight => {
    const { player, start, end, launch, maxZ } = flight;
    if (maxZ < AERIAL_CAR_Z) return [];
    const car = players[player];
    const isHigh = (frame: number) => car.z[frame] >= AERIAL_CAR_Z && ball.z[frame] >= AERIAL_BALL_Z;
    const hit = touchesIn(timeline, flight).find(touch => isHigh(touch.frame));
    const closest = hit ? null : closestFrame(timeline, flight, isHigh);
    const frame = hit?.frame ?? closest;
    if (frame === null) return [];
    const away = distance(car, ball, frame);
    if (!hit && away > AERIAL_REACH) return [];
    if (!hit && isAfterWallHit(timeline, flight, away)) return [];
    const outcome = hit ? attemptOutcome(timeline, player, frame, frame) : MISSED;
    return {
      id: 'P1',
      player,
      frame,
      from: start,
      to: end,
      success: outcome.result === 'impact',
      confidence: 0.85,
      details: {
        ...outcome,
        carZ: car.z[frame],
        ballZ: ball.z[frame],
        closest: hit ? null : away,
        launch,
        airtime: time[end] - time[start],
      },
    };
  });
}

/** Whether the player has just hit the ball off the wall, and it only gets away: that is no miss. */
function isAfterWallHit(timeline: MatchTimeline, { player, start, launch }: Flight, closest: number) {
  const { players, ball } = timeline;
  return (
    launch === 'wall' &&
    closest >= distance(players[player], ball, start) &&
    isTouchedAround(timeline, start, TAKEOFF_HIT, other => other === player)
  );
}

function closestFrame(
  { ball, players }: MatchTimeline,
  { player, start, end }: Flight,
  isHigh: (frame: number) => boolean,
): number | null {
  let closest: number | null = null;
  let least = Number.POSITIVE_INFINITY;
  for (let frame = start; frame <= end; frame++) {
    if (!isHigh(frame)) continue;
    const away = distance(players[player], ball, frame);
    if (away >= least) continue;
    least = away;
    closest = frame;
  }
  return closest;
}
