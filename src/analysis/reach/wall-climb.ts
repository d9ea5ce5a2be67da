// How soon a car gets to a point high on a wall: it drives to the wall's foot and straight up.
import {
  BOOST_BURN_PER_SECOND,
  FIELD_HALF_X,
  FIELD_HALF_Y,
  GOAL_HALF_WIDTH,
  GOAL_HEIGHT,
  GRAVITY,
  MAX_CAR_SPEED,
} from '../../shared/field';
import { BALL_CONTACT, BOOST_ACCEL_GROUND, CAR_REST_Z } from './car-physics';
import { driveTime } from './driving';
import { drive, type Run, throttleAccel } from './driving-speed';
import type { Landing } from './landing';

/** uu from a wall within which a point is on it. */
const WALL_BAND = 200;
/** uu: what is lower can be touched from the floor. */
const MIN_HEIGHT = 120;
/** uu from a wall to where a car begins to climb it. */
const FOOT_INSET = 60;
/** Seconds */
const STEP = 1 / 120;
const LONGEST_CLIMB = 8;

const run: Run = { t: 0, v: 0, boost: 0 };

/** From where the car lands. `Infinity` for points that aren't on a wall, or take longer than `limit`. */
export function climbTime(landing: Landing, x: number, y: number, z: number, limit: number): number {
  const isOnSide = Math.abs(x) > FIELD_HALF_X - WALL_BAND;
  const isInGoal = Math.abs(x) <= GOAL_HALF_WIDTH && z <= GOAL_HEIGHT;
  const isOnBack = Math.abs(y) > FIELD_HALF_Y - WALL_BAND && !isInGoal;
  if ((!isOnSide && !isOnBack) || z - BALL_CONTACT <= MIN_HEIGHT) return Number.POSITIVE_INFINITY;
  const footX = isOnSide ? Math.sign(x) * (FIELD_HALF_X - FOOT_INSET) : x;
  const footY = isOnBack ? Math.sign(y) * (FIELD_HALF_Y - FOOT_INSET) : y;
  const left = limit - landing.t;
  const driving = driveTime(landing, footX, footY, 0, left);
  if (driving >= left) return Number.POSITIVE_INFINITY;
  // The car gets there as fast as on a straight way of the same length.
  run.t = 0;
  run.v = Math.max(0, landing.v);
  run.boost = landing.boost;
  drive(run, Math.hypot(footX - landing.x, footY - landing.y));
  run.boost = Math.max(0, landing.boost - run.t * BOOST_BURN_PER_SECOND);
  run.t = 0;
  climb(run, z - CAR_REST_Z - BALL_CONTACT);
  return landing.t + driving + run.t;
}

function climb(run: Run, height: number): void {
  let left = height;
  while (left > 0) {
    const isBoosting = run.boost > 0 && run.v < MAX_CAR_SPEED;
    const accel = throttleAccel(run.v) + (isBoosting ? BOOST_ACCEL_GROUND : 0) - GRAVITY;
    const v = Math.min(MAX_CAR_SPEED, run.v + accel * STEP);
    if (v <= 0 || run.t > LONGEST_CLIMB) {
      run.t = Number.POSITIVE_INFINITY;
      return;
    }
    const climbed = ((run.v + v) / 2) * STEP;
    run.t += Math.min(1, left / climbed) * STEP;
    run.v = v;
    if (isBoosting) run.boost -= STEP * BOOST_BURN_PER_SECOND;
    left -= climbed;
  }
}
