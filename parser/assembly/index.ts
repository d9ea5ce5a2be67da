// The module's door: the bytes of a replay file go in, JSON text or the reason for refusing the file comes out.

import { bytesLeft, READ_AHEAD, readI32, readSection } from './bits';
import { emptyBody, names, objects, readBody, writeTexts } from './body';
import { readClasses } from './classes';
import { checksum } from './crc';
import { fail, failed, failedIn, failureReason, forgetFailure } from './failure';
import { writeHeader } from './header';
import { dropText, rewindText, startText, textAddress, textLength, write, writeMessage } from './json';
import { growMemory, heapTop } from './memory';
import { writeStream } from './stream';
import { neverRan } from './version';

const LARGEST_FILE = 64 << 20;

export function alloc(length: i32): usize {
  growMemory(heapTop() + length + READ_AHEAD);
  return heap.alloc(length + READ_AHEAD);
}

export function dealloc(address: usize, _length: i32): void {
  heap.free(address);
}

/** Answers 0 when the result is the replay, and 1 when it is an error message. */
export function parse(address: usize, length: i32, network: i32): i32 {
  forgetFailure();
  startText();
  if (length < 0 || length > LARGEST_FILE) fail('The file is too large for a replay.');
  else writeReplay(address, length, network !== 0);
  if (!failed()) return 0;
  rewindText(0);
  writeMessage(failureReason());
  return 1;
}

export { textAddress as result_ptr, textLength as result_len };

/** Frees the result and everything that the parse needed. */
export function clear_result(): void {
  dropText();
  heap.reset();
}

function writeReplay(file: usize, length: i32, network: bool): void {
  write('{');
  const headerStart = enterSection(file, 0, length);
  const headerBytes = bytesLeft();
  if (!failed()) writeHeader();
  if (failed()) {
    failedInSection('header', file, headerStart, headerBytes);
    return;
  }
  emptyBody();
  if (network && !neverRan()) {
    const bodyStart = enterSection(file, headerStart + headerBytes, length);
    const bodyBytes = bytesLeft();
    if (!failed()) readBody();
    if (!failed()) readClasses();
    write(',"objects":');
    writeTexts(objects);
    write(',"names":');
    writeTexts(names);
    write(',"network_frames":{"frames":');
    if (!failed()) writeStream(file);
    write('}}');
    if (failed()) failedInSection('body', file, bodyStart, bodyBytes);
  } else {
    write(',"objects":[],"names":[],"network_frames":{"frames":[]}}');
  }
}

/** Goes on reading in the section whose length and checksum stand at `start`; answers where its data begin. */
function enterSection(file: usize, start: i32, fileLength: i32): i32 {
  readSection(file, start, fileLength - start);
  const bytes = readI32();
  readI32();
  if (bytes < 0 || bytes > bytesLeft()) fail('the data are cut off');
  readSection(file, start + 8, failed() ? 0 : bytes);
  return start + 8;
}

/** Tells damage from news: only an intact section still has the checksum that the game gave it. */
function failedInSection(name: string, file: usize, start: i32, bytes: i32): void {
  const isIntact = bytes > 0 && checksum(file + start, bytes) === load<u32>(file + start - 4);
  failedIn(isIntact ? `The replay is in an unknown format (${name})` : `The replay is damaged (${name})`);
}
