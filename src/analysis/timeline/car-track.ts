// The per-frame arrays of a car and the ball, and how the state of one frame is written into them.
import type { RigidBodyState } from '../parser/parsed-replay';
import type { Actor, CarSample, CarTrack, Participant } from './actors';
import type { Motion } from './motion';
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

export function writeBody(body: Body, frame: number, motion: Motion): void {
  body.present[frame] = 1;
  body.x[frame] = motion.x;
  body.y[frame] = motion.y;
  body.z[frame] = motion.z;
  body.vx[frame] = motion.vx;
  body.vy[frame] = motion.vy;
  body.vz[frame] = motion.vz;
}

export function writeRotation(track: RotationTrack, frame: number, { rotation }: RigidBodyState): void {
  track.qx[frame] = rotation.x;
  track.qy[frame] = rotation.y;
  track.qz[frame] = rotation.z;
  track.qw[frame] = rotation.w;
}

export function writeAngular(track: AngularTrack, frame: number, { angular_velocity }: RigidBodyState): void {
  track.avx[frame] = angular_velocity?.x ?? 0;
  track.avy[frame] = angular_velocity?.y ?? 0;
  track.avz[frame] = angular_velocity?.z ?? 0;
}

/** Reads a car with the components that act for it into a sample that is used again for every car. */
export function sampleCar(car: Actor, motion: Motion, sample: CarSample): void {
  const { boost, jump, doubleJump, dodge } = car.components;
  sample.motion = motion;
  sample.handbrake = car.handbrake;
  sample.paintTeam = car.paintTeam;
  sample.boostAmount = boost?.exists ? boost.boostAmount : undefined;
  sample.boosting = isActive(boost);
  sample.jump = isActive(jump);
  sample.doubleJump = isActive(doubleJump);
  sample.dodge = isActive(dodge);
}

export function copySample(sample: CarSample): CarSample {
  return { ...sample, motion: { ...sample.motion } };
}

function isActive(component: Actor | undefined): boolean {
  return component?.exists === true && component.active;
}

export function writeCar(driver: Participant, frame: number, sample: CarSample): void {
  const { track } = driver;
  const { motion, boostAmount } = sample;
  driver.hasDriven = true;
  driver.team ??= sample.paintTeam;
  writeBody(track, frame, motion);
  track.yaw[frame] = motion.yaw;
  track.pitch[frame] = motion.pitch;
  track.roll[frame] = motion.roll;
  track.powerslide[frame] = sample.handbrake ? 1 : 0;
  track.boosting[frame] = sample.boosting ? 1 : 0;
  if (boostAmount !== undefined) track.boost[frame] = (boostAmount / 255) * 100;
  const { playback } = track;
  if (!playback) return;
  writeRotation(playback, frame, motion.state);
  writeAngular(playback, frame, motion.state);
  playback.jump[frame] = sample.jump ? 1 : 0;
  playback.doubleJump[frame] = sample.doubleJump ? 1 : 0;
  playback.dodge[frame] = sample.dodge ? 1 : 0;
}
