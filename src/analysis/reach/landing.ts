// Where and when a car is next on its wheels on the floor.
import { GRAVITY } from '../../shared/field';
import { CAR_REST_Z } from './car-physics';
import type { CarState, Vector3 } from './car-state';
import type { FloorCar } from './driving';
import { wheelsDownTime } from './turning-in-air';

export interface Landing extends FloorCar {
  /** Seconds until then. */
  t: number;
}

/** A car that isn't on the floor drops there, and turns its wheels down meanwhile. */
export function landingOf(car: CarState): Landing {
  const { boost, forward, position, surface, up, velocity } = car;
  const [headingX, headingY] = headingOf(forward, velocity);
  const [vx, vy, vz] = velocity;
  const falling = surface === 'ground' ? 0 : fallTime(position[2], vz);
  return {
    t: surface === 'ground' ? 0 : Math.max(falling, wheelsDownTime(forward, up)),
    x: position[0] + vx * falling,
    y: position[1] + vy * falling,
    headingX,
    headingY,
    v: vx * headingX + vy * headingY,
    boost,
    canFlip: canDodge(car),
  };
}

/** On a surface, a car can always jump first. */
export function canDodge({ hasDodge, surface }: CarState): boolean {
  return surface !== 'air' || hasDodge;
}

/** Where the nose points, seen from above; where the car moves when it stands on its nose or tail. */
export function headingOf(forward: Vector3, velocity: Vector3): readonly [x: number, y: number] {
  for (const [[x, y], least] of [[forward, 0.2] as const, [velocity, 1] as const]) {
    const length = Math.hypot(x, y);
    if (length > least) return [x / length, y / length];
  }
  return [1, 0];
}

export function fallTime(z: number, vz: number): number {
  const height = Math.max(0, z - CAR_REST_Z);
  return (vz + Math.sqrt(vz * vz + 2 * GRAVITY * height)) / GRAVITY;
}
