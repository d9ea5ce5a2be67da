// Where the five cameras stand. Scene space: y is up, z runs along the field.
import { type Object3D, type PerspectiveCamera, Vector3 } from 'three';
import type { OrbitControls } from 'three/addons/controls/OrbitControls.js';
import { FIELD_HALF_X } from '../../../shared/field';
import type { CameraId } from './keys';

export interface CameraPose {
  position: Vector3;
  target: Vector3;
}

const newPose = (): CameraPose => ({ position: new Vector3(), target: new Vector3() });

/** uu that a camera stands behind a car, and above it. */
const BACK = 520;
const UP = 190;
/** How fast a camera follows, per second; what it looks at, half as fast again. */
const EASE = 7;
const BROADCAST_EASE = 3;
/** The broadcast camera stands far away and looks closer. */
const BROADCAST_ZOOM = 1.6;

/** Behind the car, looking where it drives. */
function chasePose({ position: car, quaternion }: Object3D, { position, target }: CameraPose): void {
  target.set(1, 0, 0).applyQuaternion(quaternion).setY(0).normalize();
  position.copy(car).addScaledVector(target, -BACK);
  position.y = car.y + UP;
  target.multiplyScalar(300).add(car);
  target.y = car.y + 60;
}

/** Behind the car as the ball sees it, looking at the ball. */
function ballCamPose(car: Vector3, ball: Vector3, { position, target }: CameraPose): void {
  target.subVectors(car, ball).setY(0).normalize();
  position.copy(car).addScaledVector(target, BACK);
  position.y = car.y + UP;
  target.copy(ball);
}

/** Beside the field, going along with the ball. */
function broadcastPose(ball: Vector3, { position, target }: CameraPose): void {
  position.set(-(FIELD_HALF_X + 3200), 2600, 0.75 * ball.z);
  target.set(0.5 * ball.x, 200, ball.z);
}

function topDownPose({ position, target }: CameraPose): void {
  // Looking down exactly, a camera could not tell which way is up.
  position.set(0, 13_000, 0.01);
  target.set(0, 0, 0);
}

/** Moves the view's camera by the rules of the chosen one. The free camera is moved by the player. */
export class PlaybackCamera {
  private readonly wanted = newPose();
  private readonly eased = newPose();
  private isPlaced = false;
  mode: CameraId = 'chase';
  /** It stands beside the field. */
  isBeside = false;

  /** `orbit` lets the player move the free camera. */
  constructor(
    private readonly camera: PerspectiveCamera,
    private readonly orbit: OrbitControls,
  ) {}

  use(mode: CameraId): void {
    this.mode = mode;
    this.orbit.enabled = mode === 'free';
    // The free camera starts where the last one stood, and turns around what that looked at.
    if (mode === 'free' && this.isPlaced) {
      this.camera.up.set(0, 1, 0);
      this.orbit.target.copy(this.eased.target);
    }
    this.camera.zoom = mode === 'broadcast' ? BROADCAST_ZOOM : 1;
    this.camera.updateProjectionMatrix();
    this.cut();
  }

  /** The next picture shows the new view at once, without a way there. */
  cut(): void {
    this.isPlaced = false;
  }

  /** `car` is the followed one, when it is on the field. */
  update(car: Object3D | undefined, ball: Vector3, seconds: number): void {
    const { camera, eased, mode, wanted } = this;
    this.isBeside = mode === 'broadcast' || (!car && (mode === 'chase' || mode === 'ball'));
    if (mode === 'free') {
      this.orbit.update();
      return;
    }
    if (mode === 'top') topDownPose(wanted);
    else if (!car || this.isBeside) broadcastPose(ball, wanted);
    else if (mode === 'ball') ballCamPose(car.position, ball, wanted);
    else chasePose(car, wanted);

    const ease = mode === 'broadcast' ? BROADCAST_EASE : EASE;
    const isCut = !this.isPlaced || mode === 'top';
    eased.position.lerp(wanted.position, isCut ? 1 : 1 - Math.exp(-ease * seconds));
    eased.target.lerp(wanted.target, isCut ? 1 : 1 - Math.exp(-1.5 * ease * seconds));
    this.isPlaced = true;
    camera.up.set(0, mode === 'top' ? 0 : 1, mode === 'top' ? 1 : 0);
    camera.position.copy(eased.position);
    camera.lookAt(eased.target);
  }
}
