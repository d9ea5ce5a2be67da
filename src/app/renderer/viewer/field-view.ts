// From the replay's space into the scene's, where y is up. An orange player sees the field turned half round, so
// that the own goal is always at the same end. Every position and rotation on screen goes through here.
import type { Object3D, Quaternion, Vector3 } from 'three';
import type { BodySample } from './sampling';

export class FieldView {
  private readonly side: 1 | -1;

  constructor(readonly isTurned: boolean) {
    this.side = isTurned ? -1 : 1;
  }

  view3(x: number, y: number, z: number, into: Vector3): Vector3 {
    return into.set(this.side * x, z, this.side * y);
  }

  /** Swapping two axes mirrors space, so a rotation also changes its sense. */
  viewQuat({ qw, qx, qy, qz }: BodySample, into: Quaternion): Quaternion {
    return this.isTurned ? into.set(-qy, qw, qx, qz) : into.set(-qx, -qz, -qy, qw);
  }

  place(object: Object3D, body: BodySample): void {
    this.view3(body.x, body.y, body.z, object.position);
    this.viewQuat(body, object.quaternion);
  }
}
