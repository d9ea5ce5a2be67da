// The network stream: its frames from one keyframe to the next, read again and again where the game is newer
// than the tables.

import { prepareAttributes } from './attributes';
import { bitPosition, onlyZerosLeft, readSection, seekBit } from './bits';
import { keyframeBits, keyframes, streamBytes, streamStart } from './body';
import { fail, failed, failedIn, forgetFailure } from './failure';
import {
  currentPlace,
  frame,
  prepareFrames,
  rememberKeyframe,
  returnToKeyframe,
  returnToStart,
  SMALLEST_FRAME_BITS,
  writeFramesUntil,
} from './frames';
import {
  beginGuessing,
  guessAgain,
  haveRevisedGuesses,
  isGuessing,
  newAttributes,
  prepareGuesses,
} from './guesses';
import { frameCount, maxChannels } from './header';
import { rewindText, textLength, write } from './json';
import { prepareVectors } from './vectors';

const MOST_CHANNELS = 65_536;
/** How much of the stream may be read again, so that an answer comes within a second. */
const MOST_BITS_OF_GUESSING = 100_000_000;

let bitsOfGuessing: i64 = 0;

export function writeStream(file: usize): void {
  if (frameCount < 0 || <i64>frameCount * SMALLEST_FRAME_BITS > <i64>streamBytes * 8) {
    fail('the number of frames makes no sense');
  }
  if (maxChannels < 1 || maxChannels > MOST_CHANNELS) fail('the number of channels makes no sense');
  if (failed()) return;
  readSection(file, streamStart, streamBytes);
  prepareAttributes();
  prepareGuesses();
  prepareVectors();
  prepareFrames();
  bitsOfGuessing = 0;
  write('[');
  const startText = textLength();
  while (!writeStretches() && !failed()) {
    // The frames before the one that proved a guess wrong were read with it.
    bitsOfGuessing += <i64>streamBytes * 8;
    seekBit(streamStart * 8);
    rewindText(startText);
    returnToStart();
  }
  write('\n]');
}

/** Writes all frames; false when they were not all read with the same layouts. */
function writeStretches(): bool {
  let isConsistent = true;
  for (let i = 0; i < keyframes.length && !failed(); i++) {
    writeStretch(keyframes[i], streamStart * 8 + keyframeBits[i]);
    if (haveRevisedGuesses()) isConsistent = false;
  }
  if (!failed()) writeStretch(frameCount, -1);
  return isConsistent && !haveRevisedGuesses();
}

/**
 * Writes the frames up to the keyframe `next`, which begins at the bit `end` (-1: there is none). Where an attribute
 * has no layout yet, they are read with one guess after the other, until they end exactly there.
 */
function writeStretch(next: i32, end: i32): void {
  const startBit = bitPosition();
  const startText = textLength();
  rememberKeyframe();
  beginGuessing();
  writeFramesUntil(next);
  if (!isGuessing()) {
    if (failed()) failedIn(currentPlace());
    return;
  }
  const suspects = newAttributes();
  while (failed() || frame < next || !(end < 0 ? onlyZerosLeft() : bitPosition() === end)) {
    bitsOfGuessing += bitPosition() - startBit;
    forgetFailure();
    if (bitsOfGuessing > MOST_BITS_OF_GUESSING || !guessAgain()) {
      fail(`the game sends something new, whose layout could not be found out: ${suspects}`);
      return;
    }
    seekBit(startBit);
    rewindText(startText);
    returnToKeyframe();
    writeFramesUntil(next);
  }
}
