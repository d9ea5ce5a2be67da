// The classes of the game that a replay knows: their attributes, and which class an actor has.

import { readCount, readI32, skipText } from './bits';
import { names, objects } from './body';
import { fail, failed } from './failure';
import { readTable } from './read-table';
import { ARCHETYPES } from './tables/archetypes';
import { CLASS_PARENTS } from './tables/classes';
import { SPAWNS } from './tables/spawns';

const MOST_CLASSES = 2000;
const MOST_ATTRIBUTES = 1_000_000;
const PLACED_IN_MAP = ':PersistentLevel.';
const DEFAULT_OBJECT = '.Default__';
const UNDERSCORE = 0x5f;

/** What the stream tells about the place of a new actor. */
export enum Spawn {
  Nothing,
  Location,
  LocationAndRotation,
}

/** A class of the game, with the attributes that it adds to those of its parent. */
export class ActorClass {
  parent: ActorClass | null = null;
  spawn: Spawn = Spawn.Location;
  /** Object ids of all attributes by stream id, those of the ancestors included; -1 where there is none. */
  attributes: StaticArray<i32> = [];

  constructor(
    public objectId: i32,
    public name: string,
    /** Attributes below this stream id are the ancestors'. */
    public ownStart: i32,
    public own: StaticArray<i32>,
  ) {}

  get end(): i32 {
    return this.ownStart + this.own.length;
  }

  /** The class that adds the attribute: this one or an ancestor. */
  ownerOf(streamId: i32): ActorClass {
    let owner: ActorClass = this;
    while (streamId < owner.ownStart && owner.parent) owner = owner.parent!;
    return owner;
  }
}

let classes: StaticArray<ActorClass> = [];
let classByName = new Map<string, ActorClass>();
let parentNames = new Map<string, string>();
let archetypes = new Map<string, string>();

/** The classes of the objects that actors were made from so far. */
let objectClasses: StaticArray<ActorClass | null> = [];

export function readClasses(): void {
  const indices = readCount(8);
  for (let i = 0; i < indices && !failed(); i++) {
    skipText();
    readI32();
  }
  classes = readNetCache();
  if (failed()) return;
  parentNames = readTable(CLASS_PARENTS);
  archetypes = readTable(ARCHETYPES);
  objectClasses = new StaticArray<ActorClass | null>(objects.length);
  classByName = new Map<string, ActorClass>();
  for (let i = 0; i < classes.length; i++) {
    if (!classByName.has(classes[i].name)) classByName.set(classes[i].name, classes[i]);
  }
  for (let i = 0; i < classes.length; i++) classes[i].parent = findParent(i);
  const spawns = readTable(SPAWNS);
  for (let i = 0; i < classes.length; i++) {
    classes[i].spawn = findSpawn(classes[i], spawns);
    classes[i].attributes = collectAttributes(classes[i]);
  }
}

function readNetCache(): StaticArray<ActorClass> {
  const count = readCount(16);
  if (count > MOST_CLASSES) fail('the list of classes is too long');
  if (failed()) return [];
  const list = new StaticArray<ActorClass>(count);
  let total = 0;
  for (let i = 0; i < count; i++) {
    const objectId = readI32();
    const ownStart = readI32();
    readI32();
    const own = new StaticArray<i32>(readCount(8));
    for (let j = 0; j < own.length; j++) {
      own[j] = readI32();
      const streamId = readI32();
      if (<u32>own[j] >= <u32>objects.length || streamId !== ownStart + j)
        fail('the attributes of a class are unknown');
    }
    const end = ownStart + own.length;
    total += end;
    if (
      <u32>objectId >= <u32>objects.length ||
      ownStart < 0 ||
      end < 0 ||
      end > objects.length ||
      total > MOST_ATTRIBUTES
    ) {
      fail('the list of classes makes no sense');
    }
    if (failed()) return [];
    list[i] = new ActorClass(objectId, objects[objectId], ownStart, own);
  }
  return list;
}

/** The class of that name, or else its nearest ancestor, of those that the replay knows. */
function nearestClass(name: string): ActorClass | null {
  while (!classByName.has(name)) {
    if (!parentNames.has(name)) return null;
    name = parentNames.get(name);
  }
  return classByName.get(name);
}

function findParent(index: i32): ActorClass | null {
  const child = classes[index];
  if (parentNames.has(child.name)) {
    const known = nearestClass(parentNames.get(child.name));
    if (known !== null && known.end === child.ownStart) return known;
  }
  // An unknown class: its parent's attributes end where its own begin, and most names say what they extend.
  let best: ActorClass | null = null;
  let mostWords = -1;
  for (let i = index - 1; i >= 0; i--) {
    if (classes[i].end !== child.ownStart) continue;
    const words = commonWords(classes[i].name, child.name);
    if (words > mostWords) {
      mostWords = words;
      best = classes[i];
    }
  }
  return best;
}

