// The one check that every design passes: from a file, from the page, and after each change on the page.
import { isOneOf, isText } from '../../shared/checks';
import { isObject } from '../../shared/json';
import { checkPiece, isDesignId, isLonger, textProblem } from './check-piece';
import {
  CHECKPOINT_KINDS,
  DESIGN_ARENA,
  DESIGN_FORMAT,
  DESIGN_LIMITS,
  DESIGN_SCHEMA,
  type DesignPiece,
  type DesignProblem,
  GRIDS,
  type MapDesign,
  type PieceKind,
  type ProblemCode,
} from './design';

export type Validation = { ok: true; design: MapDesign } | { ok: false; problems: DesignProblem[] };

const DESIGN_FIELDS: readonly string[] = [
  ...['schema', 'format', 'id', 'name', 'arena', 'grid', 'created', 'modified', 'veldaneVersion'],
  ...['pieces', 'checkpoints', 'carSpawns', 'ballSpawn', 'resetZones', 'notes'],
];

const UTC_TIME =
  /^\d{4}-(?:0[1-9]|1[0-2])-(?:0[1-9]|[12]\d|3[01])T(?:[01]\d|2[0-3])(?::[0-5]\d){2}(?:\.\d{1,3})?Z$/;
/** Control characters other than tabs and line feeds, and but for those from U+0080 on. */
const CONTROL_IN_NOTES = /[^\P{Cc}\t\n\x80-\x9f]/u;

/** Answers a clean copy, or every problem in a fixed order: the page tells the player of the first. */
export function validateDesign(value: unknown): Validation {
  if (!isObject(value)) return { ok: false, problems: [{ code: 'not-an-object', path: '' }] };
  const problems: DesignProblem[] = [];
  checkHead(value, problems);
  const found = checkPieces(value.pieces, problems);
  const roles = checkRoles(value, found, problems);
  if (problems.length > 0) return { ok: false, problems };

  const { created, id, modified, name, notes, veldaneVersion } = value as unknown as MapDesign;
  const design: MapDesign = {
    schema: DESIGN_SCHEMA,
    format: DESIGN_FORMAT,
    id,
    name,
    arena: DESIGN_ARENA,
    grid: value.grid as MapDesign['grid'],
    created,
    modified,
    veldaneVersion,
    pieces: found.pieces,
    ...roles,
    ...('notes' in value && { notes }),
  };
  return { ok: true, design };
}

function checkHead(value: Record<string, unknown>, problems: DesignProblem[]): void {
  const unless = (isRight: boolean, code: ProblemCode, path: string) => {
    if (!isRight) problems.push({ code, path });
  };
  for (const key of Object.keys(value)) unless(DESIGN_FIELDS.includes(key), 'unknown-field', key);
  unless(value.schema === DESIGN_SCHEMA, 'bad-schema', 'schema');
  unless(value.format === DESIGN_FORMAT, 'bad-format', 'format');
  unless(isDesignId(value.id), 'bad-id', 'id');
  const nameProblem = textProblem(value.name, DESIGN_LIMITS.name);
  unless(!nameProblem, nameProblem === 'long' ? 'name-too-long' : 'bad-name', 'name');
  unless(value.arena === DESIGN_ARENA, 'bad-arena', 'arena');
  unless(isOneOf(value.grid, GRIDS), 'bad-grid', 'grid');
  unless(isText(value.created, UTC_TIME), 'bad-date', 'created');
  unless(isText(value.modified, UTC_TIME), 'bad-date', 'modified');
  unless(!textProblem(value.veldaneVersion, DESIGN_LIMITS.veldaneVersion), 'bad-version', 'veldaneVersion');
  if (!('notes' in value)) return;
  const { notes } = value;
  if (!isText(notes) || CONTROL_IN_NOTES.test(notes)) problems.push({ code: 'bad-notes', path: 'notes' });
  else unless(!isLonger(notes, DESIGN_LIMITS.notes), 'notes-too-long', 'notes');
}

