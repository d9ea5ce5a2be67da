// How far the pointer has taken a piece, across the floor or up and down.
import { type Camera, Plane, type Ray, Vector3 } from 'three';
import type { Position } from '../../../creator/design';

/** Answers the way from where the pointer took a piece to where a ray from the camera points now. */
export type Drag = (ray: Ray) => Position | undefined;

const UP = new Vector3(0, 1, 0);

export function floorDrag(hit: Vector3, taken: Ray): Drag {
  const way = wayAlong(UP, hit, taken);
  return ray => {
    const gone = way(ray);
    return gone && { x: gone.x, y: gone.z, z: 0 };
  };
}

/** The piece follows the pointer up the screen. From straight above it rises, too, though nobody sees how far. */
export function liftDrag(hit: Vector3, taken: Ray, camera: Camera): Drag {
  const way = wayAlong(camera.getWorldDirection(new Vector3()), hit, taken);
  const screenUp = new Vector3().setFromMatrixColumn(camera.matrixWorld, 1);
  const steepness = Math.max(0.7, screenUp.y);
  return ray => {
    const gone = way(ray);
    return gone && { x: 0, y: 0, z: gone.dot(screenUp) / steepness };
  };
}

function wayAlong(normal: Vector3, hit: Vector3, taken: Ray): (ray: Ray) => Vector3 | undefined {
  const plane = new Plane().setFromNormalAndCoplanarPoint(normal, hit);
  const from = taken.intersectPlane(plane, new Vector3()) ?? hit.clone();
  return ray => ray.intersectPlane(plane, new Vector3())?.sub(from);
}
