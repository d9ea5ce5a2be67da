// Finding the touches around a moment.
import type { BallTouch, CounterKind, MatchTimeline } from '../timeline/timeline';
import type { Flight } from './flights';

/** Seconds: a touch may show this long after the flight that it ended. */
const FLIGHT_GRACE = 0.1;

/** Whether the touch is the first of a kickoff. */
export function isKickoffTouch({ kickoff }: MatchTimeline, frame: number): boolean {
  return kickoff[frame] === 1 || kickoff[frame - 1] === 1;
}

/** The player's first touch at a frame or at most some seconds after it. */
export function nextTouch(
  { time, touches }: MatchTimeline,
  player: number,
  frame: number,
  seconds: number,
): BallTouch | undefined {
  return touches.find(
    touch => touch.player === player && touch.frame >= frame && time[touch.frame] - time[frame] <= seconds,
  );
}

/** Whether one of these players touched the ball at most some seconds before or after a frame. */
export function isTouchedAround(
  { time, touches }: MatchTimeline,
  frame: number,
  seconds: number,
  isAsked: (player: number) => boolean,
): boolean {
  return touches.some(touch => isAsked(touch.player) && Math.abs(time[touch.frame] - time[frame]) <= seconds);
}

export function touchesIn({ time, touches }: MatchTimeline, { player, start, end }: Flight): BallTouch[] {
  return touches.filter(
    touch => touch.player === player && touch.frame >= start && time[touch.frame] - time[end] <= FLIGHT_GRACE,
  );
}

/** The touches for which the scoreboard counts a shot or a save at most some seconds later. */
export function creditedTouches(
  { time, touches, counterEvents }: MatchTimeline,
  kind: CounterKind,
  seconds: number,
): ReadonlySet<BallTouch> {
  const credited = new Set<BallTouch>();
  for (const event of counterEvents) {
    if (event.kind !== kind) continue;
    const touch = touches.findLast(({ player, frame }) => player === event.player && frame <= event.frame);
    if (touch && time[event.frame] - time[touch.frame] <= seconds) credited.add(touch);
  }
  return credited;
}
