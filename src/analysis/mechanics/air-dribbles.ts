// Air dribbles: touching the ball again and again in one flight.
import { distance } from '../timeline/body-math';
import type { BallTouch, MatchTimeline } from '../timeline/timeline';
import type { Attempt } from './attempt';
import { type Flight, inAir } from './flights';
import { AIR_DRIBBLE_GAP, AIR_DRIBBLE_MIN_SPAN, AIR_DRIBBLE_MIN_Z, AIR_DRIBBLE_NEAR } from './mechanic-rules';
import { attemptOutcome } from './outcome';
import { isTouchedAround, touchesIn } from './touch-search';

/** uu: a ball below this has dropped to the floor. */
const FLOOR_Z = 130;
/** uu/s: a ball that moves no faster than this beside the car is under control. */
const CONTROLLED_SPEED = 700;
/** Seconds: another player's touch this near makes a touch a 50/50. */
const CONTESTED_TOUCH = 0.1;

export function detectAirDribbles(timeline: MatchTimeline, flights: readonly Flight[]): Attempt[] {
  return flights
    .filter(({ launch, maxZ }) => launch !== 'unknown' && maxZ >= AIR_DRIBBLE_MIN_Z)
    .flatMap(flight =>
      touchChains(timeline, flight)
        .filter(chain => isDribble(timeline, chain))
        .map(chain => airDribble(timeline, flight, chain)),
    );
}

/** The flight's touches, split where the player lost the ball in between. */
function touchChains(timeline: MatchTimeline, flight: Flight): BallTouch[][] {
  const { players } = timeline;
  const { player } = flight;
  const chains: BallTouch[][] = [[]];
  for (const touch of touchesIn(timeline, flight)) {
    if (!inAir(players[player], touch.frame)) continue;
    if (isTouchedAround(timeline, touch.frame, CONTESTED_TOUCH, other => other !== player)) {
      chains.push([]);
      continue;
    }
    const last = chains.at(-1)!.at(-1);
    if (last && !isKept(timeline, last, touch)) chains.push([]);
    chains.at(-1)!.push(touch);
  }
  return chains;
}

/** Whether the player kept the ball between two touches. */
function isKept(
  timeline: MatchTimeline,
  { player, frame: from }: BallTouch,
  { frame: to }: BallTouch,
): boolean {
  const { time, touches } = timeline;
  const isAnothers = (touch: BallTouch) => touch.player !== player && touch.frame > from && touch.frame <= to;
  return (
    time[to] - time[from] <= AIR_DRIBBLE_GAP &&
    !touches.some(isAnothers) &&
    isControlled(timeline, player, from, to)
  );
}

/** Whether the ball stays beside the car, off the floor, and moves with a car that doesn't boost after it. */
function isControlled({ ball, players }: MatchTimeline, player: number, from: number, to: number): boolean {
  const car = players[player];
  let boosted = false;
  let fastest = 0;
  for (let frame = from; frame <= to; frame++) {
    if (!ball.present[frame]) continue;
    if (ball.z[frame] < FLOOR_Z) return false;
    if (car.boosting[frame]) boosted = true;
    // While the car's last sample is repeated, the ball seems to run away from it.
    const last = frame - 1;
    const isRepeated =
      car.x[frame] === car.x[last] && car.y[frame] === car.y[last] && car.z[frame] === car.z[last];
    if (isRepeated) continue;
    if (distance(car, ball, frame) > AIR_DRIBBLE_NEAR) return false;
    if (frame === from || frame === to) continue;
    fastest = Math.max(
      fastest,
      Math.hypot(
        ball.vx[frame] - car.vx[frame],
        ball.vy[frame] - car.vy[frame],
        ball.vz[frame] - car.vz[frame],
      ),
    );
  }
  return boosted || fastest <= CONTROLLED_SPEED;
}

function isDribble({ time }: MatchTimeline, chain: readonly BallTouch[]): boolean {
  if (chain.length !== 2) return chain.length > 2;
  return time[chain[1].frame] - time[chain[0].frame] >= AIR_DRIBBLE_MIN_SPAN;
}

function airDribble(timeline: MatchTimeline, { player, launch, maxZ }: Flight, chain: BallTouch[]): Attempt {
  const { time } = timeline;
  const from = chain[0].frame;
  const to = chain.at(-1)!.frame;
  const outcome = attemptOutcome(timeline, player, from, to);
  return {
    id: 'P2',
    player,
    frame: from,
    from,
    to,
    success: outcome.result === 'impact',
    confidence: 0.75,
    details: { ...outcome, touches: chain.length, duration: time[to] - time[from], maxZ, launch },
  };
}
