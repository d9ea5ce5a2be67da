// Where the camera of the plan stands, and what it takes for left and right.
import type { Camera } from 'three';
import type { OrbitControls } from 'three/addons/controls/OrbitControls.js';
import type { Position } from '../../../creator/design';
import { scenePoint } from './piece-models';

/** From above, and as a player in front of the blue goal sees the field. */
export type PlanView = 'plan' | 'eye';

const VIEWS: Record<PlanView, { from: Position; to: Position }> = {
  // Looking down exactly, a camera could not tell which way is up.
  plan: { from: { x: 0, y: 1, z: 14_000 }, to: { x: 0, y: 0, z: 0 } },
  eye: { from: { x: 0, y: -6200, z: 400 }, to: { x: 0, y: 0, z: 300 } },
};

export function placeCamera(orbit: OrbitControls, view: PlanView): void {
  scenePoint(VIEWS[view].from, orbit.object.position);
  scenePoint(VIEWS[view].to, orbit.target);
  orbit.update();
}

/** The side of the arena that lies most to the right on screen, or away from the viewer, as a step of 1 uu. */
export function floorStep(camera: Camera, towards: 'right' | 'away'): { x: number; y: number } {
  camera.updateMatrixWorld();
  const { elements } = camera.matrixWorld;
  const right = { x: elements[0], y: elements[2] };
  const { x, y } = towards === 'right' ? right : { x: right.y, y: -right.x };
  return Math.abs(x) >= Math.abs(y) ? { x: Math.sign(x), y: 0 } : { x: 0, y: Math.sign(y) };
}
