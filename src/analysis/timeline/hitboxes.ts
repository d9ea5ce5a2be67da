// The boxes that stand for the game's cars in every collision. Lengths in uu.
import { type Hitbox, hitboxOf } from './car-bodies';

export interface HitboxSize {
  length: number;
  width: number;
  height: number;
  /** From the car's position to the box's centre, along the car's axes. */
  offsetForward: number;
  offsetUp: number;
}

export const HITBOXES: Readonly<Record<Hitbox, HitboxSize>> = {
  octane: { length: 118.01, width: 84.2, height: 36.16, offsetForward: 13.8757, offsetUp: 20.755 },
  dominus: { length: 127.93, width: 83.28, height: 31.3, offsetForward: 9, offsetUp: 15.75 },
  plank: { length: 128.82, width: 84.67, height: 29.39, offsetForward: 9.0086, offsetUp: 12.0942 },
  breakout: { length: 131.49, width: 80.52, height: 30.3, offsetForward: 12.5, offsetUp: 11.75 },
  hybrid: { length: 127.02, width: 82.19, height: 34.16, offsetForward: 13.8757, offsetUp: 20.755 },
  merc: { length: 120.72, width: 76.71, height: 41.66, offsetForward: 11.3757, offsetUp: 21.505 },
};

/** Of a car body by its id; a body that isn't known is taken for the commonest. */
export function hitboxSize(carBody: number | null): HitboxSize {
  return HITBOXES[hitboxOf(carBody) ?? 'octane'];
}

/** From the box to a point that lies this far from the car's position along its axes; 0 for a point within. */
export function distanceToHitbox(box: HitboxSize, forward: number, right: number, up: number): number {
  const ahead = Math.max(0, Math.abs(forward - box.offsetForward) - box.length / 2);
  const beside = Math.max(0, Math.abs(right) - box.width / 2);
  const above = Math.max(0, Math.abs(up - box.offsetUp) - box.height / 2);
  return Math.sqrt(ahead * ahead + beside * beside + above * above);
}
