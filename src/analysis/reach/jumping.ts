// How long a jump from the floor takes to lift a car. Lengths in uu above where it stood.
import { GRAVITY } from '../../shared/field';
import {
  JUMP_HOLD_ACCEL,
  JUMP_HOLD_TIME,
  JUMP_IMPULSE,
  JUMP_STICKY_ACCEL,
  JUMP_STICKY_TIME,
} from './car-physics';

const HELD_ACCEL = JUMP_HOLD_ACCEL - GRAVITY;
const STICKY_ACCEL = HELD_ACCEL - JUMP_STICKY_ACCEL;
const FREE_TIME = JUMP_HOLD_TIME - JUMP_STICKY_TIME;

// Where the car is and how fast it rises once it comes free of the floor, and at the end of the held jump.
const FREE_HEIGHT = JUMP_IMPULSE * JUMP_STICKY_TIME + (STICKY_ACCEL * JUMP_STICKY_TIME ** 2) / 2;
const FREE_SPEED = JUMP_IMPULSE + STICKY_ACCEL * JUMP_STICKY_TIME;
const HELD_HEIGHT = FREE_HEIGHT + FREE_SPEED * FREE_TIME + (HELD_ACCEL * FREE_TIME ** 2) / 2;
const HELD_SPEED = FREE_SPEED + HELD_ACCEL * FREE_TIME;
/** uu/s: when the second jump follows at once. */
const DOUBLE_JUMP_SPEED = HELD_SPEED + JUMP_IMPULSE;

/** `Infinity` for what even a double jump doesn't reach. */
export function jumpTime(height: number): number {
  if (height <= 0) return 0;
  if (height <= FREE_HEIGHT) return riseTime(height, JUMP_IMPULSE, STICKY_ACCEL);
  if (height <= HELD_HEIGHT) {
    return JUMP_STICKY_TIME + riseTime(height - FREE_HEIGHT, FREE_SPEED, HELD_ACCEL);
  }
  const time = riseTime(height - HELD_HEIGHT, DOUBLE_JUMP_SPEED, -GRAVITY);
  return Number.isNaN(time) ? Number.POSITIVE_INFINITY : JUMP_HOLD_TIME + time;
}

function riseTime(height: number, speed: number, accel: number): number {
  return (Math.sqrt(speed * speed + 2 * accel * height) - speed) / accel;
}
