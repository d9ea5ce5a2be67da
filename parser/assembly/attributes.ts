// What is known about the attributes of a replay, and guesses about the ones that no table knows yet.

import { objects } from './body';
import { fail } from './failure';
import { readTable } from './tables';
import { ATTRIBUTES } from './tables/attributes';
import { READ_ATTRIBUTES } from './tables/read-attributes';
import { Kind, kindNamed } from './values';

const MOST_GUESSES = 10;
const SMALL_B = 0x62;

/** By object id: how the attribute's value is laid out, and whether the analysis reads it. */
export let kinds: StaticArray<Kind> = [];
export let isRead: StaticArray<bool> = [];

// Unknown attributes in the order in which the stream brought them; the last one is tried out first.
let guessed: StaticArray<i32> = [];
let guesses: i32 = 0;
let settled: i32 = 0;

export function prepareAttributes(): void {
  const layouts = readTable(ATTRIBUTES);
  const read = readTable(READ_ATTRIBUTES);
  kinds = new StaticArray<Kind>(objects.length);
  isRead = new StaticArray<bool>(objects.length);
  for (let id = 0; id < objects.length; id++) {
    const name = objects[id];
    kinds[id] = layouts.has(name)
      ? kindNamed(layouts.get(name))
      : isNamedLikeBool(name)
        ? Kind.Bool
        : Kind.Unknown;
    isRead[id] = read.has(name);
  }
  guessed = new StaticArray<i32>(MOST_GUESSES);
  guesses = 0;
  settled = 0;
}

/** As in TAGame.GameEvent_TA:bAllowReadyUp. */
function isNamedLikeBool(name: string): bool {
  const start = name.indexOf(':') + 1;
  if (start === 0 || start + 1 >= name.length) return false;
  const second = name.charCodeAt(start + 1);
  return name.charCodeAt(start) === SMALL_B && second >= 0x41 && second <= 0x5a;
}

/** Takes up an attribute without a layout, with the first layout that it may have. */
export function guessKind(attribute: i32): void {
  if (guesses === MOST_GUESSES) {
    fail('too many new attributes');
    return;
  }
  guessed[guesses] = attribute;
  guesses++;
  kinds[attribute] = Kind.Bool;
}

/** Goes on to the next combination of layouts; false when all were tried. */
export function guessAgain(): bool {
  while (guesses > settled) {
    const attribute = guessed[guesses - 1];
    if (kinds[attribute] < Kind.UniqueId) {
      kinds[attribute]++;
      return true;
    }
    kinds[attribute] = Kind.Unknown;
    guesses--;
  }
  return false;
}

/** The first attribute whose layout is only a guess, or -1. */
export function firstGuess(): i32 {
  return guesses > settled ? guessed[settled] : -1;
}

/** The guesses made so far have proved right. */
export function settleGuesses(): void {
  settled = guesses;
}
