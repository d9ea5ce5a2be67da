// The ball, and the small signs that point at a car or a place. In uu.
import {
  BufferGeometry,
  type ColorRepresentation,
  ConeGeometry,
  Group,
  IcosahedronGeometry,
  LineBasicMaterial,
  LineSegments,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  SphereGeometry,
  TorusGeometry,
  Vector3,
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
    color: '#aeb9cc',
    roughness: 0.5,
    metalness: 0.15,
    emissive: '#9fdcff',
    emissiveIntensity: 0,
  });
  const body = new Mesh(new SphereGeometry(DRAWN_BALL_RADIUS, 40, 28), core);
  body.castShadow = true;
  const group = new Group();
  group.add(body, new LineSegments(seams(), new LineBasicMaterial(glow('#9fdcff', 1.25))));
  return { group, core };
}

/** Pieces that a seam is bent from, so that it lies on the ball. */
const SEAM_PIECES = 4;

/** The seams of a football: a hexagon on every face of an icosahedron, with pentagons between them. */
function seams(): BufferGeometry {
  const { position } = new IcosahedronGeometry(1).attributes;
  const points: Vector3[] = [];
  for (let face = 0; face < position.count; face += 3) {
    const corners = [0, 1, 2].map(corner => new Vector3().fromBufferAttribute(position, face + corner));
    const hexagon = corners.flatMap((corner, index) =>
      [1 / 3, 2 / 3].map(part => corner.clone().lerp(corners[(index + 1) % 3], part)),
    );
    for (const [index, from] of hexagon.entries()) {
      const to = hexagon[(index + 1) % hexagon.length];
      for (let piece = 0; piece < SEAM_PIECES; piece++) {
        points.push(
          from.clone().lerp(to, piece / SEAM_PIECES),
          from.clone().lerp(to, (piece + 1) / SEAM_PIECES),
        );
      }
    }
  }
  for (const point of points) point.setLength(DRAWN_BALL_RADIUS * 1.006);
  return new BufferGeometry().setFromPoints(points);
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
