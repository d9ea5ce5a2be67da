// What a dodge adds to a car's speed. `v` is the speed at which the car moves the way its nose points.
import { MAX_CAR_SPEED } from '../../shared/field';
import { DODGE_BACK_SCALE_MAX, DODGE_BACK_SCALE_X, DODGE_IMPULSE, DODGE_SIDE_SCALE_MAX } from './car-physics';

/** uu/s: a slower car can't dodge against its motion, only backwards. */
const MOVING_SPEED = 100;

/** Along the nose, for the part of the dodge's direction that points there. */
export function forwardImpulse(v: number, part: number): number {
  const isBackward = Math.abs(v) < MOVING_SPEED ? part < 0 : part >= 0 !== v > 0;
  return DODGE_IMPULSE * part * (isBackward ? DODGE_BACK_SCALE_X * scale(v, DODGE_BACK_SCALE_MAX) : 1);
}

export function sideImpulse(v: number, part: number): number {
  return DODGE_IMPULSE * part * scale(v, DODGE_SIDE_SCALE_MAX);
}

function scale(v: number, atMaxSpeed: number): number {
  return 1 + (atMaxSpeed - 1) * Math.min(1, Math.abs(v) / MAX_CAR_SPEED);
}
