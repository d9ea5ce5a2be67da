// How long a car in the air takes to point another way.
import { AIR_PITCH_ACCEL } from './car-physics';

/** Radians: boosting or landing so far askew is as good, as the car turns on meanwhile. */
const ASKEW = 0.8;
const ASKEW_COS = Math.cos(ASKEW);

/** `cos` is the cosine of the angle between the two ways. */
export function turningTime(cos: number): number {
  if (cos >= ASKEW_COS) return 0;
  return Math.sqrt((2 * (Math.acos(Math.max(-1, cos)) - ASKEW)) / AIR_PITCH_ACCEL);
}
