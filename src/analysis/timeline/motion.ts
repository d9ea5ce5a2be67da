// Where a car or the ball was last told to be, and how it moved.
import type { RigidBodyState } from '../parser/parsed-replay';
import type { Pose } from './timeline';

/**
 * A replay tells a motion every few frames, and the timeline reads it on every frame. In this one shape that
 * allocates nothing, unlike in the parsed replay.
 */
export interface Motion extends Pose {
  /** As replicated, for what only the match viewer needs. */
  state: RigidBodyState;
}

/** Reads a state into the motion that the same body had before, if any. */
export function readMotion(state: RigidBodyState, motion: Motion = newMotion(state)): Motion {
  const { location, linear_velocity: velocity, rotation } = state;
  motion.state = state;
  motion.x = location.x;
  motion.y = location.y;
  motion.z = location.z;
  // A body at rest has no velocity.
  motion.vx = velocity ? velocity.x : 0;
  motion.vy = velocity ? velocity.y : 0;
  motion.vz = velocity ? velocity.z : 0;
  const { x, y, z, w } = rotation;
  const sinPitch = 2 * (w * y - z * x);
  motion.yaw = yawOf(rotation);
  motion.pitch = Math.abs(sinPitch) >= 1 ? (-Math.PI / 2) * Math.sign(sinPitch) : -Math.asin(sinPitch);
  motion.roll = Math.atan2(2 * (w * x + y * z), 1 - 2 * (x * x + y * y));
  return motion;
}

/** The direction along the ground of a turned body's nose, in radians. */
export function yawOf({ w, x, y, z }: RigidBodyState['rotation']): number {
  return Math.atan2(2 * (w * z + x * y), 1 - 2 * (y * y + z * z));
}

function newMotion(state: RigidBodyState): Motion {
  return { x: 0, y: 0, z: 0, vx: 0, vy: 0, vz: 0, yaw: 0, pitch: 0, roll: 0, state };
}
