// Rebuilds one player's controller from what was collected of the player's cars.
import type { ComponentKind } from './actors';
import { type ActivityStep, type CarLife, MAX_COUNTED_CHANGES } from './input-collector';
import type { InputChannel, InputEdge, InputLists, InputTrack, InputValue } from './timeline';

/** Seconds: a longer step between two frames is a hole in the recording. */
const RECORDING_GAP = 0.3;
/** Seconds by which steering runs ahead of the other inputs. */
const STEER_EXTRA_LEAD = 0.028;

/** The time axis that the inputs of all players share. */
export interface Recording {
  time: Float64Array;
  /** Holes in the recording up to each frame. */
  gaps: Int32Array;
}

export interface DodgePress {
  frame: number;
  /** Where the replay has it; `frame` can be shifted. */
  replicatedFrame: number;
  inferred: boolean;
  torque?: { x: number; y: number; stale: boolean };
}

export interface RebuiltInputs {
  lists: InputLists;
  angularVelocity: InputTrack['angularVelocity'];
  dodges: DodgePress[];
}

export function recordingOf(time: Float64Array): Recording {
  const gaps = new Int32Array(time.length);
  for (let frame = 1; frame < time.length; frame++) {
    gaps[frame] = gaps[frame - 1] + (time[frame] - time[frame - 1] > RECORDING_GAP ? 1 : 0);
  }
  return { time, gaps };
}

/**
 * `lives` are the player's cars in spawn order. With a `shift` the inputs move that many seconds later, except
 * boost changes forced by an empty tank: those the replay has where they happened.
 */
export function rebuildInputs(
  lives: readonly CarLife[],
  unavailable: readonly InputChannel[],
  recording: Recording,
  shift: number,
): RebuiltInputs {
  const lists: InputLists = {
    throttle: [],
    steer: [],
    handbrake: [],
    boost: [],
    jump: [],
    doubleJump: [],
    dodge: [],
    flipCar: [],
  };
  const dodges: DodgePress[] = [];
  const startByte = votedStartByte(lives);
  for (const channel of ['throttle', 'steer', 'handbrake'] as const) {
    if (unavailable.includes(channel)) continue;
    const channelShift = channel === 'steer' && shift > 0 ? shift + STEER_EXTRA_LEAD : shift;
    const keep = valueKeeper(lists[channel], recording.time);
    const rest = (frame: number, carless: boolean) => keep(0, frame, carless);
    playChannel(lives, recording.time, rest, ({ inputs }) => {
      const { frames, values } = inputs[channel];
      return { frames, shiftOf: () => channelShift, play: (step, frame) => keep(values[step], frame, false) };
    });
  }
  for (const channel of ['boost', 'jump', 'doubleJump', 'dodge', 'flipCar'] as const) {
    if (unavailable.includes(channel)) continue;
    const keep = changeKeeper(channel, lists, dodges, recording, startByte);
    const rest = (frame: number, carless: boolean) => keep(undefined, frame, carless);
    playChannel(lives, recording.time, rest, life => {
      const steps = componentSteps(life, channel);
      return {
        frames: steps.map(step => step.frame),
        shiftOf: step => (isForcedByTank(steps[step]) ? 0 : shift),
        play: (step, frame) => keep(steps[step], frame, false),
      };
    });
  }
  return { lists, angularVelocity: joinSpins(lives), dodges };
}

/** What one channel of one car did. The functions take a step's position in `frames`. */
interface ChannelSteps {
  frames: readonly number[];
  shiftOf: (step: number) => number;
  play: (step: number, frame: number) => void;
}

/**
 * Plays a channel over all cars of a player, each from its spawn to its end or to the next car. It comes to rest
 * where a car spawns without telling its state, and where one ends without a successor.
 */
function playChannel(
  lives: readonly CarLife[],
  time: Float64Array,
  rest: (frame: number, carless: boolean) => void,
  stepsOf: (life: CarLife) => ChannelSteps,
): void {
  for (const [index, life] of lives.entries()) {
    const { spawnFrame, endFrame } = life;
    const nextSpawn = lives[index + 1]?.spawnFrame ?? Number.POSITIVE_INFINITY;
    const { frames, shiftOf, play } = stepsOf(life);
    if (frames[0] !== spawnFrame && spawnFrame < nextSpawn) rest(spawnFrame, false);
    let latest = spawnFrame;
    for (let step = 0; step < frames.length; step++) {
      const shift = shiftOf(step);
      const frame = shift > 0 ? worldFrame(time, frames[step], shift) : frames[step];
      if (frame === undefined) continue;
      if (frame > latest) latest = frame;
      if (latest <= endFrame && latest < nextSpawn) play(step, latest);
    }
    if (endFrame < nextSpawn) rest(endFrame, true);
  }
}

/** The frame nearest to `shift` seconds after another, undefined past the recording's end. */
function worldFrame(time: Float64Array, frame: number, shift: number): number | undefined {
  const last = time.length - 1;
  const target = time[frame] + shift;
  const halfStep = last > 0 ? (time[last] - time[last - 1]) / 2 : 0;
  if (target > time[last] + halfStep) return undefined;
  let from = frame;
  let to = last;
  while (from < to) {
    const middle = (from + to) >> 1;
    if (time[middle] < target) from = middle + 1;
    else to = middle;
  }
  const earlierIsNearer = from > frame && target - time[from - 1] < time[from] - target;
  return earlierIsNearer ? from - 1 : from;
}

