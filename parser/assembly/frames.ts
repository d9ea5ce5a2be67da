// The frames of the network stream: which actors appear, change and end in each.

import { isRead, kinds, prepareAttributes } from './attributes';
import {
  bitPosition,
  bitsLeft,
  readBelow,
  readBit,
  readBits,
  readF32,
  readI32,
  readSection,
  seekBit,
} from './bits';
import { keyframeBits, keyframes, objects, streamBytes, streamStart } from './body';
import { ActorClass, classOfActor, isPlaced, Spawn } from './classes';
import { fail, failed, failedIn, forgetFailure } from './failure';
import { beginGuessing, guessAgain, guessLayout, isGuessing, newAttributes, prepareGuesses } from './guesses';
import { frameCount, matchType, maxChannels } from './header';
import { makeRoom, rewindText, textLength, write, writeComma, writeInteger, writeNumber } from './json';
import { Kind, writeValue } from './values';
import { prepareVectors, skipByteRotation, skipVector } from './vectors';
import { versionAtLeast } from './version';

/** Both times of a frame and the bit that ends it. */
const SMALLEST_FRAME_BITS = 65;
const SMALLEST_TIME: f32 = 1e-10;
/** The recording pauses for some seconds after a goal. */
const LONGEST_BREAK: f32 = 60;
const MOST_CHANNELS = 65_536;
const MOST_CHANGES_PER_FRAME = 4096;
/** How much of the stream may be read again to find out the layout of new attributes. */
const MOST_BITS_OF_GUESSING = 100_000_000;

let bitsOfGuessing: i64 = 0;
let hasNameIds: bool = false;
let frame: i32 = 0;
let lastTime: f32 = 0;
let frameListStart: i32 = 0;

/** The classes of the living actors, by actor id. */
let actors: StaticArray<ActorClass | null> = [];
/** The same at the last keyframe, where guessing starts over. */
let actorsBefore: StaticArray<ActorClass | null> = [];

// Damaged files can hold far more records than a match does.
let records: i32 = 0;
let mostRecords: i32 = 0;

/** By attribute: the record that updated it last. */
let updatedIn: StaticArray<i32> = [];

// The actors that appear and end in the current frame; the stream mixes them with the updates.
let newActors: StaticArray<i32> = [];
let newActorCount: i32 = 0;
let deletedActors: StaticArray<i32> = [];
let deletedActorCount: i32 = 0;

// What the frame was about when it failed.
let currentClass: ActorClass | null = null;
let currentAttribute: i32 = -1;

export function writeFrames(file: usize): void {
  if (<i64>frameCount * SMALLEST_FRAME_BITS > (<i64>streamBytes) << 3 || frameCount < 0)
    fail('the number of frames makes no sense');
  if (maxChannels < 0 || maxChannels > MOST_CHANNELS) fail('the number of channels makes no sense');
  if (failed()) return;
  readSection(file, streamStart, streamBytes);
  prepareAttributes();
  prepareGuesses();
  prepareVectors();
  hasNameIds = versionAtLeast(868, 20) || (versionAtLeast(868, 14) && matchType !== 'Lan');
  actors = new StaticArray<ActorClass | null>(maxChannels);
  actorsBefore = new StaticArray<ActorClass | null>(maxChannels);
  updatedIn = new StaticArray<i32>(objects.length);
  updatedIn.fill(-1);
  newActors = new StaticArray<i32>(3 * MOST_CHANGES_PER_FRAME);
  deletedActors = new StaticArray<i32>(MOST_CHANGES_PER_FRAME);
  mostRecords = streamBytes / 4 + 1000;
  records = 0;
  bitsOfGuessing = 0;
  frame = 0;
  lastTime = 0;
  currentClass = null;
  currentAttribute = -1;
  write('[');
  frameListStart = textLength();
  for (let i = 0; i <= keyframes.length && !failed(); i++) {
    const isLast = i === keyframes.length;
    writeStretch(isLast ? frameCount : keyframes[i], isLast ? -1 : streamStart * 8 + keyframeBits[i]);
  }
  write(']');
  if (failed()) failedIn(place());
}

function place(): string {
  let text = `frame ${frame.toString()}`;
  const actorClass = currentClass;
  if (actorClass) text += `, ${actorClass.name}`;
  if (currentAttribute >= 0) text += `, ${objects[currentAttribute]}`;
  return text;
}

/**
 * Writes the frames up to `nextKeyframe`, which begins at the bit `end`. Where an attribute has no layout yet, they
 * are read again with one guess after the other, until they end exactly there.
 */
function writeStretch(nextKeyframe: i32, end: i32): void {
  const startFrame = frame;
  const startTime = lastTime;
  const startBit = bitPosition();
  const startText = textLength();
  const startRecords = records;
  for (let i = 0; i < maxChannels; i++) actorsBefore[i] = actors[i];
  beginGuessing();
  writeFramesUntil(nextKeyframe);
  if (!isGuessing()) return;
  const suspects = newAttributes();
  while (failed() || frame < nextKeyframe || !(end < 0 ? onlyZerosLeft() : bitPosition() === end)) {
    bitsOfGuessing += bitPosition() - startBit;
    forgetFailure();
    if (bitsOfGuessing > MOST_BITS_OF_GUESSING || !guessAgain()) {
      frame = startFrame;
      currentClass = null;
      currentAttribute = -1;
      fail(`the game sends something new, whose layout could not be found out: ${suspects}`);
      return;
    }
    frame = startFrame;
    lastTime = startTime;
    records = startRecords;
    seekBit(startBit);
    rewindText(startText);
    for (let i = 0; i < maxChannels; i++) actors[i] = actorsBefore[i];
    updatedIn.fill(-1);
    writeFramesUntil(nextKeyframe);
  }
}

