// Distances between two things on the field at one frame.

export interface Positions {
  x: Float32Array;
  y: Float32Array;
  z: Float32Array;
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
