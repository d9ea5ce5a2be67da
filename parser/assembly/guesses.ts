// Finds out the layout of attributes that came with a newer game than the tables know. Frames that were
// read with a wrong layout don't end where the next keyframe begins, so every layout can be tried.

import { isExpected, isRead, kinds } from './attributes';
import { objects } from './body';
import { fail } from './failure';
import { Kind } from './kinds';

const MOST_GUESSES = 10;

/** What new attributes may be, the shortest first, and the field in which the value is written. */
const CANDIDATES: StaticArray<Kind> = [
  Kind.Bool,
  Kind.U8,
  Kind.I32,
  Kind.F32,
  Kind.Ref,
  Kind.String,
  Kind.I64,
  Kind.Vector,
  Kind.Rotation,
  Kind.UniqueId,
];
const FIELDS: StaticArray<string> = [
  'Boolean',
  'Byte',
  'Int',
  'Float',
  'ActiveActor',
  'String',
  'Int64',
  'Location',
  '',
  'UniqueId',
];

// The new attributes in the order in which the stream brought them, and the candidate that each is taken for.
let attributes: StaticArray<i32> = [];
let choices: StaticArray<i32> = [];
let count: i32 = 0;

// Misread frames bring attributes that aren't there. So one more new attribute is allowed at first, then two, ...
let allowed: i32 = 0;
let metMore: bool = false;

// What was known when the stretch of frames began.
let countBefore: i32 = 0;
let attributesBefore: StaticArray<i32> = [];
let choicesBefore: StaticArray<i32> = [];

export function prepareGuesses(): void {
  attributes = new StaticArray<i32>(MOST_GUESSES);
  choices = new StaticArray<i32>(MOST_GUESSES);
  attributesBefore = new StaticArray<i32>(MOST_GUESSES);
  choicesBefore = new StaticArray<i32>(MOST_GUESSES);
  count = 0;
}

export function isGuessing(): bool {
  return count > 0;
}

/** Begins a stretch of frames; what was found out before may still turn out wrong in it. */
export function beginGuessing(): void {
  countBefore = count;
  for (let i = 0; i < count; i++) {
    attributesBefore[i] = attributes[i];
    choicesBefore[i] = choices[i];
  }
  allowed = min(count + 1, MOST_GUESSES);
  metMore = false;
}

/** Whether the stretch proved a layout wrong with which those before it were read. */
export function haveRevisedGuesses(): bool {
  for (let i = 0; i < countBefore; i++) {
    if (i >= count || attributes[i] !== attributesBefore[i] || choices[i] !== choicesBefore[i]) return true;
  }
  return false;
}

/** Takes up an attribute without a layout. */
export function guessLayout(attribute: i32): void {
  if (count === allowed) {
    metMore = true;
    fail('too many new attributes');
    return;
  }
  attributes[count] = attribute;
  choices[count] = -1;
  count++;
  if (!tryNext(count - 1)) fail('no layout fits');
}

/** Goes on to the next combination of layouts; false when all were tried. */
export function guessAgain(): bool {
  while (count > 0) {
    if (tryNext(count - 1)) return true;
    count--;
    kinds[attributes[count]] = Kind.Unknown;
  }
  if (!metMore || allowed === MOST_GUESSES) return false;
  allowed++;
  metMore = false;
  count = countBefore;
  for (let i = 0; i < count; i++) {
    attributes[i] = attributesBefore[i];
    choose(i, choicesBefore[i]);
  }
  return true;
}

function tryNext(guess: i32): bool {
  const attribute = attributes[guess];
  for (let choice = choices[guess] + 1; choice < CANDIDATES.length; choice++) {
    // Whole and broken numbers look alike in the stream: only what the analysis expects can tell them apart.
    const fits = isRead[attribute] ? isExpected(attribute, FIELDS[choice]) : CANDIDATES[choice] !== Kind.F32;
    if (!fits) continue;
    choose(guess, choice);
    return true;
  }
  return false;
}

function choose(guess: i32, choice: i32): void {
  choices[guess] = choice;
  kinds[attributes[guess]] = CANDIDATES[choice];
}

/** The names of the attributes that may be to blame when no combination fits. */
export function newAttributes(): string {
  let text = objects[attributes[0]];
  // What came behind the first new one in these frames may be misread.
  for (let i = 1; i <= countBefore && i < count; i++) text += `, ${objects[attributes[i]]}`;
  return text;
}