function onlyZerosLeft(): bool {
  while (bitsLeft() > 0) if (readBits(min(32, bitsLeft())) !== 0) return false;
  return true;
}

function writeFramesUntil(target: i32): void {
  while (frame < target && bitsLeft() >= SMALLEST_FRAME_BITS && !failed()) {
    const time = readF32();
    const delta = readF32();
    // The recording ended before all its frames were there.
    if (time === 0 && delta === 0) return;
    if (!isTime(time) || !isTime(delta) || (isGuessing() && !follows(time))) {
      fail('a time that makes no sense');
      return;
    }
    lastTime = time;
    writeFrame(time, delta);
    frame++;
  }
}

function isTime(seconds: f32): bool {
  return seconds === 0 || (seconds >= SMALLEST_TIME && Number.isFinite(seconds));
}

/** Whether the time continues that of the frame before: the surest sign that a guess is right. */
function follows(time: f32): bool {
  return time >= lastTime && time < lastTime + LONGEST_BREAK;
}

function writeFrame(time: f32, delta: f32): void {
  newActorCount = 0;
  deletedActorCount = 0;
  makeRoom(0);
  writeComma(frameListStart);
  write('{"time":');
  writeNumber(time);
  write(',"delta":');
  writeNumber(delta);
  write(',"updated_actors":[');
  const updatesStart = textLength();
  while (readBit()) {
    const actor = readBelow(maxChannels);
    if (!readBit()) deleteActor(actor);
    else if (readBit()) addActor(actor);
    else writeUpdates(actor, updatesStart);
    if (++records > mostRecords) fail('more happens than a replay of this size can hold');
  }
  write('],"new_actors":[');
  writeNewActors();
  write('],"deleted_actors":[');
  writeDeletedActors();
  write(']}');
}

function deleteActor(actor: i32): void {
  // Misread frames may end in the right place too, but what they tell of the actors makes no sense.
  if (isGuessing() && !actors[actor]) fail('an unknown actor ends');
  actors[actor] = null;
  if (deletedActorCount === MOST_CHANGES_PER_FRAME) {
    fail('too many actors end at once');
    return;
  }
  deletedActors[deletedActorCount] = actor;
  deletedActorCount++;
}

function addActor(actor: i32): void {
  const nameId = hasNameIds ? readI32() : -1;
  const isActor = readBit();
  const objectId = readI32();
  if (isActor || <u32>objectId >= <u32>objects.length) {
    fail('a new actor of an unknown kind');
    return;
  }
  const actorClass = classOfActor(objectId, nameId);
  if (!actorClass || newActorCount === MOST_CHANGES_PER_FRAME) {
    fail('a new actor of an unknown class');
    return;
  }
  if (isGuessing() && actors[actor] && actors[actor] !== actorClass) fail('an actor changes its class');
  actors[actor] = actorClass;
  if (!isPlaced(objectId) && actorClass.spawn !== Spawn.Nothing) {
    skipVector();
    if (actorClass.spawn === Spawn.LocationAndRotation) skipByteRotation();
  }
  const entry = 3 * newActorCount;
  newActors[entry] = actor;
  newActors[entry + 1] = nameId;
  newActors[entry + 2] = objectId;
  newActorCount++;
}

function writeUpdates(actor: i32, updatesStart: i32): void {
  const actorClass = actors[actor];
  if (!actorClass) {
    fail('an update of an unknown actor');
    return;
  }
  const attributes = actorClass.attributes;
  const firstRecord = records;
  while (readBit()) {
    const streamId = readBelow(attributes.length);
    const attribute = streamId < attributes.length ? attributes[streamId] : -1;
    currentClass = actorClass;
    currentAttribute = attribute;
    if (attribute < 0) {
      fail('an update of an unknown attribute');
      return;
    }
    if (kinds[attribute] === Kind.Unknown) guessLayout(attribute);
    if (isGuessing() && isRead[attribute]) {
      if (updatedIn[attribute] >= firstRecord) fail('an attribute is updated twice');
      updatedIn[attribute] = records;
    }
    const start = textLength();
    makeRoom(0);
    writeComma(updatesStart);
    write('{"actor_id":');
    writeInteger(actor);
    write(',"object_id":');
    writeInteger(attribute);
    write(',"attribute":');
    writeValue(kinds[attribute]);
    write('}');
    if (!isRead[attribute]) rewindText(start);
    if (++records > mostRecords) fail('more happens than a replay of this size can hold');
  }
}

function writeNewActors(): void {
  for (let i = 0; i < newActorCount; i++) {
    makeRoom(0);
    const nameId = newActors[3 * i + 1];
    write(i === 0 ? '{"actor_id":' : ',{"actor_id":');
    writeInteger(newActors[3 * i]);
    write(',"name_id":');
    if (hasNameIds) writeInteger(nameId);
    else write('null');
    write(',"object_id":');
    writeInteger(newActors[3 * i + 2]);
    write('}');
  }
}

function writeDeletedActors(): void {
  for (let i = 0; i < deletedActorCount; i++) {
    makeRoom(0);
    if (i > 0) write(',');
    writeInteger(deletedActors[i]);
  }
}
