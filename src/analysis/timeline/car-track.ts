// The per-frame arrays of a car and the ball, and how the state of one frame is written into them.
import type { Quaternion, RigidBodyState, Vector } from '../parser/parsed-replay';
import type { Actor, CarSample, CarTrack, Participant } from './actors';
import type { AngularTrack, Body, RotationTrack } from './timeline';

export function emptyBody(frameCount: number): Body {
  return {
    x: new Float32Array(frameCount),
    y: new Float32Array(frameCount),
    z: new Float32Array(frameCount),
    vx: new Float32Array(frameCount),
    vy: new Float32Array(frameCount),
    vz: new Float32Array(frameCount),
    present: new Uint8Array(frameCount),
  };
}

export function emptyRotation(frameCount: number): RotationTrack {
  return {
    qx: new Float32Array(frameCount),
    qy: new Float32Array(frameCount),
    qz: new Float32Array(frameCount),
    qw: new Float32Array(frameCount).fill(1),
  };
}

export function emptyAngular(frameCount: number): AngularTrack {
  return {
    avx: new Float32Array(frameCount),
    avy: new Float32Array(frameCount),
    avz: new Float32Array(frameCount),
  };
}

export function emptyTrack(frameCount: number, playback: boolean): CarTrack {
  const track: CarTrack = {
    ...emptyBody(frameCount),
    boost: new Float32Array(frameCount).fill(Number.NaN),
    boosting: new Uint8Array(frameCount),
    powerslide: new Uint8Array(frameCount),
    yaw: new Float32Array(frameCount),
    pitch: new Float32Array(frameCount),
    roll: new Float32Array(frameCount),
    ballcam: new Int8Array(frameCount).fill(-1),
  };
  if (playback) {
    track.playback = {
      ...emptyRotation(frameCount),
      ...emptyAngular(frameCount),
      jump: new Uint8Array(frameCount),
      doubleJump: new Uint8Array(frameCount),
      dodge: new Uint8Array(frameCount),
    };
  }
  return track;
}

export function writeBody(body: Body, frame: number, state: RigidBodyState): void {
  const { location, linear_velocity: velocity } = state;
  body.present[frame] = 1;
  body.x[frame] = location.x;
  body.y[frame] = location.y;
  body.z[frame] = location.z;
  if (!velocity) return;
  body.vx[frame] = velocity.x;
  body.vy[frame] = velocity.y;
  body.vz[frame] = velocity.z;
}

export function writeRotation(track: RotationTrack, frame: number, { x, y, z, w }: Quaternion): void {
  track.qx[frame] = x;
  track.qy[frame] = y;
  track.qz[frame] = z;
  track.qw[frame] = w;
}

export function writeAngular(track: AngularTrack, frame: number, velocity: Vector | null | undefined): void {
  if (!velocity) return;
  track.avx[frame] = velocity.x;
  track.avy[frame] = velocity.y;
  track.avz[frame] = velocity.z;
}

/** Reads a car with the components that act for it into a sample that is used again for every car. */
export function sampleCar(car: Actor, body: RigidBodyState, sample: CarSample): void {
  const { boost, jump, doubleJump, dodge } = car.components;
  sample.body = body;
  sample.handbrake = car.handbrake;
  sample.paintTeam = car.paintTeam;
  sample.boostAmount = boost?.exists ? boost.boostAmount : undefined;
  sample.boosting = isActive(boost);
  sample.jump = isActive(jump);
  sample.doubleJump = isActive(doubleJump);
  sample.dodge = isActive(dodge);
}

function isActive(component: Actor | undefined): boolean {
  return component?.exists === true && component.active;
}

export function writeCar(driver: Participant, frame: number, sample: CarSample): void {
  const { track } = driver;
  const { body, boostAmount } = sample;
  driver.hasDriven = true;
  driver.team ??= sample.paintTeam;
  writeBody(track, frame, body);
  writeAngles(track, frame, body.rotation);
  if (sample.handbrake) track.powerslide[frame] = 1;
  if (sample.boosting) track.boosting[frame] = 1;
  if (boostAmount !== undefined) track.boost[frame] = (boostAmount / 255) * 100;
  const { playback } = track;
  if (!playback) return;
  writeRotation(playback, frame, body.rotation);
  writeAngular(playback, frame, body.angular_velocity);
  playback.jump[frame] = sample.jump ? 1 : 0;
  playback.doubleJump[frame] = sample.doubleJump ? 1 : 0;
  playback.dodge[frame] = sample.dodge ? 1 : 0;
}

function writeAngles(track: CarTrack, frame: number, { x, y, z, w }: Quaternion): void {
  const sinPitch = 2 * (w * y - z * x);
  track.yaw[frame] = Math.atan2(2 * (w * z + x * y), 1 - 2 * (y * y + z * z));
  track.pitch[frame] = Math.abs(sinPitch) >= 1 ? (-Math.PI / 2) * Math.sign(sinPitch) : -Math.asin(sinPitch);
  track.roll[frame] = Math.atan2(2 * (w * x + y * z), 1 - 2 * (x * x + y * y));
}