interface FoundPieces {
  pieces: DesignPiece[];
  /** Of every piece that has one, sound or not. */
  ids: Set<string>;
  /** Every piece that could have a role, sound or not. */
  named: { id: string; kind: unknown; path: string }[];
}

function checkPieces(value: unknown, problems: DesignProblem[]): FoundPieces {
  const found: FoundPieces = { pieces: [], ids: new Set(), named: [] };
  if (!Array.isArray(value)) {
    problems.push({ code: 'bad-list', path: 'pieces' });
    return found;
  }
  if (value.length > DESIGN_LIMITS.pieces) problems.push({ code: 'too-many-pieces', path: 'pieces' });
  for (const [index, entry] of value.entries()) {
    const id = isObject(entry) && isText(entry.id) ? entry.id : undefined;
    if (index < DESIGN_LIMITS.pieces) {
      const path = `pieces[${index}]`;
      const piece = checkPiece(entry, path, problems);
      if (piece) found.pieces.push(piece);
      if (id !== undefined) {
        if (found.ids.has(id)) problems.push({ code: 'duplicate-id', path: `${path}.id` });
        found.named.push({ id, kind: entry.kind, path });
      }
    }
    if (id !== undefined) found.ids.add(id);
  }
  return found;
}

type Roles = Pick<MapDesign, 'checkpoints' | 'carSpawns' | 'ballSpawn' | 'resetZones'>;

function checkRoles(value: Record<string, unknown>, found: FoundPieces, problems: DesignProblem[]): Roles {
  const kinds = new Map(found.pieces.map(({ id, kind }) => [id, kind]));
  const checkId = (id: string, allowed: readonly PieceKind[], path: string) => {
    const kind = kinds.get(id);
    if (!found.ids.has(id)) problems.push({ code: 'dangling-id', path });
    else if (kind && !allowed.includes(kind)) problems.push({ code: 'wrong-kind', path });
  };
  const checkList = (name: keyof Roles, allowed: readonly PieceKind[]): string[] => {
    const list = value[name];
    if (!Array.isArray(list) || !list.every(id => isText(id))) {
      problems.push({ code: 'bad-list', path: name });
      return [];
    }
    const seen = new Set<string>();
    for (const [index, id] of list.entries()) {
      const path = `${name}[${index}]`;
      if (seen.has(id)) problems.push({ code: 'listed-twice', path });
      seen.add(id);
      checkId(id, allowed, path);
    }
    return [...list];
  };

  const checkpoints = checkList('checkpoints', CHECKPOINT_KINDS);
  if (checkpoints.length > DESIGN_LIMITS.checkpoints) {
    problems.push({ code: 'too-many-checkpoints', path: 'checkpoints' });
  }
  const carSpawns = checkList('carSpawns', ['carSpawn']);
  if (Array.isArray(value.carSpawns) && carSpawns.length < DESIGN_LIMITS.carSpawnsMin) {
    problems.push({ code: 'too-few-car-spawns', path: 'carSpawns' });
  }
  if (carSpawns.length > DESIGN_LIMITS.carSpawnsMax) {
    problems.push({ code: 'too-many-car-spawns', path: 'carSpawns' });
  }
  const resetZones = checkList('resetZones', ['resetZone']);
  const ballSpawn = isText(value.ballSpawn) ? value.ballSpawn : null;
  if (ballSpawn !== null) checkId(ballSpawn, ['ballSpawn'], 'ballSpawn');
  else if (value.ballSpawn !== null) problems.push({ code: 'bad-list', path: 'ballSpawn' });

  const listed = new Map<unknown, Set<unknown>>([
    ['checkpoint', new Set(checkpoints)],
    ['carSpawn', new Set(carSpawns)],
    ['resetZone', new Set(resetZones)],
    ['ballSpawn', new Set([ballSpawn])],
  ]);
  for (const { id, kind, path } of found.named) {
    if (listed.get(kind)?.has(id) === false) problems.push({ code: 'not-listed', path });
  }
  return { checkpoints, carSpawns, ballSpawn, resetZones };
}
