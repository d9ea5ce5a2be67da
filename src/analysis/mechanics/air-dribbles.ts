// Air dribbles: touching the ball again and again in one flight.
import { counted, numberText } from '../../shared/wording';
import { distance } from '../timeline/body-math';
import type { BallTouch, MatchTimeline } from '../timeline/timeline';
import { type Flight, findFlights, inAir } from './flights';
import { IMPACT_FAILURES, IMPACT_RULE, impactFault, tellOutcome } from './impact';
import { type Attempt, mechanic } from './mechanic';
import { attemptOutcome, type Outcome } from './outcome';
import { isTouchedAround, touchesIn } from './touch-search';

/** uu that the flight gets up. */
const MIN_Z = 300;
/** Seconds from touch to touch. */
const TOUCH_GAP = 1.2;
/** Seconds that two touches alone are apart. */
const MIN_SPAN = 0.3;
/** uu from car to ball between the touches. */
const NEAR = 300;
/** uu: a ball below this has dropped to the floor. */
const FLOOR_Z = 130;
/** uu/s: a ball that moves no faster than this beside the car is under control. */
const CONTROLLED_SPEED = 700;
/** Seconds: another player's touch this near makes a touch a 50/50. */
const CONTESTED_TOUCH = 0.1;

type AirDribble = Outcome & {
  touches: number;
  duration: number;
  maxZ: number;
  launch: Flight['launch'];
};

export const airDribble = mechanic({
  id: 'P2',
  name: 'Air dribble',
  group: 'Air',
  impact: true,
  attempt:
    `A real air dribble: in one flight (from the floor or a wall) that gets ${numberText(MIN_Z)} uu up, ` +
    `you touch the ball three times or more while in the air (or twice, ${counted(MIN_SPAN, 'second')} or more ` +
    `apart), each at most ${counted(TOUCH_GAP, 'second')} after the last. Nobody else touches the ball in between, ` +
    `and no touch is a 50/50; between the touches the ball stays within ${numberText(NEAR)} uu of your ` +
    'car, never drops to the floor, and stays under control (you are boosting, or it moves with your car).',
  success: `${IMPACT_RULE} Judged from your first touch to your last.`,
  confidence: 'medium',
  confidenceNote:
    'Very soft touches barely change the ball, so they can be missed and a dribble can be split in two.',
  detect,
  failureModes: IMPACT_FAILURES,
  fault: dribble => impactFault(dribble),
  tell: ({ launch, touches, ...outcome }) => [
    tellOutcome(outcome),
    `${touches} air touches${launch === 'wall' ? ' from the wall' : ''}`,
  ],
});

function detect(timeline: MatchTimeline): Attempt<AirDribble>[] {
  return findFlights(timeline)
    .filter(({ launch, maxZ }) => launch !== 'unknown' && maxZ >= MIN_Z)
    .flatMap(flight =>
      touchChains(timeline, flight)
        .filter(chain => isDribble(timeline, chain))
        .map(chain => attemptOf(timeline, flight, chain)),
    );
}

/** The flight's touches, split where the player lost the ball in between. */
function touchChains(timeline: MatchTimeline, flight: Flight): BallTouch[][] {
  const { players } = timeline;
  const { player } = flight;
  const chains: BallTouch[][] = [[]];
  for (const touch of touchesIn(timeline, flight, timeline.touches)) {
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
    time[to] - time[from] <= TOUCH_GAP &&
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
    if (distance(car, ball, frame) > NEAR) return false;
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
  return time[chain[1].frame] - time[chain[0].frame] >= MIN_SPAN;
}

function attemptOf(
  timeline: MatchTimeline,
  { player, launch, maxZ }: Flight,
  chain: readonly BallTouch[],
): Attempt<AirDribble> {
  const { time } = timeline;
  const from = chain[0].frame;
  const to = chain.at(-1)!.frame;
  const outcome = attemptOutcome(timeline, player, from, to);
  return {
    player,
    frame: from,
    from,
    to,
    success: outcome.result === 'impact',
    confidence: 0.75,
    details: { ...outcome, touches: chain.length, duration: time[to] - time[from], maxZ, launch },
  };
}
