// The header of a replay: its versions and the properties that describe the match.

import {
  readCharacters,
  readCount,
  readF32,
  readI32,
  readText,
  readU8,
  readU64,
  skipBytes,
  skipText,
} from './bits';
import { fail, failed } from './failure';
import {
  makeRoom,
  rewindText,
  textLength,
  write,
  writeBoolean,
  writeCharacters,
  writeComma,
  writeText,
} from './json';
import { writeInteger, writeNumber, writeUnsigned } from './numbers';
import { neverRan, setVersion } from './version';

/**
 * The match's own list has depth 0 and each array or struct adds one, so depth 16 is still read
 * and 17 fails.
 */
const DEEPEST_NESTING = 16;
const SMALLEST_PROPERTY_LIST = 9;

/** The properties that the parser itself needs. */
export let frameCount: i32 = 0;
export let maxChannels: i32 = 0;
export let matchType: string = '';
export let buildVersion: string = '';

/**
 * Starts from fresh values, since these variables outlive a parse. The version must be set before
 * the properties are read, because the width of some values depends on it.
 */
export function writeHeader(): void {
  frameCount = 0;
  // Stays in force when the header has no MaxChannels; the frames read actor numbers below this
  // bound.
  maxChannels = 1023;
  matchType = '';
  buildVersion = '';
  const engine = readI32();
  const licensee = readI32();
  // The third number is there only if both conditions hold: 868 and 17 give 0 without reading. A
  // wrong choice would shift everything that follows by four bytes.
  setVersion(engine, licensee, engine > 865 && licensee > 17 ? readI32() : 0);
  skipText();
  write('"properties":');
  writeProperties(0);
}

function writeProperties(depth: i32): void {
  if (depth > DEEPEST_NESTING) fail('the properties are nested too deeply');
  write('{');
  const listStart = textLength();
  // Failed readers answer zeros, so 'None' might never come; the failure has to end the loop too.
  while (!failed()) {
    const key = readText();
    if (key === 'None') break;
    const type = readText();
    const size = readI32();
    // Elements of a fixed array repeat the key; only the first one counts.
    const isFirst = readI32() === 0;
    // Taken before the comma, so that rewinding removes the comma along with the key and value.
    const propertyStart = textLength();
    makeRoom();
    writeComma(listStart);
    writeText(key);
    write(':');
    // Even a repeated element must be read to reach the next property. Only a first one at depth 0
    // passes its key on, so a NumFrames inside a struct leaves `frameCount` alone.
    const known = writeValue(type, size, depth, depth === 0 && isFirst ? key : '');
    if (!known || !isFirst) rewindText(propertyStart);
  }
  write('}');
}

/**
 * Writes the value of a property; false for a type that nobody knows, which is skipped. `matchKey` is the name of
 * a property of the match itself.
 */
function writeValue(type: string, size: i32, depth: i32, matchKey: string): bool {
  if (type === 'IntProperty') {
    const value = readI32();
    if (matchKey === 'NumFrames') frameCount = value;
    if (matchKey === 'MaxChannels') maxChannels = value;
    writeInteger(value);
  } else if (type === 'StrProperty' || type === 'NameProperty') {
    const value = readText();
    if (matchKey === 'MatchType') matchType = value;
    if (matchKey === 'BuildVersion') buildVersion = value;
    writeText(value);
  } else if (type === 'FloatProperty') {
    writeNumber(readF32());
  } else if (type === 'QWordProperty') {
    // Quoted, because JSON readers that use doubles lose digits above 2^53.
    write('"');
    writeUnsigned(readU64());
    write('"');
  } else if (type === 'BoolProperty') {
    // The flag takes four bytes if `neverRan()`, otherwise one.
    writeBoolean((neverRan() ? readI32() : readU8()) !== 0);
  } else if (type === 'ByteProperty') {
    const enumeration = readText();
    if (neverRan()) writeText(enumeration);
    else if (enumeration === 'None') writeInteger(readU8());
    else writeCharacters(readCharacters());
  } else if (type === 'ArrayProperty') {
    writeRecords(depth + 1);
  } else if (type === 'StructProperty') {
    skipText();
    writeProperties(depth + 1);
  } else {
    // The only use of `size`: known types advance by what their own readers take.
    skipBytes(size);
    return false;
  }
  return true;
}

function writeRecords(depth: i32): void {
  const count = readCount(SMALLEST_PROPERTY_LIST);
  write('[');
  const listStart = textLength();
  for (let i = 0; i < count && !failed(); i++) {
    makeRoom();
    writeComma(listStart);
    writeProperties(depth);
  }
  write(']');
}
