// How a car lies in space: its axes and the surface it is on.
import { FIELD_HALF_X, FIELD_HALF_Y } from '../../shared/field';
import type { Surface } from './timeline';

export type Axis = [x: number, y: number, z: number];

const CEILING_Z = 2044;
/** The corner planes: |x| and |y| of a point on them add up to this. */
const CORNER_SUM = 8064;
/** uu from a wall, a corner or the ceiling that count as on it. */
const WALL_DISTANCE = 300;

/** Unit vectors of a car whose angles are in radians. */
export function carAxes(yaw: number, pitch: number, roll: number): { forward: Axis; right: Axis; up: Axis } {
  const cy = Math.cos(yaw);
  const sy = Math.sin(yaw);
  const cp = Math.cos(pitch);
  const sp = Math.sin(pitch);
  const cr = Math.cos(roll);
  const sr = Math.sin(roll);
  return {
    forward: [cp * cy, cp * sy, sp],
    right: [-sr * sp * cy - cr * sy, -sr * sp * sy + cr * cy, sr * cp],
    up: [-cr * sp * cy + sr * sy, -cr * sp * sy - sr * cy, cr * cp],
  };
}

/** The surface under a car at a position whose up axis has the height component `upZ`. */
export function carSurface(x: number, y: number, z: number, upZ: number): Surface {
  if (z < 60 && upZ > 0.7) return 'ground';
  if (z > CEILING_Z - WALL_DISTANCE && upZ < -0.5) return 'wall';
  const toSide = FIELD_HALF_X - Math.abs(x);
  const toBack = FIELD_HALF_Y - Math.abs(y);
  const toCorner = (CORNER_SUM - Math.abs(x) - Math.abs(y)) / Math.SQRT2;
  return upZ < 0.9 && Math.min(toSide, toBack, toCorner) < WALL_DISTANCE ? 'wall' : 'air';
}
