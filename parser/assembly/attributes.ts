// What the tables know about the attributes of a replay.

import { objects } from './body';
import { Kind, kindNamed } from './kinds';
import { readTable } from './read-table';
import { ATTRIBUTES } from './tables/attributes';
import { READ_ATTRIBUTES } from './tables/read-attributes';

const SMALL_B = 0x62;
const BAR = 0x7c;

/** By object id: how the attribute's value is laid out, and whether the analysis reads it. */
export let kinds: StaticArray<Kind> = [];
export let isRead: StaticArray<bool> = [];

/** The fields in which the analysis expects the attributes that it reads. */
let expectedFields = new Map<string, string>();

export function prepareAttributes(): void {
  const layouts = readTable(ATTRIBUTES);
  expectedFields = readTable(READ_ATTRIBUTES);
  kinds = new StaticArray<Kind>(objects.length);
  isRead = new StaticArray<bool>(objects.length);
  for (let id = 0; id < objects.length; id++) {
    const name = objects[id];
    isRead[id] = expectedFields.has(name);
    if (layouts.has(name)) kinds[id] = kindNamed(layouts.get(name));
    else if (isNamedLikeBool(name)) kinds[id] = Kind.Bool;
  }
}

/** As in TAGame.GameEvent_TA:bAllowReadyUp. */
function isNamedLikeBool(name: string): bool {
  const start = name.indexOf(':') + 1;
  if (start === 0 || start + 1 >= name.length) return false;
  const second = name.charCodeAt(start + 1);
  return name.charCodeAt(start) === SMALL_B && second >= 0x41 && second <= 0x5a;
}

/** Whether the field is one of those in which the analysis expects the attribute, which it reads. */
export function isExpected(attribute: i32, field: string): bool {
  const fields = expectedFields.get(objects[attribute]);
  const start = fields.indexOf(field);
  const end = start + field.length;
  return start >= 0 && (end === fields.length || fields.charCodeAt(end) === BAR);
}
