// Moves the camera through a match as the player has chosen.
import { type Object3D, type PerspectiveCamera, Vector3 } from 'three';
import type { OrbitControls } from 'three/addons/controls/OrbitControls.js';
import {
  ballCamPose,
  broadcastPose,
  type CameraPose,
  chasePose,
  keepAway,
  topDownPose,
} from './camera-poses';
import type { CameraId } from './keys';

/** How fast a camera follows, per second; what it looks at, half as fast again. */
const EASE = 7;
const BROADCAST_EASE = 3;
/** How far up the roof of a car points, of 1, that stands on its wheels. */
const UPRIGHT = 0.5;
/** uu: a car that gets farther from one picture to the next hasn't driven there. */
const PUT_THERE = 2500;

const newPose = (): CameraPose => ({ position: new Vector3(), target: new Vector3(), zoom: 1 });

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

  /** A camera behind a car rises and falls together with it, or else the car would leave the picture. */
  private goAlong(car: Vector3): void {
    const { carWas, pose } = this;
    // It comes back somewhere else, or is put there for a kickoff.
    if (!carWas || carWas.distanceTo(car) >= PUT_THERE) {
      this.cut();
      return;
    }
    pose.position.y += car.y - carWas.y;
    pose.target.y += car.y - carWas.y;
  }

  private want(car: Vector3 | undefined, ball: Vector3): void {
    const { ahead, isPlaced, mode, wanted } = this;
    if (mode === 'top') topDownPose(wanted);
    else if (mode === 'broadcast' || !(car || isPlaced)) broadcastPose(ball, car ?? ball, wanted);
    // Where the car was demolished, the camera waits and watches the ball, as in the game.
    else if (!car) wanted.target.copy(ball);
    else if (mode === 'ball') ballCamPose(car, ball, ahead, wanted);
    else chasePose(car, ball, ahead, wanted);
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
    if (isBehind && car) this.goAlong(car.position);
    this.carWas = car?.position.clone();
    if (car) this.turnWith(car);
    this.want(car?.position, ball);

    const ease = mode === 'broadcast' ? BROADCAST_EASE : EASE;
    const isCut = !this.isPlaced || mode === 'top';
    const part = (speed: number) => (isCut ? 1 : 1 - Math.exp(-speed * seconds));
    pose.position.lerp(wanted.position, part(ease));
    pose.target.lerp(wanted.target, part(1.5 * ease));
    pose.zoom += (wanted.zoom - pose.zoom) * part(ease);
    if (isBehind && car) keepAway(pose.position, car.position);
    this.isPlaced = true;
    camera.up.set(0, mode === 'top' ? 0 : 1, mode === 'top' ? 1 : 0);
    camera.position.copy(pose.position);
    camera.lookAt(pose.target);
    this.zoomTo(pose.zoom);
  }
}
