// The ball, and the small signs that point at a car or a place. In uu.
import {
  type ColorRepresentation,
  ConeGeometry,
  EdgesGeometry,
  Group,
  IcosahedronGeometry,
  LineBasicMaterial,
  LineSegments,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  TorusGeometry,
} from 'three';
import { glow } from './materials';

/** As drawn: a little larger than the ball that the cars' reach reckons with. */
export const DRAWN_BALL_RADIUS = 92.75;

export interface BallModel {
  group: Group;
  /** Shines after a touch, by its emissive intensity. */
  core: MeshStandardMaterial;
}

export function buildBall(): BallModel {
  const core = new MeshStandardMaterial({
    ...{ color: '#c6cfdf', roughness: 0.5, metalness: 0.15, flatShading: true },
    ...{ emissive: '#9fdcff', emissiveIntensity: 0 },
  });
  const body = new Mesh(new IcosahedronGeometry(DRAWN_BALL_RADIUS, 2), core);
  body.castShadow = true;
  const seams = new LineSegments(
    new EdgesGeometry(new IcosahedronGeometry(DRAWN_BALL_RADIUS * 1.004, 1)),
    new LineBasicMaterial(glow('#9fdcff', 1.25)),
  );
  const group = new Group();
  group.add(body, seams);
  return { group, core };
}

/** A ring that lies on the ground. */
export function buildMarker(color: ColorRepresentation): Mesh {
  const material = new MeshBasicMaterial({ ...glow(color, 1.5), transparent: true, opacity: 0.85 });
  return new Mesh(new TorusGeometry(70, 5, 8, 40).rotateX(Math.PI / 2), material);
}

/** Floats above a car and points down at it. */
export function buildChevron(color: ColorRepresentation): Mesh {
  return new Mesh(new ConeGeometry(14, 28, 3).rotateX(Math.PI), new MeshBasicMaterial(glow(color, 1.25)));
}
