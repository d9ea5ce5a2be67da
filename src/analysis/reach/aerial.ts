// How soon a car gets to a point in the air: it turns its nose, then boosts as hard as it has to.
import { BOOST_BURN_PER_SECOND, GRAVITY, MAX_CAR_SPEED } from '../../shared/field';
import { AIR_THROTTLE_ACCEL, BALL_CONTACT, BOOST_ACCEL_AIR, JUMP_HOLD_TIME } from './car-physics';
import type { CarState } from './car-state';
import { DOUBLE_JUMP_SPEED, HELD_HEIGHT } from './jumping';
import { pitchTime } from './turning-in-air';

const MOST_ACCEL = BOOST_ACCEL_AIR + AIR_THROTTLE_ACCEL;
/** Seconds: flights that take longer aren't tried. */
const HORIZON = 4;
const SCAN_STEP = 0.05;
const HALVINGS = 10;

/** Answers the time to a point; a flight that takes longer than `limit` needn't be found. */
export type Flight = (x: number, y: number, z: number, limit: number) => number;

/** From the floor, a double jump comes first. */
export function flightOf({ boost, forward, position, surface, velocity }: CarState): Flight {
  const isJumping = surface === 'ground';
  const takeoff = isJumping ? JUMP_HOLD_TIME : 0;
  const [vx, vy] = velocity;
  const vz = isJumping ? DOUBLE_JUMP_SPEED : velocity[2];
  const startX = position[0] + vx * takeoff;
  const startY = position[1] + vy * takeoff;
  const startZ = position[2] + (isJumping ? HELD_HEIGHT : 0);
  const [noseX, noseY, noseZ] = forward;

  /** Whether the car can get to the point in exactly `t` seconds. */
  function canArrive(x: number, y: number, z: number, t: number): boolean {
    const flying = t - takeoff;
    // What the car's own push has to add to where it would fall.
    const pushX = x - startX - vx * flying;
    const pushY = y - startY - vy * flying;
    const pushZ = z - startZ - vz * flying + (GRAVITY / 2) * flying * flying;
    const distance = Math.sqrt(pushX * pushX + pushY * pushY + pushZ * pushZ);
    const way = distance - BALL_CONTACT;
    if (way <= 0) return true;
    if (2 * way > MOST_ACCEL * flying * flying) return false;
    const cos = (noseX * pushX + noseY * pushY + noseZ * pushZ) / distance;
    // The jump leaves time to turn.
    const turning = Math.max(0, pitchTime(Math.acos(Math.min(1, Math.max(-1, cos)))) - takeoff);
    const pushing = flying - turning;
    if (pushing <= 0) return false;
    const accel = (2 * way) / (pushing * pushing);
    const boosting = (Math.max(0, accel - AIR_THROTTLE_ACCEL) / BOOST_ACCEL_AIR) * pushing;
    if (accel > MOST_ACCEL || boosting * BOOST_BURN_PER_SECOND > boost) return false;
    const gain = (accel * pushing) / distance;
    const endX = vx + gain * pushX;
    const endY = vy + gain * pushY;
    const endZ = vz + gain * pushZ - GRAVITY * flying;
    return endX * endX + endY * endY + endZ * endZ <= MAX_CAR_SPEED * MAX_CAR_SPEED;
  }

  return (x, y, z, limit) => {
    const away = Math.sqrt((x - startX) ** 2 + (y - startY) ** 2 + (z - startZ) ** 2) - BALL_CONTACT;
    const soonest = Math.floor(away / MAX_CAR_SPEED / SCAN_STEP);
    for (let step = Math.max(1, soonest); ; step++) {
      let early = takeoff + (step - 1) * SCAN_STEP;
      let late = early + SCAN_STEP;
      if (late > HORIZON + 1e-9 || early >= limit) return Number.POSITIVE_INFINITY;
      if (!canArrive(x, y, z, late)) continue;
      for (let halving = 0; halving < HALVINGS; halving++) {
        const middle = (early + late) / 2;
        if (canArrive(x, y, z, middle)) late = middle;
        else early = middle;
      }
      return late;
    }
  };
}
