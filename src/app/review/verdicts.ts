// The player's verdicts on the moments of the review sets, in one file beside the sets.
import { lstatSync } from 'node:fs';
import { join } from 'node:path';
import { writeFileAtomic } from '../../shared/atomic-write';
import { isText } from '../../shared/checks';
import { isObject } from '../../shared/json';
import { setAside } from '../../shared/saved-file';
import { check, parseFile, ReviewFileError, withPlainFile } from './review-file';
import {
  isMomentId,
  isReplayTime,
  isSetId,
  isVerdict,
  MAX_CLAIM,
  MAX_MOMENTS,
  VERDICTS_ID,
  type Verdict,
} from './review-set';
import { isSafeText, MAX_NOTE } from './safe-text';

export interface VerdictRecord {
  verdict: Verdict;
  note: string;
  /** When it was given, as "2026-01-31T18:30:00.000Z". */
  at: string;
  /** The moment as it was then. */
  claim?: string;
  replaySeconds?: number;
}

/** By set, then by moment. */
export type Verdicts = ReadonlyMap<string, ReadonlyMap<string, VerdictRecord>>;

export interface SavedVerdicts {
  verdicts: Verdicts;
  /** Why there are none to show, for the player. */
  problem?: string;
  /** The file was read, but what it holds are no verdicts. */
  isDamaged?: true;
}

/** More than this could not be read back. */
export class ReviewFullError extends Error {}

const FORMAT = { format: 'qmt-review-verdicts', version: 1 };
const MAX_BYTES = 2 * 1024 * 1024;
const MAX_SETS = 50;
const MAX_SET_VERDICTS = 10 * MAX_MOMENTS;

export function readVerdicts(dir: string): SavedVerdicts {
  const path = fileIn(dir);
  let text: string;
  try {
    if (!lstatSync(path, { throwIfNoEntry: false })) return { verdicts: new Map() };
    text = withPlainFile(path, MAX_BYTES, file => file.text());
  } catch (error) {
    return {
      verdicts: new Map(),
      problem: problem(error, 'nothing can be saved until it can be read again'),
    };
  }
  try {
    return { verdicts: parseVerdicts(text) };
  } catch (error) {
    const next = 'the next verdict starts a new one beside it';
    return { verdicts: new Map(), problem: problem(error, next), isDamaged: true };
  }
}

/** Throws, and leaves the saved verdicts as they were, when the new one can't join them. */
export function saveVerdict(dir: string, setId: string, momentId: string, verdict: VerdictRecord): void {
  check(lstatSync(dir).isDirectory(), "the review folder isn't a real folder");
  const saved = readVerdicts(dir);
  if (saved.isDamaged) setAside(fileIn(dir));
  // A file that is only out of reach for now still has the player's verdicts.
  else if (saved.problem) throw new ReviewFileError(saved.problem);
  const ofSet = new Map(saved.verdicts.get(setId)).set(momentId, verdict);
  const verdicts = new Map(saved.verdicts).set(setId, ofSet);
  const sets = sortedObject(verdicts, moments => sortedObject(moments, record => record));
  const text = `${JSON.stringify({ ...FORMAT, sets }, null, 2)}\n`;
  const isFull =
    verdicts.size > MAX_SETS || ofSet.size > MAX_SET_VERDICTS || Buffer.byteLength(text) > MAX_BYTES;
  if (isFull) throw new ReviewFullError();
  writeFileAtomic(fileIn(dir), text);
}

function fileIn(dir: string): string {
  return join(dir, `${VERDICTS_ID}.json`);
}

function problem(error: unknown, next: string): string {
  const reason = error instanceof ReviewFileError ? error.message : "it couldn't be opened";
  return `Your saved verdicts couldn't be read (verdicts.json: ${reason}). That file is kept as it is; ${next}.`;
}

function parseVerdicts(text: string): Verdicts {
  const file = parseFile(text);
  check(isObject(file), "it isn't an object");
  check(hasFields(file, ['format', 'version', 'sets']), "it has fields this version doesn't know");
  const { format, version, sets } = file;
  const isKnown = format === FORMAT.format && version === FORMAT.version;
  check(isKnown, "it isn't a verdicts file this version can read");
  check(isObject(sets) && Object.keys(sets).length <= MAX_SETS, 'its sets are not valid');
  return new Map(Object.entries(sets).map(([id, moments]) => [id, parseSet(id, moments)]));
}

function parseSet(id: string, moments: unknown): Map<string, VerdictRecord> {
  const isValid = isSetId(id) && isObject(moments) && Object.keys(moments).length <= MAX_SET_VERDICTS;
  check(isValid, 'a set in it is not valid');
  const entries = Object.entries(moments as Record<string, unknown>);
  check(
    entries.every(([momentId]) => isMomentId(momentId)),
    'a moment id in it is not valid',
  );
  return new Map(entries.map(([momentId, verdict]) => [momentId, parseVerdict(verdict)]));
}

const TIME = /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(\.\d{1,3})?Z$/;

function parseVerdict(saved: unknown): VerdictRecord {
  check(isObject(saved), "a verdict isn't an object");
  const isKnown = hasFields(saved, ['verdict', 'note', 'at'], ['claim', 'replaySeconds']);
  check(isKnown, "a verdict has fields this version doesn't know");
  const { verdict, note, at, claim, replaySeconds } = saved;
  check(isVerdict(verdict), "a verdict isn't on the fixed list");
  check(isNote(note), "a note isn't valid");
  check(isText(at, TIME), "a verdict's time isn't valid");
  check(claim === undefined || isSafeText(claim, MAX_CLAIM), "a verdict's claim isn't valid");
  check(replaySeconds === undefined || isReplayTime(replaySeconds), "a verdict's moment time isn't valid");
  return saved as unknown as VerdictRecord;
}

/** A note may be empty. */
export function isNote(value: unknown): value is string {
  return isSafeText(value, MAX_NOTE, 0);
}

function hasFields(
  value: Record<string, unknown>,
  required: readonly string[],
  optional: readonly string[] = [],
): boolean {
  const isKnown = (field: string) => required.includes(field) || optional.includes(field);
  return Object.keys(value).every(isKnown) && required.every(field => Object.hasOwn(value, field));
}

/** In the order of the ids. */
function sortedObject<Value, Written>(
  map: ReadonlyMap<string, Value>,
  write: (value: Value) => Written,
): Record<string, Written> {
  const ids = [...map.keys()].sort();
  return Object.fromEntries(ids.map(id => [id, write(map.get(id)!)]));
}
