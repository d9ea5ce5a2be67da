// Which way a car points, seen from above.
import type { Vector3 } from './car-state';

/** A unit vector. Where the car moves when it stands on its nose or tail. */
export function headingOf(forward: Vector3, velocity: Vector3): readonly [x: number, y: number] {
  for (const [[x, y], least] of [[forward, 0.2] as const, [velocity, 1] as const]) {
    const length = Math.hypot(x, y);
    if (length > least) return [x / length, y / length];
  }
  return [1, 0];
}
