// A training course that the player designs: one flat list of pieces on the standard arena, and lists that give
// some of them a role. Lengths in uu, angles in degrees; x runs across the field, y along it, z up.

/** What each kind of piece is measured by, and how small and large it may be. */
export const SIZE_RANGES = {
  ring: { radius: [300, 1200], tube: [20, 120] },
  /** A ring on a pole. */
  hoop: { radius: [300, 1200], tube: [20, 120], pole: [50, 2000] },
  block: { x: [16, 4096], y: [16, 4096], z: [16, 2048] },
  ramp: { x: [32, 4096], y: [32, 4096], z: [16, 2048] },
  wall: { length: [64, 8192], height: [32, 2048], thickness: [8, 512] },
  target: { radius: [50, 600] },
  ballSpawn: {},
  carSpawn: {},
  checkpoint: { x: [64, 4096], y: [64, 4096], z: [64, 2048] },
  /** Touching it sends the car back to its spawn. */
  resetZone: { x: [64, 8192], y: [64, 10240], z: [16, 2048] },
} as const satisfies Record<string, Record<string, readonly [min: number, max: number]>>;

export type PieceKind = keyof typeof SIZE_RANGES;
export type PieceSize<Kind extends PieceKind = PieceKind> = {
  [key in keyof (typeof SIZE_RANGES)[Kind]]: number;
};

export const PIECE_KINDS = Object.keys(SIZE_RANGES) as PieceKind[];
export const CHECKPOINT_KINDS = ['checkpoint', 'ring', 'hoop', 'target'] as const satisfies PieceKind[];

/** The size of a piece that is newly placed. */
export const DEFAULT_SIZES: { readonly [Kind in PieceKind]: Readonly<PieceSize<Kind>> } = {
  ring: { radius: 400, tube: 40 },
  hoop: { radius: 400, tube: 40, pole: 400 },
  block: { x: 256, y: 256, z: 256 },
  ramp: { x: 512, y: 512, z: 256 },
  wall: { length: 1024, height: 256, thickness: 64 },
  target: { radius: 200 },
  ballSpawn: {},
  carSpawn: {},
  checkpoint: { x: 512, y: 512, z: 512 },
  resetZone: { x: 1024, y: 1024, z: 64 },
};

export interface Position {
  x: number;
  y: number;
  z: number;
}

export interface Rotation {
  yaw: number;
  pitch: number;
  roll: number;
}

export interface PieceOf<Kind extends PieceKind> {
  id: string;
  kind: Kind;
  position: Position;
  rotation: Rotation;
  size: PieceSize<Kind>;
  label?: string;
}

export type DesignPiece = { [Kind in PieceKind]: PieceOf<Kind> }[PieceKind];

/** The planner's snap steps. */
export const GRIDS = [32, 64, 128] as const;
export const DEFAULT_GRID = 64;

export const DESIGN_SCHEMA = 1;
export const DESIGN_FORMAT = 'veldane-map-design';
export const DESIGN_ARENA = 'soccar-standard';

export interface MapDesign {
  schema: typeof DESIGN_SCHEMA;
  format: typeof DESIGN_FORMAT;
  id: string;
  name: string;
  arena: typeof DESIGN_ARENA;
  grid: (typeof GRIDS)[number];
  created: string;
  modified: string;
  /** Of the app that the design was started in. */
  veldaneVersion: string;
  pieces: DesignPiece[];
  /** Ids of pieces, in the order in which the car takes them. */
  checkpoints: string[];
  /** The car starts at the first, and reset zones send it back there. */
  carSpawns: string[];
  ballSpawn: string | null;
  resetZones: string[];
  notes?: string;
}

export const DESIGN_LIMITS = {
  /** Kept on this PC. */
  designs: 200,
  pieces: 400,
  checkpoints: 64,
  carSpawnsMin: 1,
  carSpawnsMax: 8,
  // Characters, however many code units each takes.
  name: 60,
  label: 40,
  notes: 2000,
  veldaneVersion: 40,
  designId: 64,
  pieceId: 40,
  /** A whole turn either way. */
  angle: 360,
  /** The arena lies far inside it. */
  coordinate: 100_000,
} as const;

/** A design as the list of all designs shows it. */
export interface DesignSummary {
  id: string;
  name: string;
  modified: string;
  pieces: number;
  checkpoints: number;
}

export function designSummary({ checkpoints, id, modified, name, pieces }: MapDesign): DesignSummary {
  return { id, name, modified, pieces: pieces.length, checkpoints: checkpoints.length };
}

/** Why a design or a change of it is refused. */
export type ProblemCode =
  | 'not-an-object'
  | 'unknown-field'
  | 'bad-schema'
  | 'bad-format'
  | 'bad-id'
  | 'bad-name'
  | 'name-too-long'
  | 'bad-arena'
  | 'bad-grid'
  | 'bad-date'
  | 'bad-version'
  | 'bad-notes'
  | 'notes-too-long'
  | 'bad-list'
  | 'too-many-pieces'
  | 'bad-piece-id'
  | 'unknown-kind'
  | 'bad-position'
  | 'bad-rotation'
  | 'bad-size'
  | 'size-out-of-range'
  | 'bad-label'
  | 'label-too-long'
  | 'below-floor'
  | 'outside-arena'
  | 'duplicate-id'
  | 'listed-twice'
  | 'dangling-id'
  | 'wrong-kind'
  | 'too-many-checkpoints'
  | 'too-few-car-spawns'
  | 'too-many-car-spawns'
  | 'not-listed'
  // Of a change alone:
  | 'nothing-selected'
  | 'no-such-piece'
  | 'one-ball-spawn'
  | 'not-a-checkpoint-kind';

export interface DesignProblem {
  code: ProblemCode;
  /** Such as "pieces[3].size.radius"; empty for the design itself. */
  path: string;
}