/** How many leading words two class names share: 2 for TAGame.Ball_God_TA and TAGame.Ball_God_Fire_TA. */
function commonWords(a: string, b: string): i32 {
  let words = 0;
  let i = a.lastIndexOf('.') + 1;
  let j = b.lastIndexOf('.') + 1;
  while (true) {
    const endsA = i >= a.length || a.charCodeAt(i) === UNDERSCORE;
    const endsB = j >= b.length || b.charCodeAt(j) === UNDERSCORE;
    if (endsA && endsB) words++;
    if (i >= a.length || j >= b.length || a.charCodeAt(i) !== b.charCodeAt(j)) return words;
    i++;
    j++;
  }
}

function findSpawn(actorClass: ActorClass, spawns: Map<string, string>): Spawn {
  let ancestor: ActorClass | null = actorClass;
  let name = actorClass.name;
  // Forged parents can form a ring, but no line of ancestors is longer than the list.
  for (let steps = 0; steps <= classes.length + parentNames.size; steps++) {
    if (spawns.has(name)) {
      const spawn = spawns.get(name);
      return spawn === 'none'
        ? Spawn.Nothing
        : spawn === 'location'
          ? Spawn.Location
          : Spawn.LocationAndRotation;
    }
    if (parentNames.has(name)) {
      name = parentNames.get(name);
      continue;
    }
    ancestor = ancestor ? ancestor.parent : null;
    if (!ancestor) break;
    name = ancestor.name;
  }
  return Spawn.Location;
}

function collectAttributes(actorClass: ActorClass): StaticArray<i32> {
  const attributes = new StaticArray<i32>(actorClass.end);
  attributes.fill(-1);
  let missing = actorClass.end;
  let ancestor: ActorClass | null = actorClass;
  for (let steps = 0; steps < classes.length && ancestor && missing > 0; steps++) {
    for (let i = 0; i < ancestor.own.length; i++) attributes[ancestor.ownStart + i] = ancestor.own[i];
    missing = ancestor.ownStart;
    ancestor = ancestor.parent;
  }
  return attributes;
}

/** The class of an actor that is made from the object; its `nameId` is -1 where the stream has none. */
export function classOfObject(objectId: i32, nameId: i32): ActorClass | null {
  let found = objectClasses[objectId];
  if (!found) {
    found = findClass(objectId, nameId);
    objectClasses[objectId] = found;
  }
  return found;
}

/** A placed actor is a part of the map. */
export function isPlaced(objectId: i32): bool {
  return objects[objectId].includes(PLACED_IN_MAP);
}

function findClass(objectId: i32, nameId: i32): ActorClass | null {
  const object = objects[objectId];
  if (<u32>nameId < <u32>names.length) {
    const named = classByShortName(names[nameId], 0);
    if (named) return named;
  }
  if (classByName.has(object)) return classByName.get(object);
  if (archetypes.has(object)) {
    const known = nearestClass(archetypes.get(object));
    if (known) return known;
  }
  const placed = object.indexOf(PLACED_IN_MAP);
  if (placed >= 0) {
    const known = classByShortName(object, placed + PLACED_IN_MAP.length);
    if (known) return known;
  }
  const prefix = object.indexOf(DEFAULT_OBJECT);
  if (prefix >= 0) {
    const known = classByShortName(object, prefix + DEFAULT_OBJECT.length);
    if (known) return known;
  }
  return classBefore(objectId);
}

/** The class that an instance is named after, as in Car_TA_12. */
function classByShortName(instance: string, start: i32): ActorClass | null {
  let underscore = instance.length - 1;
  while (underscore > start && isDigit(instance.charCodeAt(underscore))) underscore--;
  const isNumbered = underscore > start && instance.charCodeAt(underscore) === UNDERSCORE;
  const length = (isNumbered ? underscore : instance.length) - start;
  for (let i = 0; i < classes.length; i++) {
    const name = classes[i].name;
    const dot = name.length - length - 1;
    if (dot >= 0 && name.charCodeAt(dot) === 0x2e && sameCharacters(name, dot + 1, instance, start, length)) {
      return classes[i];
    }
  }
  return null;
}

function isDigit(character: i32): bool {
  return character >= 0x30 && character <= 0x39;
}

function sameCharacters(a: string, aStart: i32, b: string, bStart: i32, length: i32): bool {
  for (let i = 0; i < length; i++) if (a.charCodeAt(aStart + i) !== b.charCodeAt(bStart + i)) return false;
  return true;
}

function classBefore(objectId: i32): ActorClass | null {
  let best: ActorClass | null = null;
  for (let i = 0; i < classes.length; i++) {
    const candidate = classes[i];
    if (candidate.objectId < objectId && (!best || candidate.objectId > best.objectId)) best = candidate;
  }
  return best;
}
