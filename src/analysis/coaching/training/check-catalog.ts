// Checks a drill catalog field by field, so that one mistake in it can't reach the page, the clipboard or a browser.
import { LINKS } from '../../../shared/addresses';
import { isOneOf, isText, isWhole } from '../../../shared/checks';
import { isObject } from '../../../shared/json';
import { COACHING_SOURCE_LINKS, coachingSourceUrl, mapPageUrl } from '../../../shared/outside-links';
import { failureModesOf, MECHANIC_IDS } from '../../mechanics/definitions';
import { FAILURES } from '../../mechanics/failures';
import { type Drill, isDrillId, MAX_DRILL_ID, OWN_SHEET_ID, RANK_BANDS } from './drill';

const MAX_DRILLS = 400;
const MAX_ROWS = 400;
const MAX_SHOTS = 200;
const MAX_SOURCE_LENGTH = 200;
const MAX_SENTENCE = 160;

const CODE = /^[\dA-F]{4}(-[\dA-F]{4}){3}$/;
const HTML = /<|&(#\d+|#x[\da-f]+|[a-z][a-z\d]*);/i;
/** Control characters, and those that only steer how a text is laid out. */
const INVISIBLE = /[\p{Cc}\p{Cf}\p{Zl}\p{Zp}]|\u034f/u;

const CATALOG_FIELDS = ['catalogVersion', 'schema', 'built', 'drills', 'mapping'];
const ROW_FIELDS = ['mechanic', 'failureMode', 'rankBand', 'drills'];
const BASE_FIELDS = [
  ...['id', 'kind', 'title', 'creator', 'mechanics', 'tags', 'failureModes', 'rankBands', 'done'],
];
const KIND_FIELDS = {
  pack: ['code', 'shots', 'checked', 'source'],
  'veldane-pack': ['code', 'shots', 'checked', 'source'],
  freeplay: ['steps'],
  workshop: ['workshopId', 'platform', 'about', 'page'],
} satisfies Record<Drill['kind'], string[]>;

type Fields = Record<string, unknown>;
type Problems = Generator<string, void>;

/** Everything that is wrong with a catalog; empty for a good one. */
export function validateCatalog(raw: unknown): string[] {
  return isObject(raw) ? [...catalogProblems(raw)] : ['the catalog is not an object'];
}

function* catalogProblems(catalog: Fields): Problems {
  yield* unknownFields('catalog', catalog, CATALOG_FIELDS);
  if (catalog.schema !== 1) yield 'catalog: schema must be 1';
  if (!isWhole(catalog.catalogVersion, 1)) yield 'catalog: catalogVersion must be a whole number from 1';
  if (!isDate(catalog.built)) yield 'catalog: built must be a date (YYYY-MM-DD)';
  const drills = new Map<string, Drill>();
  if (isList(catalog.drills, MAX_DRILLS)) {
    for (const [index, raw] of catalog.drills.entries()) {
      const problems = [...drillProblems(raw, index)];
      yield* problems;
      if (problems.length > 0) continue;
      const drill = raw as Drill;
      if (drills.has(drill.id)) yield `${nameOf(drill, index)}: the id is used twice`;
      drills.set(drill.id, drill);
    }
    yield* repeatedCodes([...drills.values()]);
  } else {
    yield `catalog: drills must be a list of at most ${MAX_DRILLS}`;
  }
  if (isList(catalog.mapping, MAX_ROWS)) {
    for (const [index, row] of catalog.mapping.entries()) yield* rowProblems(row, `mapping ${index}`, drills);
  } else {
    yield `catalog: mapping must be a list of at most ${MAX_ROWS}`;
  }
}

function nameOf({ id }: { id?: unknown }, index: number): string {
  return `drill ${isText(id, MAX_DRILL_ID) ? `"${id}"` : index}`;
}

function* drillProblems(drill: unknown, index: number): Problems {
  if (!isObject(drill)) {
    yield `drill ${index}: not an object`;
    return;
  }
  const where = nameOf(drill, index);
  const { done, failureModes, id, kind, mechanics, tags } = drill;
  if (!isOneOf(kind, Object.keys(KIND_FIELDS) as Drill['kind'][])) {
    yield `${where}: unknown kind ${written(kind, 40)}`;
    return;
  }
  yield* unknownFields(where, drill, [...BASE_FIELDS, ...KIND_FIELDS[kind]]);
  if (!isDrillId(id)) {
    yield `${where}: id must be lower-case letters, digits and dashes, at most ${MAX_DRILL_ID}`;
  } else if (id === OWN_SHEET_ID) {
    yield `${where}: id "${id}" is reserved for the player's own pack sheet`;
  }
  yield* textProblems(where, 'title', drill.title, 80);
  yield* textProblems(where, 'creator', drill.creator, 40);
  yield* listProblems(where, 'mechanics', mechanics, MECHANIC_IDS, 4);
  if (failureModes !== undefined) {
    yield* listProblems(where, 'failureModes', failureModes, Object.keys(FAILURES), 16);
    const known = MECHANIC_IDS.filter(mechanic => Array.isArray(mechanics) && mechanics.includes(mechanic));
    for (const mode of Array.isArray(failureModes) ? failureModes : []) {
      if (known.some(mechanic => failureModesOf(mechanic).includes(mode))) continue;
      yield `${where}: failure mode "${mode}" is not one of its mechanics'`;
    }
  }
  yield* listProblems(where, 'rankBands', drill.rankBands, RANK_BANDS, RANK_BANDS.length);
  if (tags !== undefined) {
    if (Array.isArray(tags) && hasRepeats(tags)) yield `${where}: tags repeats an entry`;
    yield* textListProblems(where, 'tag', tags, 40);
  }
  if (isObject(done)) {
    yield* unknownFields(`${where} done`, done, ['text']);
    yield* textProblems(`${where} done`, 'text', done.text, MAX_SENTENCE);
  } else {
    yield `${where}: done must be { "text": ... }`;
  }
  if (kind === 'freeplay') yield* textListProblems(where, 'step', drill.steps, MAX_SENTENCE);
  else if (kind === 'workshop') yield* mapProblems(where, drill);
  else yield* packProblems(where, drill);
}

function* packProblems(where: string, { checked, code, kind, shots, source }: Fields): Problems {
  if (!isText(code, CODE)) yield `${where}: code must look like 0A1B-2C3D-4E5F-6A7B`;
  if (shots !== null && !isWhole(shots, 1, MAX_SHOTS)) {
    yield `${where}: shots must be a whole number from 1 to ${MAX_SHOTS}, or null when unknown`;
  }
  if (!isDate(checked)) yield `${where}: checked must be a date (YYYY-MM-DD)`;
  if (source === undefined) {
    if (kind === 'pack') yield `${where}: a public pack needs its source page`;
  } else if (!isText(source, MAX_SOURCE_LENGTH)) {
    yield `${where}: source must be a link of at most ${MAX_SOURCE_LENGTH} characters`;
  } else if (coachingSourceUrl(source) !== source) {
    const places = COACHING_SOURCE_LINKS.map(({ host, path }) => host + path);
    yield `${where}: source must be an https page on ${places.join(' or ')}`;
  }
}

function* mapProblems(where: string, { about, page, platform, workshopId }: Fields): Problems {
  if (!isText(workshopId, /^\d{1,20}$/)) yield `${where}: workshopId must be digits only`;
  if (platform !== 'steam') yield `${where}: platform must be "steam"`;
  if (about !== undefined) yield* textProblems(where, 'about', about, MAX_SENTENCE);
  if (page !== undefined && (!isText(page) || mapPageUrl(page) !== page)) {
    yield `${where}: page must be ${LINKS.customMapsCorbenna}/<number> (never a download)`;
  }
}

function* rowProblems(row: unknown, where: string, drills: ReadonlyMap<unknown, Drill>): Problems {
  if (!isObject(row)) {
    yield `${where}: not an object`;
    return;
  }
  yield* unknownFields(where, row, ROW_FIELDS);
  const { failureMode, mechanic, rankBand } = row;
  if (!isOneOf(mechanic, MECHANIC_IDS)) {
    yield `${where}: unknown mechanic ${written(mechanic, 20)}`;
    return;
  }
  if (failureMode !== 'any' && !isOneOf(failureMode, failureModesOf(mechanic))) {
    yield `${where}: failure mode ${written(failureMode, 40)} is not one of ${mechanic}'s`;
  }
  if (rankBand !== 'any' && !isOneOf(rankBand, RANK_BANDS)) {
    yield `${where}: unknown rank band ${written(rankBand, 40)}`;
  }
  if (!isList(row.drills, 16) || row.drills.length === 0) {
    yield `${where}: drills must be a list of 1 to 16 ids`;
    return;
  }
  if (hasRepeats(row.drills)) yield `${where}: drills repeats an id`;
  for (const id of row.drills) {
    const drill = drills.get(id);
    if (!drill) yield `${where}: no drill ${written(id, 70)}`;
    else if (!drill.mechanics.includes(mechanic)) yield `${where}: drill "${id}" does not train ${mechanic}`;
  }
}

function* repeatedCodes(drills: readonly Drill[]): Problems {
  const owners = new Map<string, string>();
  for (const drill of drills) {
    if (!('code' in drill)) continue;
    const owner = owners.get(drill.code);
    if (owner === undefined) owners.set(drill.code, drill.id);
    else yield `drill "${drill.id}": the code is also drill "${owner}"'s`;
  }
}

function* unknownFields(where: string, fields: Fields, known: readonly string[]): Problems {
  for (const name of Object.keys(fields)) {
    if (!known.includes(name)) yield `${where}: unknown field "${name}"`;
  }
}

function* textProblems(where: string, key: string, text: unknown, max: number): Problems {
  if (!isText(text) || text.trim() === '') {
    yield `${where}: ${key} must be text`;
    return;
  }
  if (text.length > max) yield `${where}: ${key} is longer than ${max} characters`;
  if (HTML.test(text)) yield `${where}: ${key} looks like HTML`;
  if (INVISIBLE.test(text)) yield `${where}: ${key} has a control or invisible character`;
  if (text !== text.trim()) yield `${where}: ${key} has spaces at its ends`;
}

/** `name` is the word for one of the texts, such as "step". */
function* textListProblems(where: string, name: string, texts: unknown, max: number): Problems {
  if (!isList(texts, 8) || texts.length === 0) {
    yield `${where}: ${name}s must be a list of 1 to 8`;
    return;
  }
  for (const [index, text] of texts.entries()) {
    yield* textProblems(`${where} ${name} ${index + 1}`, 'text', text, max);
  }
}

function* listProblems(
  where: string,
  key: string,
  list: unknown,
  allowed: readonly string[],
  max: number,
): Problems {
  if (!Array.isArray(list) || list.length === 0) {
    yield `${where}: ${key} must be a non-empty list`;
    return;
  }
  if (list.length > max) yield `${where}: ${key} has more than ${max} entries`;
  if (hasRepeats(list)) yield `${where}: ${key} repeats an entry`;
  for (const entry of list) {
    if (!allowed.includes(entry)) yield `${where}: ${key} has an unknown entry ${written(entry, 40)}`;
  }
}

function isList(value: unknown, max: number): value is unknown[] {
  return Array.isArray(value) && value.length <= max;
}

function hasRepeats(list: readonly unknown[]): boolean {
  return new Set(list).size < list.length;
}

/** Such as "2026-11-22", a day that there is. */
function isDate(value: unknown): boolean {
  if (!isText(value, /^\d{4}-\d\d-\d\d$/)) return false;
  const date = new Date(value);
  return !Number.isNaN(date.getTime()) && date.toISOString().startsWith(value);
}

function written(value: unknown, max: number): string {
  return String(JSON.stringify(value)).slice(0, max);
}
