import { expect, test } from 'vitest';
import { MADE_STEP, madeTimeline, SECOND } from '../timeline/made-timeline';
import type { InputEdge, InputTrack, MatchTimeline, Surface } from '../timeline/timeline';
import { PACKED_STATE, unpackState } from './car-state';
import { carStates, sliceCarStates, statesOf } from './car-states';

const press = (second: number, rise = true, inferred?: true): InputEdge => ({
  frame: second * SECOND,
  time: second,
  rise,
  ...(inferred && { inferred }),
});

/** On the floor for a second, then in the air; always on the move, so that every frame is an update. */
function takeoff(inputs: Partial<InputTrack>, rest: Partial<MatchTimeline> = {}): MatchTimeline {
  const timeline = madeTimeline(4 * SECOND, {
    players: [{ x: frame => frame, z: frame => (frame <= SECOND ? 17 : 200) }],
  });
  Object.assign(timeline.players[0].inputs, inputs);
  return { ...timeline, ...rest };
}

/** When the car in the air loses its dodge, gets it back, and so on. */
function changes(timeline: MatchTimeline): number[] {
  let had = true;
  return [...statesOf(timeline, 0)].flatMap(([frame, { hasDodge }]) => {
    const hasChanged = hasDodge !== had;
    had = hasDodge;
    return hasChanged ? [frame * MADE_STEP] : [];
  });
}

const reset = { player: 0, time: 2 } as NonNullable<MatchTimeline['dodgeResets']>[number];

test.each<[how: string, timeline: MatchTimeline, changes: number[]]>([
  ['1.25 s from the end of a short jump', takeoff({ jump: [press(1), press(1.125, false)] }), [2.375]],
  ['1.45 s from the start of a long one', takeoff({ jump: [press(1), press(2, false)] }), [2.46875]],
  [
    'a little longer when nobody knows the time',
    takeoff({ jump: [press(1, true, true), press(2, false)] }),
    [2.5],
  ],
  ['as long as it likes after rolling off', takeoff({}), []],
  ['until its double jump', takeoff({ jump: [press(1)], doubleJump: [press(1.5)] }), [1.5]],
  ['again after a flip reset', takeoff({ dodge: [press(1.5)] }, { dodgeResets: [reset] }), [1.5, 2]],
  [
    'never, as far as a replay without its inputs tells',
    takeoff({ unavailable: ['dodge'] }),
    [1 + MADE_STEP],
  ],
])('a car in the air can dodge: %s', (_, timeline, times) => {
  expect(changes(timeline)).toEqual(times);
});

test('a car in the air can hold its jump for 0.2 s, and floats for 0.65 s after a dodge', () => {
  const states = new Map(statesOf(takeoff({ jump: [press(1), press(1.5, false)], dodge: [press(2)] }), 0));
  const at = (second: number) => states.get(second * SECOND)!;
  expect([0.5, 1.125, 1.25].map(second => at(second).hold)).toEqual([0, expect.closeTo(0.075), 0]);
  expect([1.5, 2.25, 2.75].map(second => at(second).floating)).toEqual([0, expect.closeTo(0.4), 0]);
});

test.each<[doing: string, surface: Surface, car: Record<string, number>]>([
  ['still stands where it jumps', 'ground', { z: 19 }],
  ['has jumped', 'air', { z: 30, vz: 300 }],
  ['flies low', 'air', { z: 50 }],
  ['drives up the foot of a wall', 'wall', { x: 3960, z: 49, vx: 866, vz: 500, pitch: Math.PI / 6 }],
])('a car that %s is on: %s', (_, surface, car) => {
  const [[, state]] = statesOf(madeTimeline(1, { players: [car] }), 0);
  expect(state.surface).toBe(surface);
});

test('a stretch of a match has each car where the replay told something new of it', () => {
  const timeline = madeTimeline(3 * SECOND, {
    players: [
      {
        // Told on every fourth frame, and off the field for half a second.
        x: frame => 10 * Math.floor(frame / 4),
        z: 17,
        vx: 320,
        yaw: Math.PI / 2,
        boost: frame => (frame === 0 ? 33 : Number.NaN),
        present: frame => (frame >= SECOND && frame < 1.5 * SECOND ? 0 : 1),
      },
      { present: 0 },
    ],
    carries: [{ player: 0, startFrame: 1.5 * SECOND, endFrame: 1.7 * SECOND }] as MatchTimeline['carries'],
  });
  const [car, other] = sliceCarStates(sliceCarStates(carStates(timeline), 0, 2.5), 0.9, 1.75);
  expect([...car.t]).toEqual([0.875, 1.5, 1.625, 1.75]);
  expect([...car.carrying]).toEqual([0, 1, 1, 0]);
  expect(unpackState(car.states.subarray(PACKED_STATE))).toEqual({
    position: [120, 0, 17],
    velocity: [320, 0, 0],
    forward: [expect.closeTo(0), 1, 0],
    up: [expect.closeTo(0), expect.closeTo(0), 1],
    boost: 33,
    surface: 'ground',
    hold: 0,
    floating: 0,
    hasDodge: true,
  });
  expect(other.t).toHaveLength(0);
  expect(other.states).toHaveLength(0);
  // Sent to a page, a view would take the whole match along.
  expect(car.states.buffer.byteLength).toBe(car.states.byteLength);
});
