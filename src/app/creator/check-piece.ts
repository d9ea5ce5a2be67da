// Checks one piece of a design, which may come from a file or a page.
import { isOneOf, isText, isWithin } from '../../shared/checks';
import { isObject } from '../../shared/json';
import { boundsProblem } from './arena-bounds';
import {
  DESIGN_LIMITS,
  type DesignPiece,
  type DesignProblem,
  PIECE_KINDS,
  type ProblemCode,
  SIZE_RANGES,
} from './design';

const PIECE_FIELDS = ['id', 'kind', 'position', 'rotation', 'size', 'label'] as const;
const { angle, coordinate, label: longestLabel, pieceId } = DESIGN_LIMITS;

const ID = /^[A-Za-z0-9][A-Za-z0-9_-]*$/;
/** Control characters but for those from U+0080 on. */
const CONTROL = /[^\P{Cc}\x80-\x9f]/u;

export function isDesignId(value: unknown, longest: number = DESIGN_LIMITS.designId): value is string {
  return isText(value, longest) && ID.test(value);
}

/** A text of one line. */
export function textProblem(value: unknown, longest: number, mayBeEmpty = false): 'bad' | 'long' | undefined {
  if (!isText(value) || CONTROL.test(value) || !(mayBeEmpty || value.trim())) return 'bad';
  return isLonger(value, longest) ? 'long' : undefined;
}

export function isLonger(text: string, longest: number): boolean {
  return text.length > longest && [...text].length > longest;
}

/** Answers a clean copy of the piece, or adds what is wrong with it. */
export function checkPiece(value: unknown, path: string, problems: DesignProblem[]): DesignPiece | undefined {
  if (!isObject(value)) {
    problems.push({ code: 'not-an-object', path });
    return undefined;
  }
  for (const key of Object.keys(value)) {
    if (!isOneOf(key, PIECE_FIELDS)) problems.push({ code: 'unknown-field', path: `${path}.${key}` });
  }
  const before = problems.length;
  const add = (code: ProblemCode, field: string) => problems.push({ code, path: `${path}.${field}` });

  const { id, kind, label } = value;
  if (!isDesignId(id, pieceId)) add('bad-piece-id', 'id');
  if (!isOneOf(kind, PIECE_KINDS)) {
    add('unknown-kind', 'kind');
    return undefined;
  }
  const position = numbers(value.position, ['x', 'y', 'z'], coordinate);
  if (!position) add('bad-position', 'position');
  const rotation = numbers(value.rotation, ['yaw', 'pitch', 'roll'], angle);
  if (!rotation) add('bad-rotation', 'rotation');
  const ranges = Object.entries<readonly [number, number]>(SIZE_RANGES[kind]);
  const size = numbers(
    value.size,
    ranges.map(([key]) => key),
  );
  if (!size) add('bad-size', 'size');
  for (const [key, [min, max]] of size ? ranges : []) {
    if (!isWithin(size?.[key], min, max)) add('size-out-of-range', `size.${key}`);
  }
  const labelProblem = 'label' in value && textProblem(label, longestLabel, true);
  if (labelProblem) add(labelProblem === 'bad' ? 'bad-label' : 'label-too-long', 'label');
  if (problems.length > before) return undefined;

  const clean: unknown = { id, kind, position, rotation, size, ...('label' in value && { label }) };
  const piece = clean as DesignPiece;
  const outside = boundsProblem(piece);
  if (outside) add(outside, 'position');
  return outside ? undefined : piece;
}

/** Exactly these numbers, none of them -0. */
function numbers(
  value: unknown,
  keys: readonly string[],
  limit = Number.MAX_VALUE,
): Record<string, number> | undefined {
  if (!isObject(value) || !Object.keys(value).every(key => keys.includes(key))) return undefined;
  const clean: Record<string, number> = {};
  for (const key of keys) {
    const number = value[key];
    if (!isWithin(number, -limit, limit)) return undefined;
    clean[key] = number + 0;
  }
  return clean;
}
