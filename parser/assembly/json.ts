// Writes the JSON text of a replay, in ASCII, into a buffer that grows at the end of the memory.

import { CHARACTERS } from './bits';
import { fail } from './failure';
import { growMemory, heapTop } from './memory';

/** What may be written between two calls of `makeRoom`. */
const ROOM = 4096;
const SMALLEST_GROWTH = 1 << 20;
/** Ten times what the longest matches take. */
const LARGEST_TEXT: usize = 256 << 20;

let text: usize = 0;
let at: usize = 0;
let capacity: usize = 0;

export function startText(): void {
  text = heap.alloc(0);
  at = text;
  capacity = 0;
  makeRoom();
}

export function dropText(): void {
  text = 0;
  at = 0;
}

export function textAddress(): usize {
  return text;
}

export function textLength(): i32 {
  return <i32>(at - text);
}

/** For writers that put characters into the text themselves. */
export function textEnd(): usize {
  return at;
}

export function moveTextEnd(to: usize): void {
  at = to;
}

/** Takes back everything behind the first `length` characters. */
export function rewindText(length: i32): void {
  at = text + length;
}

/** Makes sure that `extra` characters and a usual record fit behind the text. */
export function makeRoom(extra: i32 = 0): void {
  const needed = at - text + extra + ROOM;
  if (needed > capacity) grow(needed);
}

function grow(needed: usize): void {
  const length = at - text;
  const wanted = min(needed + max(needed / 2, SMALLEST_GROWTH), LARGEST_TEXT);
  const top = heapTop();
  const isLast = top - text < capacity + 64;
  if (needed > wanted || !growMemory((isLast ? text : top) + wanted)) {
    fail('the replay holds more than fits into the memory');
    at = text;
    return;
  }
  if (isLast) {
    heap.realloc(text, wanted);
  } else {
    const old = text;
    text = heap.alloc(wanted);
    memory.copy(text, old, length);
  }
  at = text + length;
  capacity = wanted;
}

/** Writes a constant of the parser's own, which must be ASCII. */
export function write(constant: string): void {
  const length = constant.length;
  let from = changetype<usize>(constant);
  let to = at;
  at = to + length;
  // Eight UTF-16 units become eight bytes at once; what is written too much is overwritten next.
  while (to < at) {
    const units = v128.load(from);
    v128.store64_lane(to, i8x16.narrow_i16x8_u(units, units), 0);
    from += 16;
    to += 8;
  }
}

function writeCharacter(code: i32): void {
  store<u8>(at, <u8>code);
  at++;
}

export function writeBoolean(value: bool): void {
  write(value ? 'true' : 'false');
}

export function writeText(value: string): void {
  writeUnits(changetype<usize>(value), value.length);
}

/** Writes the text that was read last. */
export function writeCharacters(length: i32): void {
  writeUnits(CHARACTERS, length);
}

/** Writes the text that was read last with small letters in place of A to Z. */
export function writeLowerCase(length: i32): void {
  for (let i = 0; i < length; i++) {
    const unit = CHARACTERS + ((<usize>i) << 1);
    const character = load<u16>(unit);
    if (character >= 0x41 && character <= 0x5a) store<u16>(unit, character + 0x20);
  }
  writeUnits(CHARACTERS, length);
}

function writeUnits(units: usize, length: i32): void {
  makeRoom(6 * length);
  writeCharacter(0x22);
  for (let i = 0; i < length; i++) {
    const unit = <i32>load<u16>(units + ((<usize>i) << 1));
    if (unit >= 0x20 && unit < 0x7f && unit !== 0x22 && unit !== 0x5c) {
      writeCharacter(unit);
    } else if ((unit & 0xf800) !== 0xd800) {
      writeEscape(unit);
    } else {
      // Half of a character beyond 0xFFFF: worth something only together with its other half.
      const next = i + 1 < length ? <i32>load<u16>(units + ((<usize>(i + 1)) << 1)) : 0;
      if (unit < 0xdc00 && (next & 0xfc00) === 0xdc00) {
        writeEscape(unit);
        writeEscape(next);
        i++;
      } else {
        writeEscape(0xfffd);
      }
    }
  }
  writeCharacter(0x22);
}

function writeEscape(unit: i32): void {
  write('\\u');
  for (let shift = 12; shift >= 0; shift -= 4) {
    const digit = (unit >> shift) & 15;
    writeCharacter(digit < 10 ? 0x30 + digit : 0x57 + digit);
  }
}

/** Writes the comma before every element of a list but the first, whose text begins at `listStart`. */
export function writeComma(listStart: i32): void {
  if (textLength() > listStart) writeCharacter(0x2c);
}

/** Writes a sentence for people, as it is. */
export function writeMessage(message: string): void {
  makeRoom(3 * message.length);
  at += String.UTF8.encodeUnsafe(changetype<usize>(message), message.length, at);
}
