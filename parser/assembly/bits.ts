// Reads numbers and text at any bit of the replay file; past the end of the current section it reads zeros.

import { fail } from './failure';

/** Bytes that must be readable behind the file, because numbers are cut out of eight bytes at once. */
export const READ_AHEAD = 8;

const LONGEST_TEXT = 10_000;

let file: usize = 0;
let position: i32 = 0;
let end: i32 = 0;

/** Goes on reading at a byte of the file that lies at `address`, for as many bytes. */
export function readSection(address: usize, firstByte: i32, bytes: i32): void {
  file = address;
  position = firstByte << 3;
  end = (firstByte + bytes) << 3;
}

export function bitPosition(): i32 {
  return position;
}

export function seekBit(bit: i32): void {
  position = bit;
}

export function bitsLeft(): i32 {
  return end - position;
}

export function bytesLeft(): i32 {
  return (end - position) >> 3;
}

export function onlyZerosLeft(): bool {
  while (position < end) if (readBits(min(32, end - position)) !== 0) return false;
  return true;
}

function readPastEnd(): void {
  position = end;
  fail('the data are cut off');
}

export function skipBits(count: i32): void {
  if (count > end - position) readPastEnd();
  else position += count;
}

export function skipBytes(count: i32): void {
  if (<u32>count > <u32>bytesLeft()) readPastEnd();
  else position += count << 3;
}

/** A number of at most 32 bits. */
export function readBits(count: i32): u32 {
  const from = position;
  if (count > end - from) {
    readPastEnd();
    return 0;
  }
  position = from + count;
  const word = load<u64>(file + (from >>> 3)) >>> (from & 7);
  return <u32>(word & (((<u64>1) << count) - 1));
}

export function readBit(): bool {
  const from = position;
  if (from >= end) {
    readPastEnd();
    return false;
  }
  position = from + 1;
  return ((load<u8>(file + (from >>> 3)) >>> (from & 7)) & 1) !== 0;
}

export function readU8(): i32 {
  return readBits(8);
}

export function readI32(): i32 {
  return readBits(32);
}

export function readU64(): u64 {
  const low: u64 = readBits(32);
  return low | ((<u64>readBits(32)) << 32);
}

export function readF32(): f32 {
  return reinterpret<f32>(readBits(32));
}

/** A number below `limit`, in as few bits as that allows. */
export function readBelow(limit: i32): i32 {
  const width = limit < 2 ? 0 : 31 - clz(limit);
  const value = <i32>readBits(width);
  const next = 1 << width;
  return value + next < limit && readBit() ? value + next : value;
}

/** The length of a list whose entries take at least `smallestEntry` bytes each. */
export function readCount(smallestEntry: i32): i32 {
  const count = readI32();
  if (count >= 0 && <i64>count * smallestEntry <= bytesLeft()) return count;
  fail('a list is longer than its section');
  return 0;
}

/** The characters of the text read last, as UTF-16 units. */
export const CHARACTERS: usize = memory.data(2 * LONGEST_TEXT);

// Windows-1252 differs from Latin-1 in these characters, 0x80 to 0x9F.
const WINDOWS_1252: StaticArray<u16> = [
  0x20ac, 0x81, 0x201a, 0x0192, 0x201e, 0x2026, 0x2020, 0x2021, 0x02c6, 0x2030, 0x0160, 0x2039, 0x0152, 0x8d,
  0x017d, 0x8f, 0x90, 0x2018, 0x2019, 0x201c, 0x201d, 0x2022, 0x2013, 0x2014, 0x02dc, 0x2122, 0x0161, 0x203a,
  0x0153, 0x9d, 0x017e, 0x0178,
];

function windows1252(byte: i32): u16 {
  return byte >= 0x80 && byte < 0xa0 ? WINDOWS_1252[byte - 0x80] : <u16>byte;
}

/** Reads a text into CHARACTERS and answers how many there are. */
export function readCharacters(): i32 {
  const length = readI32();
  if (length < -LONGEST_TEXT || length > LONGEST_TEXT) {
    fail('a text is too long');
    return 0;
  }
  const wide = length < 0;
  const units = wide ? -length : length;
  const bitsPerUnit = wide ? 16 : 8;
  if (units * bitsPerUnit > bitsLeft()) {
    readPastEnd();
    return 0;
  }
  for (let i = 0; i < units; i++) {
    const unit = readBits(bitsPerUnit);
    store<u16>(CHARACTERS + ((<usize>i) << 1), wide ? <u16>unit : windows1252(unit));
  }
  // The last one is the terminating zero.
  return max(units - 1, 0);
}

export function readText(): string {
  return String.UTF16.decodeUnsafe(CHARACTERS, (<usize>readCharacters()) << 1);
}

export function skipText(): void {
  const length = readI32();
  if (length < -LONGEST_TEXT || length > LONGEST_TEXT) fail('a text is too long');
  else skipBytes(length < 0 ? -2 * length : length);
}
