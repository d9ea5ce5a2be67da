// The body of a replay: where the stream lies, its keyframes, the lists of names and the net cache.

import { bitPosition, readCount, readI32, readText, skipBytes, skipText } from './bits';
import { fail, failed } from './failure';
import { frameCount } from './header';
import { makeRoom, textLength, write, writeComma, writeText } from './json';

const MOST_NAMES = 50_000;

/** The network stream, in bytes from the beginning of the file. */
export let streamStart: i32 = 0;
export let streamBytes: i32 = 0;

/** Frames in which every actor is announced again: their numbers, and the bit of the stream where each begins. */
export let keyframes: StaticArray<i32> = [];
export let keyframeBits: StaticArray<i32> = [];

export let objects: StaticArray<string> = [];
export let names: StaticArray<string> = [];

export function readBody(): void {
  skipTexts();
  readKeyframes();
  streamBytes = readCount(1);
  streamStart = bitPosition() >> 3;
  skipBytes(streamBytes);
  skipDebugInfo();
  skipTickMarks();
  skipTexts();
  objects = readTexts();
  names = readTexts();
}

/** For a replay without a body, or one of which only the header is wanted. */
export function emptyBody(): void {
  streamBytes = 0;
  keyframes = [];
  objects = [];
  names = [];
}

function readKeyframes(): void {
  const count = readCount(12);
  keyframes = new StaticArray<i32>(count);
  keyframeBits = new StaticArray<i32>(count);
  let previous = -1;
  let ascending = true;
  for (let i = 0; i < count; i++) {
    skipBytes(4);
    keyframes[i] = readI32();
    keyframeBits[i] = readI32();
    if (keyframes[i] <= previous || keyframes[i] >= frameCount) ascending = false;
    previous = keyframes[i];
  }
  if (!ascending) keyframes = [];
}

function skipTexts(): void {
  const count = readCount(4);
  for (let i = 0; i < count && !failed(); i++) skipText();
}

function skipDebugInfo(): void {
  const count = readCount(12);
  for (let i = 0; i < count && !failed(); i++) {
    skipBytes(4);
    skipText();
    skipText();
  }
}

function skipTickMarks(): void {
  const count = readCount(8);
  for (let i = 0; i < count && !failed(); i++) {
    skipText();
    skipBytes(4);
  }
}

function readTexts(): StaticArray<string> {
  const count = readCount(4);
  if (count > MOST_NAMES) fail('a list of names is too long');
  if (failed()) return [];
  const texts = new StaticArray<string>(count);
  for (let i = 0; i < count; i++) texts[i] = readText();
  return texts;
}

export function writeTexts(texts: StaticArray<string>): void {
  write('[');
  const listStart = textLength();
  for (let i = 0; i < texts.length; i++) {
    makeRoom();
    writeComma(listStart);
    writeText(texts[i]);
  }
  write(']');
}
