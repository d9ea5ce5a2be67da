// Where the five cameras stand. Scene space: y is up, z runs along the field.
import { type Object3D, type PerspectiveCamera, Vector3 } from 'three';
import type { OrbitControls } from 'three/addons/controls/OrbitControls.js';
import { FIELD_HALF_X } from '../../../shared/field';
import { clamp } from '../../../shared/numbers';
import type { CameraId } from './keys';

export interface CameraPose {
  position: Vector3;
  target: Vector3;
}

const newPose = (): CameraPose => ({ position: new Vector3(), target: new Vector3() });
const degrees = (angle: number) => (angle * Math.PI) / 180;

/** Degrees that a camera sees from top to bottom. */
export const FIELD_OF_VIEW = 62;
/** uu that a camera stands behind a car, and above it. */
const BACK = 520;
const UP = 190;
/** How fast a camera follows, per second; what it looks at, half as fast again. */
const EASE = 7;
const BROADCAST_EASE = 3;
/** Of the way from the ball to the followed car, where the broadcast camera looks so that both are in sight. */
const CAR_SHARE = 0.35;
/** Cameras that stand far away look closer. */
const ZOOM: Partial<Record<CameraId, number>> = { broadcast: 1.5, top: 1.25 };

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
/** uu along the ground: from a ball this near, it says little on which side of the car it is. */
const NEAR_BALL = 200;

/** Behind the car, looking where it drives. */
function chasePose(car: Vector3, ahead: Vector3, { position, target }: CameraPose): void {
  position.copy(car).addScaledVector(ahead, -BACK);
  position.y = car.y + UP;
  target.copy(car).addScaledVector(ahead, 300);
  target.y = car.y + 60;
}

/** Behind the car as the ball sees it, looking at the ball as far as that leaves the car in sight. */
function ballCamPose(car: Vector3, ball: Vector3, ahead: Vector3, { position, target }: CameraPose): void {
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
}

/** Beside the field, going along with a place on it. */
function broadcastPose({ x, z }: Vector3, { position, target }: CameraPose): void {
  position.set(-(FIELD_HALF_X + 3200), 2600, 0.75 * z);
  target.set(0.5 * x, 200, z);
}

function topDownPose({ position, target }: CameraPose): void {
  // Exactly above the middle, the free camera could not tell from which side it looks when it takes over.
  position.set(0, 13_000, -0.01);
  target.set(0, 0, 0);
}

const middle = new Vector3();

/** Moves the view's camera by the rules of the chosen one. The free camera is moved by the player. */
export class PlaybackCamera {
  private readonly wanted = newPose();
  /** Where it is. */
  private readonly pose = newPose();
  /** Along the ground, where the followed car drives. */
  private readonly ahead = new Vector3(1, 0, 0);
  private isPlaced = false;
  mode: CameraId = 'chase';

  /** `orbit` lets the player move the free camera. */
  constructor(
    private readonly camera: PerspectiveCamera,
    private readonly orbit: OrbitControls,
  ) {
    // A free camera that no other was before starts here.
    broadcastPose(new Vector3(), this.pose);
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
    }
    camera.zoom = ZOOM[mode] ?? 1;
    camera.updateProjectionMatrix();
    this.cut();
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
    if (car) this.turnWith(car);
    if (mode === 'top') topDownPose(wanted);
    else if (!car) broadcastPose(ball, wanted);
    else if (mode === 'broadcast') broadcastPose(middle.lerpVectors(ball, car.position, CAR_SHARE), wanted);
    else if (mode === 'ball') ballCamPose(car.position, ball, this.ahead, wanted);
    else chasePose(car.position, this.ahead, wanted);

    const ease = mode === 'broadcast' ? BROADCAST_EASE : EASE;
    const isCut = !this.isPlaced || mode === 'top';
    pose.position.lerp(wanted.position, isCut ? 1 : 1 - Math.exp(-ease * seconds));
    pose.target.lerp(wanted.target, isCut ? 1 : 1 - Math.exp(-1.5 * ease * seconds));
    this.isPlaced = true;
    camera.up.set(0, mode === 'top' ? 0 : 1, mode === 'top' ? 1 : 0);
    camera.position.copy(pose.position);
    camera.lookAt(pose.target);
  }
}
