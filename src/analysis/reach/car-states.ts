// The state of every car at every update that the replay has of it.
import { carAxes, carSurface } from '../timeline/car-axes';
import type { MatchTimeline, TimelinePlayer } from '../timeline/timeline';
import { type CarState, PACKED_STATE, packState, type Vector3 } from './car-state';

/** One car's updates in the order of their time. */
export interface CarStates {
  t: Float32Array;
  /** The packed states one after the other. */
  states: Float32Array;
  /** 1 where the car carries the ball. */
  carrying: Uint8Array;
}

/** uu: a car that is higher has left the floor. */
const FLOOR_Z = 40;
/** Seconds after a jump in which a car can dodge, counted from the button's release. */
const DODGE_WINDOW = 1.25;
const LONGEST_HOLD = 0.2;
/** Seconds by which a press or release can be off whose time the replay doesn't tell. */
const INFERRED_SLACK = 1 / 26;
/** Seconds by which a jump can be told before the car's last update on the surface. */
const JUMP_SLACK = 0.2;
/** Seconds: a longer flight tells nothing about how it began. */
const LONGEST_FLIGHT = 10;

const MOTION = ['x', 'y', 'z', 'vx', 'vy', 'vz', 'yaw', 'pitch', 'roll'] as const;

/** Per player. */
export function carStates(timeline: MatchTimeline): CarStates[] {
  return timeline.players.map((_, player) => {
    const carries = timeline.carries.filter(carry => carry.player === player);
    const t = new Float32Array(timeline.frameCount);
    const states = new Float32Array(timeline.frameCount * PACKED_STATE);
    const carrying = new Uint8Array(timeline.frameCount);
    let updates = 0;
    for (const [frame, state] of statesOf(timeline, player)) {
      t[updates] = timeline.time[frame];
      packState(state, states, updates * PACKED_STATE);
      const isCarrying = carries.some(carry => frame >= carry.startFrame && frame <= carry.endFrame);
      carrying[updates] = isCarrying ? 1 : 0;
      updates++;
    }
    return {
      t: t.slice(0, updates),
      states: states.slice(0, updates * PACKED_STATE),
      carrying: carrying.slice(0, updates),
    };
  });
}

/** The updates from `startT` to `endT`, and the last one before: it still holds at `startT`. */
export function sliceCarStates(whole: readonly CarStates[], startT: number, endT: number): CarStates[] {
  return whole.map(({ carrying, states, t }) => {
    const from = Math.max(
      0,
      t.findLastIndex(time => time <= startT),
    );
    const past = t.findLastIndex(time => time <= endT) + 1;
    // A copy of its own each: a view would take the whole match along to the page.
    const cut = <Column extends Float32Array | Uint8Array>(column: Column, stride = 1) =>
      column.slice(from * stride, past * stride) as Column;
    return { t: cut(t), states: cut(states, PACKED_STATE), carrying: cut(carrying) };
  });
}

/** A player's car at each frame on which the replay tells something new of it. */
export function* statesOf(
  timeline: MatchTimeline,
  player: number,
): Generator<[frame: number, state: CarState]> {
  const { frameCount, time } = timeline;
  const car = timeline.players[player];
  const canDodge = dodgesOf(timeline, player);
  let boost = 0;
  /** When the car was last seen on a surface, since it came onto the field. */
  let onSurface: number | undefined;
  for (let frame = 0; frame < frameCount; frame++) {
    if (!Number.isNaN(car.boost[frame])) boost = car.boost[frame];
    if (!car.present[frame]) onSurface = undefined;
    if (!isUpdate(car, frame)) continue;
    const { forward, up } = carAxes(car.yaw[frame], car.pitch[frame], car.roll[frame]);
    const position: Vector3 = [car.x[frame], car.y[frame], car.z[frame]];
    const hasLeftFloor = position[2] >= FLOOR_Z || latest(car.inputs.jump, time[frame])?.rise;
    const touched = carSurface(...position, up);
    const surface = touched === 'ground' && hasLeftFloor ? 'air' : touched;
    if (surface !== 'air') onSurface = time[frame];
    yield [
      frame,
      {
        position,
        velocity: [car.vx[frame], car.vy[frame], car.vz[frame]],
        forward,
        up,
        boost,
        surface,
        hasDodge: surface !== 'air' || (onSurface !== undefined && canDodge(onSurface, time[frame])),
      },
    ];
  }
}

function isUpdate(car: TimelinePlayer, frame: number): boolean {
  if (!car.present[frame]) return false;
  return !car.present[frame - 1] || MOTION.some(column => car[column][frame] !== car[column][frame - 1]);
}

/** Answers whether a car in the air since `left` may still dodge at `t`. */
function dodgesOf({ dodgeResets, players }: MatchTimeline, player: number) {
  const { dodge, doubleJump, jump, unavailable } = players[player].inputs;
  const isUnknown = (['jump', 'doubleJump', 'dodge'] as const).some(channel => unavailable.includes(channel));
  const uses = [...dodge, ...doubleJump].filter(({ rise }) => rise).sort((a, b) => a.time - b.time);
  const resets = (dodgeResets ?? []).filter(reset => reset.player === player);

  return (left: number, t: number): boolean => {
    if (isUnknown || t - left > LONGEST_FLIGHT) return false;
    const takeoff = jump.find(({ rise, time }) => rise && time > left - JUMP_SLACK);
    const hasJumped = takeoff !== undefined && takeoff.time <= t;
    const lastUse = latest(uses, t)?.time ?? Number.NEGATIVE_INFINITY;
    if ((latest(resets, t)?.time ?? left) > Math.max(left, lastUse)) return true;
    if (lastUse > (hasJumped ? takeoff.time : left)) return false;
    if (!hasJumped) return true;
    const release = jump.find(({ rise, time }) => !rise && time > takeoff.time);
    const released = Math.min(takeoff.time + LONGEST_HOLD, release?.time ?? Number.POSITIVE_INFINITY);
    const slack = takeoff.inferred || release?.inferred ? INFERRED_SLACK : 0;
    return t < released + DODGE_WINDOW + slack;
  };
}

/** The last of them that has happened by then. */
function latest<Event extends { time: number }>(events: readonly Event[], t: number): Event | undefined {
  let from = 0;
  let past = events.length;
  while (from < past) {
    const middle = (from + past) >> 1;
    if (events[middle].time <= t) from = middle + 1;
    else past = middle;
  }
  return events[from - 1];
}
