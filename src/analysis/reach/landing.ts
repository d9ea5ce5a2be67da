// Where and when a car that flies is next on its wheels.
import { FIELD_HALF_X, FIELD_HALF_Y, GOAL_HALF_WIDTH, GOAL_HEIGHT } from '../../shared/field';
import { CAR_REST_Z } from './car-physics';
import type { CarState, Vector3 } from './car-state';
import { coastHeight, coastSpeed, fallTime } from './coasting';
import { turningTime } from './turning-in-air';

/** uu/s: a car that comes down slower goes on where its nose points. */
const ROLLING_SPEED = 100;

/** The car as it lands, on the floor or on a wall that is in its way, and the seconds until then. */
export function landingOf(car: CarState): readonly [t: number, landed: CarState] {
  const { floating, position, up, velocity } = car;
  const [x, y, z] = position;
  const [vx, vy, vz] = velocity;
  let t = fallTime(z, vz, floating);
  let roof: Vector3 = [0, 0, 1];
  const sideWall = wallTime(x, vx, FIELD_HALF_X);
  if (sideWall < t) {
    t = sideWall;
    roof = [-Math.sign(vx), 0, 0];
  }
  const backWall = wallTime(y, vy, FIELD_HALF_Y);
  const isGoal =
    Math.abs(x + vx * backWall) < GOAL_HALF_WIDTH && coastHeight(z, vz, floating, backWall) < GOAL_HEIGHT;
  if (backWall < t && !isGoal) {
    t = backWall;
    roof = [0, -Math.sign(vy), 0];
  }
  const turning = turningTime(up[0] * roof[0] + up[1] * roof[1] + up[2] * roof[2]);
  return [Math.max(t, turning), landed(car, t, roof)];
}

/** Until the car's wheels can touch the wall that it flies towards. */
function wallTime(position: number, speed: number, half: number): number {
  return Math.max(0, half - CAR_REST_Z - Math.sign(speed) * position) / Math.abs(speed);
}

function landed(car: CarState, t: number, up: Vector3): CarState {
  const { boost, floating, forward, position, velocity } = car;
  const [x, y, z] = position;
  const [vx, vy, vz] = velocity;
  const alongSurface = (a: number, b: number, c: number): Vector3 => [
    up[0] ? 0 : a,
    up[1] ? 0 : b,
    up[2] ? 0 : c,
  ];
  const rolling = alongSurface(vx, vy, coastSpeed(vz, floating, t));
  const nose = Math.hypot(...rolling) > ROLLING_SPEED ? rolling : alongSurface(...forward);
  const length = Math.hypot(...nose) || 1;
  return {
    position: [x + vx * t, y + vy * t, coastHeight(z, vz, floating, t)],
    velocity: rolling,
    forward: [nose[0] / length, nose[1] / length, nose[2] / length],
    up,
    boost,
    surface: up[2] ? 'ground' : 'wall',
    hold: 0,
    floating: 0,
    hasDodge: true,
  };
}
