// How a car rises and falls that nothing pushes. `floating` says for how long a dodge still keeps it from falling.
import { GRAVITY } from '../../shared/field';
import { CAR_REST_Z, DODGE_FLOAT_TIME, DODGE_RISE_TIME } from './car-physics';

/** The height after `t` seconds, as if there were no floor. */
export function coastHeight(z: number, vz: number, floating: number, t: number): number {
  const falling = Math.max(0, t - floating);
  return z + vz * Math.min(t, riseTime(floating)) - (GRAVITY / 2) * falling * falling;
}

/** How fast the car rises after `t` seconds in the air. */
export function coastSpeed(vz: number, floating: number, t: number): number {
  return (t < riseTime(floating) ? vz : 0) - GRAVITY * Math.max(0, t - floating);
}

export function fallTime(z: number, vz: number, floating: number): number {
  const speed = floating > 0 ? 0 : vz;
  const height = Math.max(0, coastHeight(z, vz, floating, floating) - CAR_REST_Z);
  return floating + (speed + Math.sqrt(speed * speed + 2 * GRAVITY * height)) / GRAVITY;
}

/** For how long the car goes on rising: a dodge soon ends that. */
function riseTime(floating: number): number {
  return floating > 0 ? Math.max(0, floating - DODGE_FLOAT_TIME + DODGE_RISE_TIME) : Number.POSITIVE_INFINITY;
}
