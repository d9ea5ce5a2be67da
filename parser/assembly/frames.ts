// The frames of the network stream: which actors appear, change and end in each.

import {
  beginActor,
  classOfActor,
  endActor,
  forgetActors,
  prepareActors,
  rememberActors,
  returnToRememberedActors,
} from './actors';
import { isRead, kinds } from './attributes';
import { bitsLeft, onlyZerosLeft, readBelow, readBit, readF32, readI32 } from './bits';
import { objects, streamBytes } from './body';
import { ActorClass, classOfObject, isPlaced, Spawn } from './classes';
import { fail, failed } from './failure';
import { guessLayout, isGuessing } from './guesses';
import { matchType, maxChannels } from './header';
import { makeRoom, rewindText, textLength, write, writeComma } from './json';
import { Kind } from './kinds';
import { writeInteger, writeNumber } from './numbers';
import { writeValue } from './values';
import { skipByteRotation, skipVector } from './vectors';
import { versionAtLeast } from './version';

/** Both times of a frame and the bit that ends it. */
export const SMALLEST_FRAME_BITS = 65;
const SMALLEST_TIME: f32 = 1e-10;
/** The recording pauses for some seconds after a goal. */
const LONGEST_BREAK: f32 = 60;
const MOST_CHANGES_PER_FRAME = 4096;

/** The frame that is being read. */
export let frame: i32 = 0;
let lastTime: f32 = 0;
let hasNameIds: bool = false;

// Damaged files can hold far more records than a match does.
let records: i32 = 0;
let mostRecords: i32 = 0;
/** By attribute: the record that updated it last. */
let updatedIn: StaticArray<i32> = [];
/** Where the attributes begin that the class adds whose attribute was updated last. */
let lastOwnStart: i32 = 0;

// The actors that appear and end in this frame; the stream mixes them with the updates.
let newActors: StaticArray<i32> = [];
let newActorCount: i32 = 0;
let deletedActors: StaticArray<i32> = [];
let deletedActorCount: i32 = 0;

// What was read last, to say where a replay fails.
let currentClass: ActorClass | null = null;
let currentAttribute: i32 = -1;

// Where the last keyframe began.
let keyframe: i32 = 0;
let keyframeTime: f32 = 0;
let keyframeRecords: i32 = 0;

export function prepareFrames(): void {
  frame = 0;
  lastTime = 0;
  hasNameIds = versionAtLeast(868, 20) || (versionAtLeast(868, 14) && matchType !== 'Lan');
  records = 0;
  mostRecords = streamBytes / 4 + 1000;
  updatedIn = new StaticArray<i32>(objects.length);
  newActors = new StaticArray<i32>(3 * MOST_CHANGES_PER_FRAME);
  deletedActors = new StaticArray<i32>(MOST_CHANGES_PER_FRAME);
  currentClass = null;
  currentAttribute = -1;
  prepareActors(maxChannels);
}

export function rememberKeyframe(): void {
  keyframe = frame;
  keyframeTime = lastTime;
  keyframeRecords = records;
  rememberActors();
}

export function returnToKeyframe(): void {
  frame = keyframe;
  lastTime = keyframeTime;
  records = keyframeRecords;
  updatedIn.fill(-1);
  returnToRememberedActors();
}

export function returnToStart(): void {
  frame = 0;
  lastTime = 0;
  records = 0;
  updatedIn.fill(-1);
  forgetActors();
}

export function currentPlace(): string {
  let place = `frame ${frame.toString()}`;
  const actorClass = currentClass;
  if (actorClass) place += `, ${actorClass.name}`;
  if (currentAttribute >= 0) place += `, ${objects[currentAttribute]}`;
  return place;
}

export function writeFramesUntil(next: i32): void {
  while (frame < next && bitsLeft() >= SMALLEST_FRAME_BITS && !failed()) {
    const time = readF32();
    const delta = readF32();
    if (time === 0 && delta === 0) {
      // The recording ended before all its frames were there.
      if (!onlyZerosLeft()) fail('the recording breaks off');
      return;
    }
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
  makeRoom();
  // Each frame has a line to itself, so that a reader can take them in turn.
  write(frame === 0 ? '\n{"time":' : ',\n{"time":');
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
  endActor(actor);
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
  const actorClass = classOfObject(objectId, nameId);
  if (!actorClass || newActorCount === MOST_CHANGES_PER_FRAME) {
    fail('a new actor of an unknown class');
    return;
  }
  beginActor(actor, actorClass);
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
  const actorClass = classOfActor(actor);
  if (!actorClass) {
    fail('an update of an unknown actor');
    return;
  }
  const attributes = actorClass.attributes;
  const firstRecord = records;
  lastOwnStart = 0;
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
    if (isGuessing()) checkUpdate(actorClass, streamId, firstRecord);
    const start = textLength();
    makeRoom();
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

/**
 * Misread updates can end in the right place as well. But the game sends what an ancestor adds before what its
 * heirs add, and every attribute that the analysis reads only once.
 */
function checkUpdate(actorClass: ActorClass, streamId: i32, firstRecord: i32): void {
  const ownStart = actorClass.ownerOf(streamId).ownStart;
  if (ownStart < lastOwnStart) fail('the attributes are out of order');
  lastOwnStart = ownStart;
  const attribute = actorClass.attributes[streamId];
  if (!isRead[attribute]) return;
  if (updatedIn[attribute] >= firstRecord) fail('an attribute is updated twice');
  updatedIn[attribute] = records;
}

function writeNewActors(): void {
  for (let i = 0; i < newActorCount; i++) {
    makeRoom();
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
    makeRoom();
    if (i > 0) write(',');
    writeInteger(deletedActors[i]);
  }
}
