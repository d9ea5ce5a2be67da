// How soon a car touches a point by a dodge: on the way, or by driving on from where it lands.
import { MAX_CAR_SPEED } from '../../shared/field';
import { AIR_THROTTLE_ACCEL, BALL_CONTACT, CAR_REST_Z, FLIP_AIR, FLIP_JUMP_DELAY } from './car-physics';
import type { CarState } from './car-state';
import { forwardImpulse, sideImpulse } from './dodge-impulse';
import { driveTime, floorReach } from './driving';
import { fallTime, headingOf } from './landing';

/** Tried besides the one straight at the point. */
const DIRECTIONS = 24;
/** uu that the jump before a dodge lifts a car off the floor. */
const LIFT = 40;
/** uu that the car turns up or down past its contact while it flips. */
const HIT_BAND = 60;
/** Seconds that a dodge in the air takes at least. */
const MIN_AIR = 0.4;

/** For a car that can dodge. On a surface, it jumps first. What takes longer than `limit` needn't be found. */
export function dodgeOf({ boost, forward, position, surface, velocity }: CarState) {
  const delay = surface === 'air' ? 0 : FLIP_JUMP_DELAY;
  const isOnFloor = surface === 'ground';
  const height = isOnFloor ? CAR_REST_Z + LIFT : position[2];
  const air = isOnFloor ? FLIP_AIR : Math.max(MIN_AIR, fallTime(position[2], velocity[2]));
  const [headingX, headingY] = headingOf(forward, velocity);
  const [vx, vy] = velocity;
  const v = vx * headingX + vy * headingY;
  const startX = position[0] + vx * delay;
  const startY = position[1] + vy * delay;

  const landed = { x: 0, y: 0, headingX, headingY, v: 0, boost, canFlip: false };

  /** How the car flies after each dodge. The last is the one at the point, and set for each point anew. */
  const flightX = new Float64Array(DIRECTIONS + 1);
  const flightY = new Float64Array(DIRECTIONS + 1);
  for (let direction = 0; direction < DIRECTIONS; direction++) {
    const angle = (2 * Math.PI * direction) / DIRECTIONS;
    aim(direction, Math.cos(angle), Math.sin(angle));
  }

  function aim(direction: number, x: number, y: number): void {
    const ahead = forwardImpulse(v, x * headingX + y * headingY);
    const left = sideImpulse(v, y * headingX - x * headingY);
    const flyingX = vx + ahead * headingX - left * headingY;
    const flyingY = vy + ahead * headingY + left * headingX;
    const slowing = Math.min(1, MAX_CAR_SPEED / Math.sqrt(flyingX * flyingX + flyingY * flyingY));
    flightX[direction] = flyingX * slowing;
    flightY[direction] = flyingY * slowing;
  }

  /** The first moment at which any of the dodges brings the car to the ball. */
  function hitTime(wayX: number, wayY: number, distance: number): number {
    let best = Number.POSITIVE_INFINITY;
    for (let direction = 0; direction <= DIRECTIONS; direction++) {
      const x = flightX[direction];
      const y = flightY[direction];
      const towards = x * wayX + y * wayY;
      if (towards <= 0) continue;
      const square = x * x + y * y;
      const inside = towards * towards - square * (distance * distance - BALL_CONTACT * BALL_CONTACT);
      if (inside < -1e-9 * towards * towards) continue;
      best = Math.min(best, (towards - Math.sqrt(Math.max(0, inside))) / square);
    }
    return best;
  }

  /** The throttle works in the air too, along the old heading. */
  function land(): void {
    const throttle = AIR_THROTTLE_ACCEL * air;
    const x = flightX[DIRECTIONS];
    const y = flightY[DIRECTIONS];
    landed.x = startX + (x + (throttle * headingX) / 2) * air;
    landed.y = startY + (y + (throttle * headingY) / 2) * air;
    const landingX = x + throttle * headingX;
    const landingY = y + throttle * headingY;
    const speed = Math.sqrt(landingX * landingX + landingY * landingY);
    landed.headingX = speed > 1 ? landingX / speed : headingX;
    landed.headingY = speed > 1 ? landingY / speed : headingY;
    landed.v = Math.min(speed, MAX_CAR_SPEED);
  }

  return (x: number, y: number, z: number, limit: number): number => {
    const wayX = x - startX;
    const wayY = y - startY;
    const distance = Math.sqrt(wayX * wayX + wayY * wayY);
    if (distance < 1e-6) return Number.POSITIVE_INFINITY;
    aim(DIRECTIONS, wayX / distance, wayY / distance);
    if (Math.abs(z - height) <= BALL_CONTACT + HIT_BAND && distance - BALL_CONTACT <= MAX_CAR_SPEED * air) {
      if (distance <= BALL_CONTACT) return delay;
      const hit = hitTime(wayX, wayY, distance);
      if (hit <= air) return delay + hit;
    }
    const reach = floorReach(z);
    if (Number.isNaN(reach) || delay + air >= limit) return Number.POSITIVE_INFINITY;
    land();
    return delay + air + driveTime(landed, x, y, reach, limit - delay - air);
  };
}