function valueKeeper(entries: InputValue[], time: Float64Array) {
  let current: number | undefined;
  return (value: number, frame: number, carless: boolean) => {
    if (value === current) return;
    current = value;
    const entry: InputValue = { frame, time: time[frame], value };
    if (carless) entry.carless = true;
    entries.push(entry);
  };
}

function changeKeeper(
  channel: ComponentKind,
  lists: InputLists,
  dodges: DodgePress[],
  { time, gaps }: Recording,
  startByte: number,
) {
  let active = false;
  return (step: ActivityStep | undefined, frame: number, carless: boolean) => {
    const { changes, isSure } = step
      ? changesInto(step, active, startByte, gaps)
      : { changes: Number(active), isSure: true };
    let press: InputEdge | undefined;

    for (let change = 1; change <= changes; change++) {
      active = !active;
      const marks: Pick<InputEdge, 'inferred' | 'carless'> = {};
      if (!isSure || change < changes) marks.inferred = true;
      if (carless) marks.carless = true;
      if (channel === 'boost') {
        lists.boost.push({ frame, time: time[frame], value: active ? 1 : 0, ...marks });
        continue;
      }
      const edge: InputEdge = { frame, time: time[frame], rise: active, ...marks };
      lists[channel].push(edge);
      if (!active || !step) continue;
      press = edge;
      if (channel === 'dodge') {
        dodges.push({ frame, replicatedFrame: step.frame, inferred: marks.inferred === true });
      }
    }

    if (!press || !step) return;
    if (channel === 'doubleJump') {
      const impulse = step.component.impulses.get(step.frame);
      if (impulse) press.impulse = impulse;
    } else if (channel === 'dodge') {
      dodges[dodges.length - 1].torque = torqueAt(step);
    }
  };
}

function torqueAt({ component, frame }: ActivityStep): DodgePress['torque'] {
  const torque = component.torques.findLast(told => told.frame <= frame);
  return torque && { x: torque.x, y: torque.y, stale: torque.frame < frame };
}

/** The changes that a step makes to a channel, and whether they are known to have been these and then. */
function changesInto(step: ActivityStep, wasActive: boolean, startByte: number, gaps: Int32Array) {
  const counted = countedChanges(step, startByte);
  const isOther = step.active !== wasActive;
  // An odd number of changes ends in the other state; otherwise a change went missing on the way.
  const isWhole = counted !== null && counted > 0 && (counted % 2 === 1) === isOther;
  const isGapless = gaps[step.frame] === gaps[step.since];
  return { changes: isWhole ? counted : Number(isOther), isSure: isGapless && (isWhole || counted === 0) };
}

/** How many changes led to a step, 0 when it only tells the state, null when they can't be counted. */
function countedChanges({ changes, firstByte }: ActivityStep, startByte: number): number | null {
  if (firstByte === undefined || firstByte === startByte) return changes;
  return firstByte > startByte && firstByte <= startByte + MAX_COUNTED_CHANGES ? firstByte - startByte : null;
}

/**
 * The byte that components count from: 0 or 2, depending on the replay. A component that spawned without a byte
 * was mostly used once before its first one, so that this is 1 or 3.
 */
function votedStartByte(lives: readonly CarLife[]): number {
  let votes = 0;
  for (const { components } of lives) {
    for (const { steps } of components) {
      if (steps[0]?.firstByte === 1) votes++;
      else if (steps[0]?.firstByte === 3) votes--;
    }
  }
  return votes > 0 ? 0 : 2;
}

/** The tank ran dry, or filled up while the player held boost. */
function isForcedByTank({ component, frame, active }: ActivityStep): boolean {
  const tank = component.amounts.get(frame);
  if (!tank) return false;
  return active ? tank.before === 0 && tank.amount > 0 : tank.amount === 0;
}

/** A component can be told before its car: what it does until then belongs to the replay of a goal. */
function componentSteps({ components, spawnFrame }: CarLife, kind: ComponentKind): ActivityStep[] {
  return components
    .flatMap(component => (component.kind === kind ? component.steps : []))
    .filter(({ frame }) => frame >= spawnFrame)
    .sort((a, b) => a.frame - b.frame);
}

function joinSpins(lives: readonly CarLife[]): InputTrack['angularVelocity'] {
  const counts = lives.map(({ spins, endFrame }, index) => {
    const end = Math.min(endFrame, lives[index + 1]?.spawnFrame ?? endFrame);
    const past = spins.frames.subarray(0, spins.count).findIndex(frame => frame >= end);
    return past < 0 ? spins.count : past;
  });
  const total = counts.reduce((sum, count) => sum + count, 0);
  const joined = {
    frame: new Int32Array(total),
    x: new Float32Array(total),
    y: new Float32Array(total),
    z: new Float32Array(total),
  };
  let entry = 0;
  for (const [index, { spins }] of lives.entries()) {
    for (let spin = 0; spin < counts[index]; spin++, entry++) {
      joined.frame[entry] = spins.frames[spin];
      joined.x[entry] = spins.velocities[3 * spin];
      joined.y[entry] = spins.velocities[3 * spin + 1];
      joined.z[entry] = spins.velocities[3 * spin + 2];
    }
  }
  return joined;
}
