// How far apart and how fast the ball and the cars are at one frame, and how long ago the replay told it.
import type { Body } from './timeline';

export interface Positions {
  x: Float32Array;
  y: Float32Array;
  z: Float32Array;
}

export interface Velocities {
  vx: Float32Array;
  vy: Float32Array;
  vz: Float32Array;
}

/** uu between the centres. */
export function distance(a: Positions, b: Positions, frame: number): number {
  const dx = a.x[frame] - b.x[frame];
  const dy = a.y[frame] - b.y[frame];
  const dz = a.z[frame] - b.z[frame];
  return Math.sqrt(dx * dx + dy * dy + dz * dz);
}

/** uu between the centres as seen from above. */
export function groundDistance(a: Positions, b: Positions, frame: number): number {
  const dx = a.x[frame] - b.x[frame];
  const dy = a.y[frame] - b.y[frame];
  return Math.sqrt(dx * dx + dy * dy);
}

/** uu/s */
export function speed({ vx, vy, vz }: Velocities, frame: number): number {
  return Math.sqrt(vx[frame] * vx[frame] + vy[frame] * vy[frame] + vz[frame] * vz[frame]);
}

/**
 * Seconds since a body's position last changed, frame by frame. A replay tells a position only now and then, and
 * in between the body has moved on.
 */
export function heldFor({ present, x, y, z }: Body, time: Float64Array): Float32Array {
  const ages = new Float32Array(time.length);
  let since = 0;
  for (let frame = 0; frame < time.length; frame++) {
    if (!present[frame]) continue;
    const last = frame - 1;
    const isSame = present[last] && x[frame] === x[last] && y[frame] === y[last] && z[frame] === z[last];
    if (!isSame) since = frame;
    ages[frame] = time[frame] - time[since];
  }
  return ages;
}
