// Where each camera wants to stand for a car and the ball, and what it looks at. Scene space: y is up, z runs along
// the field.
import { Vector3 } from 'three';
import { FIELD_HALF_X } from '../../../shared/field';
import { clamp } from '../../../shared/numbers';

export interface CameraPose {
  position: Vector3;
  target: Vector3;
  /** Cameras that stand far away look closer. */
  zoom: number;
}

const degrees = (angle: number) => (angle * Math.PI) / 180;

/** Degrees that a camera sees from top to bottom. */
export const FIELD_OF_VIEW = 62;
/** uu that a camera stands behind a car, and above it. */
const BACK = 520;
const UP = 190;
/** How close the broadcast camera looks, at least and at most. */
const ZOOM = [1.2, 3] as const;
/** What it leaves free around ball and car, as a part of how far away they are, and how much wider than high it sees. */
const AROUND = 0.12;
const WIDER = 1.5;

/** uu by which the ball camera sinks for each that the ball is above the car, and how low it gets. */
const SINK = 0.25;
const LOWEST = 40;
/** From there on, a camera that rises no further would lose car or ball: it goes back instead. */
const STEEPEST = 1.13;
/** How far car and ball may be from the middle of the picture. */
const ABOVE_MIDDLE = degrees(27);
const BELOW_MIDDLE = degrees(24);
/** How far the ball may be to one side of where the follow camera looks. */
const BESIDE = degrees(35);
/** How far that camera looks above the car, and how steeply up it sees. */
const AHEAD_OF_CAR = degrees(11);
const HIGH = 0.55;
const UPWARDS = new Vector3(0, 1, 0);
/** uu along the ground: from a ball this near, it says little on which side of the car it is. */
const NEAR_BALL = 200;

/** Behind the car, looking where it drives, and only as far round and up as it takes to have the ball in sight. */
export function chasePose(car: Vector3, ball: Vector3, ahead: Vector3, pose: CameraPose): void {
  const { position, target } = pose;
  const [toX, toZ] = [ball.x - car.x, ball.z - car.z];
  const apart = Math.hypot(toX, toZ);
  const aside = Math.atan2(ahead.x * toZ - ahead.z * toX, ahead.x * toX + ahead.z * toZ + NEAR_BALL);
  const out = Math.abs(aside) - BESIDE;
  // The farther behind the car the ball is, the nearer it comes to the middle.
  const turn = out > 0 ? Math.sign(aside) * out * (Math.PI / (Math.PI - BESIDE)) : 0;
  const forward = target.copy(ahead).applyAxisAngle(UPWARDS, -turn);
  const rise = ball.y - car.y;
  const hidden = Math.max(0, rise - HIGH * (apart + BACK));
  const back = Math.max(BACK, rise / STEEPEST - apart);
  position.copy(car).addScaledVector(forward, -back);
  position.y = Math.max(LOWEST, car.y + UP - SINK * hidden);
  const toCar = Math.atan2(car.y - position.y, back);
  const toBall = Math.atan2(ball.y - position.y, Math.hypot(ball.x - position.x, ball.z - position.z));
  const tilt = clamp(toCar + AHEAD_OF_CAR, toBall - ABOVE_MIDDLE, toBall + BELOW_MIDDLE);
  const seen = clamp(tilt, toCar - ABOVE_MIDDLE, toCar + BELOW_MIDDLE);
  target.multiplyScalar(back + 300).add(position);
  target.y = position.y + (back + 300) * Math.tan(seen);
  pose.zoom = 1;
}

/** Behind the car as the ball sees it, looking at the ball as far as that leaves the car in sight. */
export function ballCamPose(car: Vector3, ball: Vector3, ahead: Vector3, pose: CameraPose): void {
  const { position, target } = pose;
  const { x, y, z } = car;
  const rise = Math.max(0, ball.y - y);
  const apart = Math.hypot(ball.x - x, ball.z - z);
  const back = Math.max(BACK, rise / STEEPEST - apart);
  const behind = target.set(x - ball.x, 0, z - ball.z);
  behind.addScaledVector(ahead, -Math.max(0, NEAR_BALL - apart)).normalize();
  position.copy(car).addScaledVector(behind, back);
  position.y = Math.max(LOWEST, y + UP - SINK * rise);
  const far = Math.hypot(ball.x - position.x, ball.z - position.z);
  const toCar = Math.atan2(y - position.y, back);
  const toBall = Math.atan2(ball.y - position.y, far);
  const tilt = clamp(toBall, toCar - ABOVE_MIDDLE, toCar + BELOW_MIDDLE);
  target.set(ball.x, position.y + far * Math.tan(tilt), ball.z);
  pose.zoom = 1;
}

const look = new Vector3();
const way = new Vector3();

/** Beside the field, going along with the ball and the car, and as close as both allow. */
export function broadcastPose(ball: Vector3, car: Vector3, pose: CameraPose): void {
  const { position, target } = pose;
  const { x, z } = target.lerpVectors(ball, car, 0.5);
  position.set(-(FIELD_HALF_X + 3200), 2600, 0.75 * z);
  target.set(0.5 * x, 200, z);
  look.subVectors(target, position);
  const asideOf = (place: Vector3) => look.angleTo(way.subVectors(place, position));
  const needed = Math.tan(Math.max(asideOf(ball), asideOf(car))) / WIDER + AROUND;
  pose.zoom = clamp(Math.tan(degrees(FIELD_OF_VIEW / 2)) / needed, ...ZOOM);
}

/** Keeps a camera above the floor, and out of the way of its car: to get to the other side, it goes round it. */
export function keepAway(position: Vector3, car: Vector3): void {
  position.y = Math.max(LOWEST, position.y);
  way.subVectors(position, car).setY(0);
  const near = BACK - way.length();
  if (near > 0) position.addScaledVector(way.normalize(), near);
}

export function topDownPose(pose: CameraPose): void {
  // Exactly above the middle, the free camera could not tell from which side it looks when it takes over.
  pose.position.set(0, 13_000, -0.01);
  pose.target.set(0, 0, 0);
  pose.zoom = 1.25;
}
