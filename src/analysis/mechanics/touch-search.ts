// Finding the touches around a moment.
import type { BallTouch, CounterKind, MatchTimeline } from '../timeline/timeline';
import type { Flight } from './flights';

/** Seconds: a touch may show this long after the flight that it ended. */
const FLIGHT_GRACE = 0.1;
/** Seconds around a flip reset in which a touch is the one that gave it. */
export const RESET_CONTACT = 0.15;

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

/**
 * Every time that the player met the ball. A flip reset is wheels on the ball, which may hardly move it; a touch right
 * after it is the same contact.
 */
export function contactsOf({ time, touches, dodgeResets }: MatchTimeline, player: number): BallTouch[] {
  const own = touches.filter(touch => touch.player === player);
  const resets = (dodgeResets ?? []).filter(
    reset =>
      reset.player === player &&
      reset.source === 'ball' &&
      reset.live &&
      !own.some(touch => Math.abs(time[touch.frame] - reset.time) <= RESET_CONTACT),
  );
  if (resets.length === 0) return own;
  return [...own, ...resets.map(({ frame }) => ({ frame, player }))].sort((a, b) => a.frame - b.frame);
}

/** Those of the player's touches that belong to the flight. */
export function touchesIn(
  { time }: MatchTimeline,
  { player, start, end }: Flight,
  touches: readonly BallTouch[],
): BallTouch[] {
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
