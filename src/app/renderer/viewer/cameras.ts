// Where the five cameras stand. Scene space: y is up, z runs along the field.
import { type Object3D, type PerspectiveCamera, Vector3 } from 'three';
import type { OrbitControls } from 'three/addons/controls/OrbitControls.js';
import { FIELD_HALF_X } from '../../../shared/field';
import { clamp } from '../../../shared/numbers';
import type { CameraId } from './keys';

export interface CameraPose {
  position: Vector3;
  target: Vector3;
  /** Cameras that stand far away look closer. */
  zoom: number;
}

const newPose = (): CameraPose => ({ position: new Vector3(), target: new Vector3(), zoom: 1 });
const degrees = (angle: number) => (angle * Math.PI) / 180;

/** Degrees that a camera sees from top to bottom. */
export const FIELD_OF_VIEW = 62;
/** uu that a camera stands behind a car, and above it. */
const BACK = 520;
const UP = 190;
/** How fast a camera follows, per second; what it looks at, half as fast again. */
const EASE = 7;
const BROADCAST_EASE = 3;
/** How close the broadcast camera looks, at least and at most. */
const ZOOM = [1.2, 3] as const;
/** What it leaves free around ball and car, as a part of how far away they are, and how much wider than high it sees. */
const AROUND = 0.12;
const WIDER = 1.5;

/** How far up the roof of a car points, of 1, that stands on its wheels. */
const UPRIGHT = 0.5;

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
/** uu: a car that gets farther from one picture to the next hasn't driven there. */
const PUT_THERE = 2500;
const UPWARDS = new Vector3(0, 1, 0);
/** uu along the ground: from a ball this near, it says little on which side of the car it is. */
const NEAR_BALL = 200;

/** Behind the car, looking where it drives, and only as far round and up as it takes to have the ball in sight. */
function chasePose(car: Vector3, ball: Vector3, ahead: Vector3, pose: CameraPose): void {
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
function ballCamPose(car: Vector3, ball: Vector3, ahead: Vector3, pose: CameraPose): void {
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
function broadcastPose(ball: Vector3, car: Vector3, pose: CameraPose): void {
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
function keepAway(position: Vector3, car: Vector3): void {
  position.y = Math.max(LOWEST, position.y);
  way.subVectors(position, car).setY(0);
  const near = BACK - way.length();
  if (near > 0) position.addScaledVector(way.normalize(), near);
}

function topDownPose(pose: CameraPose): void {
  // Exactly above the middle, the free camera could not tell from which side it looks when it takes over.
  pose.position.set(0, 13_000, -0.01);
  pose.target.set(0, 0, 0);
  pose.zoom = 1.25;
}

/** Moves the view's camera by the rules of the chosen one. The free camera is moved by the player. */
export class PlaybackCamera {
  private readonly wanted = newPose();
  /** Where it is. */
  private readonly pose = newPose();
  /** Along the ground, where the followed car drives. */
  private readonly ahead = new Vector3(1, 0, 0);
  private isPlaced = false;
  /** In the last picture, while it was on the field. */
  private carWas: Vector3 | undefined;
  mode: CameraId = 'chase';

  /** `orbit` lets the player move the free camera. */
  constructor(
    private readonly camera: PerspectiveCamera,
    private readonly orbit: OrbitControls,
  ) {
    // A free camera that no other was before starts here.
    broadcastPose(new Vector3(), new Vector3(), this.pose);
  }

  use(mode: CameraId): void {
    const { camera, orbit, pose } = this;
    this.mode = mode;
    orbit.enabled = mode === 'free';
    if (mode === 'free') {
      // From where the last one stood, it turns around what that looked at.
      camera.up.set(0, 1, 0);
      camera.position.copy(pose.position);
      orbit.target.copy(pose.target);
      this.zoomTo(1);
    }
    this.cut();
  }

  private zoomTo(zoom: number): void {
    this.camera.zoom = zoom;
    this.camera.updateProjectionMatrix();
  }

  /** Starts the free camera here. */
  standAt(position: Vector3, target: Vector3): void {
    this.pose.position.copy(position);
    this.pose.target.copy(target);
    this.use('free');
  }

  /** The next picture shows the new view at once, without a way there. */
  cut(): void {
    this.isPlaced = false;
  }

  /** On its way up a wall or through a flip, a car's nose doesn't say where it goes: the camera keeps its direction. */
  private turnWith({ quaternion }: Object3D): void {
    const rise = 1 - 2 * (quaternion.x ** 2 + quaternion.z ** 2);
    if (this.isPlaced && rise < UPRIGHT) return;
    this.ahead.set(1, 0, 0).applyQuaternion(quaternion).setY(0).normalize();
  }

  /** `car` is the followed one, when it is on the field. */
  update(car: Object3D | undefined, ball: Vector3, seconds: number): void {
    const { camera, mode, orbit, pose, wanted } = this;
    if (mode === 'free') {
      orbit.update();
      pose.position.copy(camera.position);
      pose.target.copy(orbit.target);
      return;
    }
    const isBehind = mode === 'chase' || mode === 'ball';
    const moved = car && this.carWas && way.subVectors(car.position, this.carWas);
    // It comes back somewhere else, or is put there for a kickoff.
    if (isBehind && car && !(moved && moved.length() < PUT_THERE)) this.cut();
    // It rises and falls together with the car, which else would leave the picture.
    if (isBehind && moved) {
      pose.position.y += moved.y;
      pose.target.y += moved.y;
    }
    this.carWas = car?.position.clone();
    if (car) this.turnWith(car);
    if (mode === 'top') topDownPose(wanted);
    else if (car && mode === 'ball') ballCamPose(car.position, ball, this.ahead, wanted);
    else if (car && mode === 'chase') chasePose(car.position, ball, this.ahead, wanted);
    // Where the car was demolished, the camera waits and watches the ball, as in the game.
    else if (isBehind && this.isPlaced) wanted.target.copy(ball);
    else broadcastPose(ball, car?.position ?? ball, wanted);

    const ease = mode === 'broadcast' ? BROADCAST_EASE : EASE;
    const isCut = !this.isPlaced || mode === 'top';
    pose.position.lerp(wanted.position, isCut ? 1 : 1 - Math.exp(-ease * seconds));
    pose.target.lerp(wanted.target, isCut ? 1 : 1 - Math.exp(-1.5 * ease * seconds));
    pose.zoom += (wanted.zoom - pose.zoom) * (isCut ? 1 : 1 - Math.exp(-ease * seconds));
    if (isBehind && car) keepAway(pose.position, car.position);
    this.isPlaced = true;
    camera.up.set(0, mode === 'top' ? 0 : 1, mode === 'top' ? 1 : 0);
    camera.position.copy(pose.position);
    camera.lookAt(pose.target);
    this.zoomTo(pose.zoom);
  }
}
