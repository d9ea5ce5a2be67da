// How long a car takes to turn its body in the air, from rest to rest. Angles in radians.
import { AIR_ANGULAR_MAX, AIR_PITCH_ACCEL, AIR_ROLL_ACCEL, AIR_ROLL_DAMPING } from './car-physics';
import type { Vector3 } from './car-state';

const HALVINGS = 60;
/** The rate at which damping would eat up all of the roll's acceleration. */
const ROLL_LIMIT = AIR_ROLL_ACCEL / AIR_ROLL_DAMPING;

/** Turns about the car's side axis, up to the highest rate that the game allows. */
export function pitchTime(angle: number): number {
  return angle <= AIR_ANGULAR_MAX ** 2 / AIR_PITCH_ACCEL
    ? 2 * Math.sqrt(angle / AIR_PITCH_ACCEL)
    : angle / AIR_ANGULAR_MAX + AIR_ANGULAR_MAX / AIR_PITCH_ACCEL;
}

/** Turns about the car's long axis. Rolling is damped, which slows the start and helps the end. */
function rollTime(angle: number): number {
  const atTopRate = angle - rollAngle(AIR_ANGULAR_MAX);
  if (atTopRate >= 0) return rollChangeTime(AIR_ANGULAR_MAX) + atTopRate / AIR_ANGULAR_MAX;
  let slow = 0;
  let fast = AIR_ANGULAR_MAX;
  for (let halving = 0; halving < HALVINGS; halving++) {
    const rate = (slow + fast) / 2;
    if (rollAngle(rate) < angle) slow = rate;
    else fast = rate;
  }
  return rollChangeTime(fast);
}

/** Speeding up to a rate and braking from it: how long that takes, and how far it turns the car. */
function rollChangeTime(rate: number): number {
  return speedingUpTime(rate) + brakingTime(rate);
}

function rollAngle(rate: number): number {
  return ROLL_LIMIT * (speedingUpTime(rate) - brakingTime(rate));
}

function speedingUpTime(rate: number): number {
  return -Math.log(1 - rate / ROLL_LIMIT) / AIR_ROLL_DAMPING;
}

function brakingTime(rate: number): number {
  return Math.log(1 + rate / ROLL_LIMIT) / AIR_ROLL_DAMPING;
}

/** Until the roof points straight up, pitching and rolling at the same time. */
export function wheelsDownTime(forward: Vector3, up: Vector3): number {
  const angle = Math.acos(Math.min(1, Math.max(-1, up[2])));
  // The axis to turn about lies flat and at right angles to the roof. Upside down, the nose's own is the quickest.
  const isUpsideDown = Math.hypot(up[0], up[1]) < 1e-6;
  const [x, y] = isUpsideDown ? forward : [up[1], -up[0]];
  const length = Math.hypot(x, y);
  const rolling = length > 0 ? Math.min(1, Math.abs(x * forward[0] + y * forward[1]) / length) : 0;
  return Math.max(rollTime(angle * rolling), pitchTime(angle * Math.sqrt(1 - rolling * rolling)));
}
