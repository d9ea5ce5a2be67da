// The pieces of a design as solids with flat faces, as UDK builds them. In a piece's own frame: x forward, y to the
// right, z up.
import type { DesignPiece } from '../design';
import { TARGET_THICKNESS } from '../piece-geometry';

export type Point = readonly [x: number, y: number, z: number];

export interface Polygon {
  /** Points out of the solid. */
  normal: Point;
  /** Counter-clockwise as seen from outside. */
  vertices: Point[];
}

export type Solid = Polygon[];

export interface PieceSolids {
  brushes: Solid[];
  /** What the car or the ball sets off when it touches it. */
  volume?: Solid;
}

const RING_SEGMENTS = 16;
const TARGET_SIDES = 8;
/** Of the volume that fills a ring. */
const DISC_SIDES = 16;
/** How far the volume of a target reaches out of each face. */
const TARGET_REACH = 50;

export function pieceSolids(piece: DesignPiece, isCheckpoint: boolean): PieceSolids {
  switch (piece.kind) {
    case 'ring':
    case 'hoop': {
      const { radius, tube } = piece.size;
      const brushes = ringSolids(radius, tube);
      if (piece.kind === 'hoop') {
        const { pole } = piece.size;
        brushes.push(boxSolid(tube, tube, pole, [0, 0, -(radius + tube / 2 + pole / 2)]));
      }
      const filling = () => prismSolid(DISC_SIDES, radius - tube / 2, tube);
      return { brushes, ...(isCheckpoint && { volume: filling() }) };
    }
    case 'block':
      return { brushes: [boxSolid(piece.size.x, piece.size.y, piece.size.z)] };
    case 'ramp':
      return { brushes: [wedgeSolid(piece.size.x, piece.size.y, piece.size.z)] };
    case 'wall': {
      const { height, length, thickness } = piece.size;
      return { brushes: [boxSolid(length, thickness, height)] };
    }
    case 'target': {
      const { radius } = piece.size;
      return {
        brushes: [prismSolid(TARGET_SIDES, radius, TARGET_THICKNESS)],
        volume: prismSolid(TARGET_SIDES, radius, TARGET_THICKNESS + 2 * TARGET_REACH),
      };
    }
    case 'checkpoint':
    case 'resetZone':
      return { brushes: [], volume: boxSolid(piece.size.x, piece.size.y, piece.size.z) };
    default:
      return { brushes: [] };
  }
}

/** A ring of straight blocks, to pass through along x. */
function ringSolids(radius: number, tube: number): Solid[] {
  const inner = radius - tube / 2;
  const outer = radius + tube / 2;
  return Array.from({ length: RING_SEGMENTS }, (_, segment) => {
    const from = (2 * Math.PI * segment) / RING_SEGMENTS;
    const to = (2 * Math.PI * (segment + 1)) / RING_SEGMENTS;
    const points = [-tube / 2, tube / 2].flatMap(x => [
      around(inner, from, x),
      around(outer, from, x),
      around(outer, to, x),
      around(inner, to, x),
    ]);
    return solidFrom(points, RING_SEGMENT_FACES);
  });
}

function around(radius: number, angle: number, x: number): Point {
  return [x, radius * Math.cos(angle), radius * Math.sin(angle)];
}

function boxSolid(x: number, y: number, z: number, centre: Point = [0, 0, 0]): Solid {
  const points: Point[] = [];
  for (const atX of [-x / 2, x / 2]) {
    for (const atY of [-y / 2, y / 2]) {
      for (const atZ of [-z / 2, z / 2]) points.push([centre[0] + atX, centre[1] + atY, centre[2] + atZ]);
    }
  }
  return solidFrom(points, BOX_FACES);
}

/** Rises from the ground at its back to an upright end in front. */
function wedgeSolid(x: number, y: number, z: number): Solid {
  const [back, front, left, right, bottom, top] = [-x / 2, x / 2, -y / 2, y / 2, -z / 2, z / 2];
  const points: Point[] = [
    [back, left, bottom],
    [front, left, bottom],
    [front, right, bottom],
    [back, right, bottom],
    [front, left, top],
    [front, right, top],
  ];
  return solidFrom(points, WEDGE_FACES);
}

/** A disc with so many sides that faces along x. */
function prismSolid(sides: number, radius: number, depth: number): Solid {
  const corners = Array.from({ length: sides }, (_, corner) => corner);
  const points = [-depth / 2, depth / 2].flatMap(x =>
    corners.map(corner => around(radius, (2 * Math.PI * corner) / sides, x)),
  );
  return solidFrom(points, [
    [...corners].reverse(),
    corners.map(corner => sides + corner),
    ...corners.map(corner => {
      const next = (corner + 1) % sides;
      return [corner, next, sides + next, sides + corner];
    }),
  ]);
}

// The corners of each face by their place among the points, counter-clockwise as seen from outside.
const BOX_FACES = [
  [0, 1, 3, 2],
  [4, 6, 7, 5],
  [0, 4, 5, 1],
  [2, 3, 7, 6],
  [0, 2, 6, 4],
  [1, 5, 7, 3],
];
const WEDGE_FACES = [
  [3, 2, 1, 0],
  [2, 5, 4, 1],
  [4, 5, 3, 0],
  [1, 4, 0],
  [5, 2, 3],
];
const RING_SEGMENT_FACES = [
  [3, 2, 1, 0],
  [5, 6, 7, 4],
  [1, 5, 4, 0],
  [2, 6, 5, 1],
  [3, 7, 6, 2],
  [0, 4, 7, 3],
];

function solidFrom(points: readonly Point[], faces: readonly (readonly number[])[]): Solid {
  return faces.map(face => {
    const vertices = face.map(index => withoutDust(points[index]));
    return { normal: normalOf(vertices), vertices };
  });
}

function normalOf(vertices: readonly Point[]): Point {
  let [x, y, z] = [0, 0, 0];
  for (const [index, a] of vertices.entries()) {
    const b = vertices[(index + 1) % vertices.length];
    x += (a[1] - b[1]) * (a[2] + b[2]);
    y += (a[2] - b[2]) * (a[0] + b[0]);
    z += (a[0] - b[0]) * (a[1] + b[1]);
  }
  return unit([x, y, z]);
}

export function unit([x, y, z]: Point): Point {
  const length = Math.hypot(x, y, z);
  return withoutDust([x / length, y / length, z / length]);
}

/** Sines and cosines leave tiny numbers where there should be none. */
export function withoutDust([x, y, z]: Point): Point {
  const clean = (value: number) => (Math.abs(value) < 1e-9 ? 0 : value);
  return [clean(x), clean(y), clean(z)];
}
