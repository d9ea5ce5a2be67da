// How far apart and how fast the ball and the cars are at one frame.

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
