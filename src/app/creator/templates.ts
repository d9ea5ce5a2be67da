// The courses that a new design can start from.
import { roundTo } from '../../shared/round';
import {
  DEFAULT_GRID,
  DESIGN_ARENA,
  DESIGN_FORMAT,
  DESIGN_SCHEMA,
  type DesignPiece,
  type MapDesign,
  type PieceKind,
  type PieceOf,
  type PieceSize,
  type Rotation,
} from './design';

export const TEMPLATE_IDS = ['sample', 'rings', 'dribble', 'gallery', 'empty'] as const;
export type TemplateId = (typeof TEMPLATE_IDS)[number];

export const TEMPLATE_NAMES: Record<TemplateId, string> = {
  sample: 'Veldane sample',
  rings: 'Rings course',
  dribble: 'Dribble lane',
  gallery: 'Shooting gallery',
  empty: 'Empty',
};

/** No sample map comes with the app yet: its template is the rings course, and the page says so. */
export const SAMPLE_IS_PLACEHOLDER = true;

type Course = Pick<MapDesign, 'pieces' | 'checkpoints' | 'carSpawns' | 'ballSpawn' | 'resetZones'>;
type Place = readonly [x: number, y: number, z: number];

const COURSES: Record<TemplateId, () => Course> = {
  sample: ringsCourse,
  rings: ringsCourse,
  dribble: dribbleLane,
  gallery: shootingGallery,
  empty: () =>
    course([place('carSpawn', [0, -2000, 17], {}, { yaw: 90 }), place('ballSpawn', [0, 0, 93], {})]),
};

export interface NewDesign {
  id: string;
  /** The template's own when left out. */
  name?: string;
  now: Date;
  veldaneVersion: string;
}

export function templateDesign(
  template: TemplateId,
  { id, name, now, veldaneVersion }: NewDesign,
): MapDesign {
  return {
    schema: DESIGN_SCHEMA,
    format: DESIGN_FORMAT,
    id,
    name: name ?? TEMPLATE_NAMES[template],
    arena: DESIGN_ARENA,
    grid: DEFAULT_GRID,
    created: now.toISOString(),
    modified: now.toISOString(),
    veldaneVersion,
    ...COURSES[template](),
  };
}

/** Twelve rings along an S, over a floor that sends the car back. */
function ringsCourse(): Course {
  const last = 11;
  const rings = Array.from({ length: last + 1 }, (_, ring) => {
    const t = ring / last;
    const turn = 2 * Math.PI * t;
    const heading = Math.atan2(7200, 2200 * 2 * Math.PI * Math.cos(turn));
    return place(
      'ring',
      [whole(2200 * Math.sin(turn)), whole(-3600 + 7200 * t), whole(600 + 500 * Math.sin(Math.PI * t))],
      { radius: 400, tube: 40 },
      { yaw: whole((heading * 180) / Math.PI) },
    );
  });
  return course([
    place('carSpawn', [0, -5300, 17], {}, { yaw: 90 }),
    ...rings,
    place('resetZone', [0, 400, 32], { x: 6400, y: 8000, z: 64 }),
  ]);
}

function dribbleLane(): Course {
  const wall = { length: 6400, height: 256, thickness: 64 };
  const post = { x: 256, y: 256, z: 512 };
  const gate = { x: 704, y: 128, z: 512 };
  return course([
    place('carSpawn', [0, -3600, 17], {}, { yaw: 90 }),
    place('ballSpawn', [0, -3200, 93], {}),
    place('wall', [-400, 0, 128], wall, { yaw: 90 }),
    place('wall', [400, 0, 128], wall, { yaw: 90 }),
    place('block', [-560, 3328, 256], post),
    place('block', [560, 3328, 256], post),
    place('checkpoint', [0, -2800, 256], gate),
    place('checkpoint', [0, 3000, 256], gate),
  ]);
}

function shootingGallery(): Course {
  const onWall = (x: number, z: number) => place('target', [x, 5100, z], { radius: 200 }, { yaw: -90 });
  const onCeiling = (x: number, y: number) => place('target', [x, y, 2030], { radius: 200 }, { pitch: -90 });
  return course([
    place('carSpawn', [0, 0, 17], {}, { yaw: 90 }),
    place('ballSpawn', [0, 1000, 93], {}),
    ...[onWall(-1800, 1000), onWall(-600, 1400), onWall(600, 1400), onWall(1800, 1000)],
    ...[onCeiling(-1200, 2600), onCeiling(1200, 2600), onCeiling(0, 3800)],
  ]);
}

function place<Kind extends PieceKind>(
  kind: Kind,
  [x, y, z]: Place,
  size: PieceSize<Kind>,
  rotation: Partial<Rotation> = {},
): Omit<PieceOf<Kind>, 'id'> {
  return { kind, position: { x, y, z }, rotation: { yaw: 0, pitch: 0, roll: 0, ...rotation }, size };
}

/** Names the pieces, and gives each the role that a piece of its kind has in these courses. */
function course(placed: readonly Omit<DesignPiece, 'id'>[]): Course {
  const pieces = placed.map((piece, index) => ({ id: `p${index + 1}`, ...piece }) as DesignPiece);
  const idsOf = (...kinds: PieceKind[]) =>
    pieces.filter(({ kind }) => kinds.includes(kind)).map(({ id }) => id);
  return {
    pieces,
    checkpoints: idsOf('ring', 'checkpoint', 'target'),
    carSpawns: idsOf('carSpawn'),
    ballSpawn: idsOf('ballSpawn')[0] ?? null,
    resetZones: idsOf('resetZone'),
  };
}

function whole(value: number): number {
  return roundTo(value, 0);
}
