// Where a hit sends the ball: its speed before and after, and its flight to a goal line.
import {
  BALL_RADIUS,
  CEILING_Z,
  FIELD_HALF_X,
  FIELD_HALF_Y,
  GOAL_HALF_WIDTH,
  GOAL_HEIGHT,
  GRAVITY,
  RESTITUTION,
  upfield,
} from '../../shared/field';
import { speed } from '../timeline/body-math';
import { otherTeam } from '../timeline/teams';
import type { MatchTimeline, Team } from '../timeline/timeline';

/** uu/s: a ball that meets the floor no faster rolls on. */
const ROLL_VZ = 50;
/** Seconds */
const STEP = 1 / 60;
/** The part of its speed that the ball keeps in a step, losing 3 % in a second. */
const DRAG_STEP = (1 - 0.03) ** STEP;

/** Seconds before a touch in which the ball was last seen untouched. */
const BEFORE_TOUCH = 0.2;
/** Seconds until a hit ball has reached its speed. */
const HIT_WINDOW = 0.15;

/** Where the ball will cross a goal line, if no car, corner or goal frame is in its way. */
export interface GoalCrossing {
  /** Seconds until then. */
  t: number;
  x: number;
  z: number;
  /** Between the posts and under the bar. */
  onTarget: boolean;
}

/** Undefined when the ball doesn't reach the team's goal line within `horizon` seconds, or meets a side wall before. */
export function goalCrossing(
  { ball }: MatchTimeline,
  frame: number,
  defenders: Team,
  horizon: number,
): GoalCrossing | undefined {
  let x = ball.x[frame];
  let z = ball.z[frame];
  let vx = ball.vx[frame];
  let vz = ball.vz[frame];
  // The attackers' view, in which the goal is ahead.
  let y = upfield(otherTeam(defenders), ball.y[frame]);
  let vy = upfield(otherTeam(defenders), ball.vy[frame]);
  if (vy <= 0) return undefined;
  for (let t = 0; t <= horizon; t += STEP) {
    if (y >= FIELD_HALF_Y) {
      return { t, x, z, onTarget: Math.abs(x) < GOAL_HALF_WIDTH && z < GOAL_HEIGHT };
    }
    if (Math.abs(x) > FIELD_HALF_X - BALL_RADIUS) return undefined;
    x += vx * STEP;
    y += vy * STEP;
    vx *= DRAG_STEP;
    vy *= DRAG_STEP;
    vz = vz * DRAG_STEP - GRAVITY * STEP;
    z += vz * STEP;
    if (z < BALL_RADIUS) {
      z = BALL_RADIUS;
      vz = vz < -ROLL_VZ ? -vz * RESTITUTION : 0;
    } else if (z > CEILING_Z - BALL_RADIUS) {
      z = CEILING_Z - BALL_RADIUS;
      vz = -Math.abs(vz) * RESTITUTION;
    }
  }
}

/** The last frame that shows the ball as it was before a touch. */
export function frameBeforeTouch({ time, ball }: MatchTimeline, touch: number): number {
  for (let frame = touch - 1; frame >= 0 && time[touch] - time[frame] <= BEFORE_TOUCH; frame--) {
    if (ball.present[frame]) return frame;
  }
  return touch;
}

/** The highest speed of the ball within `seconds` of live play. */
export function ballSpeedAfter(
  { time, live, ball, frameCount }: MatchTimeline,
  from: number,
  seconds = HIT_WINDOW,
) {
  let fastest = speed(ball, from);
  for (
    let frame = from + 1;
    frame < frameCount && live[frame] && time[frame] - time[from] <= seconds;
    frame++
  ) {
    fastest = Math.max(fastest, speed(ball, frame));
  }
  return fastest;
}
