// The format of a review set: moments of the player's replays, each with a claim for the player to judge.
import { isText, isWithin } from '../../shared/checks';
import { check, checkFields, parseFile } from './review-file';
import { isSafeText } from './safe-text';

export const VERDICT_LABELS = {
  fake: 'Fake',
  'plain-whiff': 'Plain whiff',
  neither: 'Neither',
  right: 'Right',
  'wrong-result': 'Wrong result',
  'not-this-mechanic': 'Not this mechanic',
};

export type Verdict = keyof typeof VERDICT_LABELS;

export interface ReviewSet {
  id: string;
  title: string;
  question?: string;
  /** In the order they are offered. */
  verdicts: Verdict[];
  moments: ReviewMoment[];
}

export interface ReviewMoment {
  id: string;
  /** The replay's file name. */
  replay: string;
  /** When in the replay. */
  replaySeconds: number;
  /** The game's clock as it shows then. */
  clock: string;
  /** What is said to have happened. */
  claim: string;
  players: string[];
  matchId?: string;
  matchGuid?: string;
  date?: string;
  detail?: string;
}

export const MAX_SET_BYTES = 256 * 1024;
export const MAX_MOMENTS = 500;
export const MAX_CLAIM = 160;
const MAX_REPLAY_SECONDS = 3 * 60 * 60;

/** The name of the file with the verdicts, which lies beside the sets. */
export const VERDICTS_ID = 'verdicts';

export function isSetId(value: unknown): value is string {
  return isText(value, /^[a-z0-9][a-z0-9-]{0,31}$/) && value !== VERDICTS_ID;
}

export function isMomentId(value: unknown): value is string {
  return isText(value, /^[A-Za-z0-9][A-Za-z0-9._-]{0,63}$/);
}

export function isVerdict(value: unknown): value is Verdict {
  return isText(value) && Object.hasOwn(VERDICT_LABELS, value);
}

export function isReplayTime(value: unknown): value is number {
  return isWithin(value, 0, MAX_REPLAY_SECONDS);
}

/** `expectedId` is the name of the set's file. */
export function parseReviewSet(text: string, expectedId: string): ReviewSet {
  const file = parseFile(text);
  checkFields(file, 'the file', ['format', 'version', 'id', 'title', 'verdicts', 'moments'], ['question']);
  const { format, version, id, title, question, verdicts, moments } = file;
  check(format === 'qmt-review-set' && version === 1, "it isn't a review set this version can read");
  check(id === expectedId && isSetId(id), "its id doesn't match its file name");
  const areVerdicts = isList(verdicts, 2, 6) && verdicts.every(isVerdict) && areDifferent(verdicts);
  check(areVerdicts, 'its verdicts must be two to six different ones from the fixed list');
  check(isList(moments, 1, MAX_MOMENTS), 'it must have 1 to 500 moments');
  moments.forEach(checkMoment);
  check(areDifferent((moments as ReviewMoment[]).map(({ id }) => id)), 'two moments have the same id');
  check(isSafeText(title, 60), "its title isn't valid");
  check(question === undefined || isSafeText(question, 400), "its question isn't valid");
  return file as unknown as ReviewSet;
}

/** A field, what is wrong when it fails, and how to tell. Fields that aren't there pass. */
type FieldCheck = [field: string, complaint: string, isValid: (value: unknown) => boolean];

const MOMENT_CHECKS: FieldCheck[] = [
  ['replaySeconds', "its time isn't valid", isReplayTime],
  ['ref', "its number isn't valid", value => Number.isInteger(value) && isWithin(value, 1, 1_000_000)],
  ['players', "its players aren't valid", value => isList(value, 0, 8)],
  ['players', "a player name isn't valid", names => (names as unknown[]).every(name => isSafeText(name, 64))],
  ['id', "its id isn't valid", isMomentId],
  ['replay', "its replay isn't valid", value => isText(value, /^[A-Za-z0-9_-]{1,64}\.replay$/i)],
  ['matchId', "its match id isn't valid", value => isText(value, /^[A-Za-z0-9_-]{1,64}$/)],
  ['matchGuid', "its MatchGUID isn't valid", value => isText(value, /^[0-9a-f]{32}$/i)],
  ['clock', "its clock isn't valid", value => isText(value, /^\+?\d\d?:[0-5]\d$/)],
  ['date', "its date isn't valid", value => isText(value, /^\d{4}-\d\d-\d\d( \d\d:\d\d)?$/)],
  ['claim', "its claim isn't valid", value => isSafeText(value, MAX_CLAIM)],
  ['detail', "its detail isn't valid", value => isSafeText(value, 240)],
];

/** What the program that found the moment thought of it, which the player doesn't get to see. */
const DETECTOR_CHECKS: FieldCheck[] = [
  ['confidence', "its confidence isn't valid", value => isWithin(value, 0, 1)],
  ['induced', "its induced share isn't valid", value => isWithin(value, 0, 1)],
  ['label', "its label isn't valid", value => isText(value, /^[a-z][a-z0-9-]{0,31}$/)],
];

function checkMoment(moment: unknown, index: number): void {
  const name = `moment ${index + 1}`;
  const required = ['id', 'replay', 'replaySeconds', 'clock', 'claim', 'players'];
  const optional = ['ref', 'matchId', 'matchGuid', 'date', 'detail', 'detector'];
  checkFields(moment, name, required, optional);
  checkValues(moment, name, MOMENT_CHECKS);
  const { detector } = moment;
  if (detector === undefined) return;
  const detectorName = `${name}: its detector call`;
  checkFields(detector, detectorName, ['label'], ['confidence', 'induced']);
  checkValues(detector, detectorName, DETECTOR_CHECKS);
}

function checkValues(checked: Record<string, unknown>, name: string, checks: FieldCheck[]): void {
  for (const [field, complaint, isValid] of checks) {
    const value = checked[field];
    check(value === undefined || isValid(value), `${name}: ${complaint}`);
  }
}

function isList(value: unknown, min: number, max: number): value is unknown[] {
  return Array.isArray(value) && value.length >= min && value.length <= max;
}

function areDifferent(values: readonly unknown[]): boolean {
  return new Set(values).size === values.length;
}
