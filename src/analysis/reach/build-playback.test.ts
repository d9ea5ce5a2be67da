import { expect, test } from 'vitest';
import { BOOST_PADS } from '../../shared/field';
import { emptyAngular, emptyRotation } from '../timeline/car-track';
import { MADE_STEP, madeTimeline, SECOND, since } from '../timeline/made-timeline';
import { buildPlayback } from './build-playback';
import {
  CAR_ALIVE,
  CAR_BOOSTING,
  CAR_ON_GROUND,
  CAR_SUPERSONIC,
  PHASE_COUNTDOWN,
  PHASE_KICKOFF,
  PHASE_LIVE,
  PHASE_POST_GOAL,
  type Playback,
  playbackSummary,
  slicePlayback,
} from './playback';

/** uu/s; the replay tells of the ball on every fourth frame only. */
const ROLLING = 640;
const told = (frame: number) => Math.floor(frame / 4) * 4 * MADE_STEP * ROLLING;

test('fills in the frames between two updates, but not where a motion breaks off', () => {
  const frames = 3 * SECOND;
  const demolished = SECOND + 2;
  const { ball, cars } = buildPlayback(
    madeTimeline(frames, {
      ball: { x: told, vx: ROLLING },
      players: [
        { y: told, vy: ROLLING, present: frame => (frame < demolished || frame > 2 * SECOND ? 1 : 0) },
        // Silent for more than a second, and put somewhere else.
        { x: frame => (frame < 42 ? 0 : 100), z: frame => (frame < 8 ? 0 : 1600) },
      ],
    }),
  );
  const at = (frame: number) => frame * MADE_STEP * ROLLING;
  expect([4, 5, 6, 7, 8].map(frame => ball.x[frame])).toEqual([4, 5, 6, 7, 8].map(at));
  expect(cars[0].y[demolished - 4]).toBe(at(demolished - 4));
  expect(cars[0].y[demolished - 1]).toBe(told(demolished - 1));
  expect([7, 41].map(frame => [cars[1].x[frame], cars[1].z[frame]])).toEqual([
    [0, 0],
    [0, 1600],
  ]);
});

test('moves a fast body evenly, though updates come up to a frame late', () => {
  const speed = 2000;
  const { ball } = buildPlayback(
    madeTimeline(2 * SECOND, {
      ball: { y: frame => speed * MADE_STEP * (frame - [0, 0.7, 0.2, 0.9, 0.4][frame % 5]), vy: speed },
    }),
  );
  const ways = ball.y.slice(2, -1).map((y, index) => y - ball.y[index + 1]);
  const even = speed * MADE_STEP;
  for (const way of ways) expect(Math.abs(way - even)).toBeLessThan(0.05 * even);
});

test('turns a body the shorter way between two updates', () => {
  const ballRotation = emptyRotation(3);
  // A quarter turn about the vertical, written as its negative.
  ballRotation.qz[2] = -Math.SQRT1_2;
  ballRotation.qw[2] = -Math.SQRT1_2;
  const { ball } = buildPlayback(madeTimeline(3, { ballRotation, ballAngular: emptyAngular(3) }));
  expect(ball.qz[1]).toBeCloseTo(Math.sin(Math.PI / 8));
  expect(ball.qw[1]).toBeCloseTo(Math.cos(Math.PI / 8));
});

test('tells the phases of a goal, and cuts where everything is put back', () => {
  const { cut, phase } = buildPlayback(
    madeTimeline(12, {
      live: frame => (frame < 4 || frame >= 8 ? 1 : 0),
      countdown: frame => (frame >= 6 && frame < 9 ? 1 : 0),
      kickoff: frame => (frame >= 8 && frame < 11 ? 1 : 0),
      // In some replays the countdown has begun by then.
      ball: { y: frame => (frame < 7 ? 5200 : 0) },
      // While the goal is shown again, nothing is recorded.
      time: frame => frame * MADE_STEP + (frame < 10 ? 0 : 9),
    }),
  );
  expect([...phase]).toEqual([
    ...Array(4).fill(PHASE_LIVE),
    ...Array(2).fill(PHASE_POST_GOAL),
    ...Array(3).fill(PHASE_COUNTDOWN),
    ...Array(2).fill(PHASE_KICKOFF),
    PHASE_LIVE,
  ]);
  expect([...cut.keys()].filter(frame => cut[frame])).toEqual([6, 7, 10]);
});

test('says what a car does, and keeps its boost while it is off the field', () => {
  const { cars } = buildPlayback(
    madeTimeline(4, {
      players: [
        {
          boost: frame => [Number.NaN, 30, Number.NaN, Number.NaN][frame],
          boosting: 1,
          present: frame => (frame === 2 ? 0 : 1),
          vx: frame => (frame === 3 ? 2250 : 0),
          z: frame => (frame === 3 ? 300 : 17),
        },
      ],
    }),
  );
  const driving = CAR_ALIVE | CAR_BOOSTING | CAR_ON_GROUND;
  expect([...cars[0].flags]).toEqual([driving, driving, 0, CAR_ALIVE | CAR_BOOSTING | CAR_SUPERSONIC]);
  expect([...cars[0].boost]).toEqual([Number.NaN, 30, 30, 30]);
});

test('knows which pads are there, from the replay or from who took them', () => {
  const [pickup, countdown] = [SECOND, 6 * SECOND];
  const [big, small, late] = [0, 6, 7];
  const sketch = {
    live: since(6, 0, 1),
    countdown: since(6, 1),
    pickups: [
      { frame: pickup, player: 0, pad: big, big: true },
      { frame: pickup, player: 0, pad: small, big: false },
      { frame: countdown - SECOND, player: 0, pad: late, big: false },
      { frame: pickup, player: 0, pad: -1, big: false },
    ],
    players: [{}],
  };
  const padStates = [
    { frame: pickup, pad: big, available: false },
    { frame: pickup, pad: small, available: false },
    { frame: pickup + 4 * SECOND, pad: small, available: true },
    { frame: countdown - SECOND, pad: late, available: false },
  ];
  const stretchOut = ({ pads, frameCount }: Playback, pad: number) => {
    const out = Array.from({ length: frameCount }, (_, frame) => frame).filter(
      frame => pads.active[frame * BOOST_PADS.length + pad] === 0,
    );
    return [out[0], out.at(-1)! + 1];
  };
  for (const timeline of [
    madeTimeline(8 * SECOND, sketch),
    madeTimeline(8 * SECOND, { ...sketch, padStates }),
  ]) {
    const playback = buildPlayback(timeline);
    expect(stretchOut(playback, big)).toEqual([pickup, countdown]);
    expect(stretchOut(playback, small)).toEqual([pickup, pickup + 4 * SECOND]);
    expect(stretchOut(playback, late)).toEqual([countdown - SECOND, countdown]);
  }
});

test('lists what happened in order, and cuts a stretch of time out with its events', () => {
  const whole = buildPlayback(
    madeTimeline(10 * SECOND, {
      kickoff: frame => (frame > 0 && frame < SECOND ? 1 : 0),
      players: [{}, { team: 1, present: frame => (frame > 4 * SECOND && frame < 7 * SECOND ? 0 : 1) }],
      touches: [{ frame: 3 * SECOND, player: 1 }],
      pickups: [{ frame: 3 * SECOND, player: 0, pad: 9, big: false }],
      demos: [
        { frame: 4 * SECOND, attacker: 0, victim: 1 },
        { frame: 8 * SECOND, attacker: null, victim: 0 },
      ],
      goals: [{ frame: 9 * SECOND, team: 1, scorer: null }],
      overtimeFrame: 5 * SECOND,
    }),
  );
  expect(whole.events.map(({ kind, t }) => [kind, t])).toEqual([
    ['kickoff', roundedStep],
    ['pad', 3],
    ['touch', 3],
    ['demo', 4],
    ['respawn', 7],
    ['demo', 8],
    ['goal', 9],
  ]);
  expect(playbackSummary(whole)).toMatchObject({ firstT: 0, lastT: 10 - MADE_STEP, overtimeT: 5 });

  const part = slicePlayback(slicePlayback(whole, 1, 9), 3.99, 7);
  expect(part).toMatchObject({ startFrame: 4 * SECOND, frameCount: 3 * SECOND + 1 });
  expect([part.t[0], part.t.at(-1)]).toEqual([4, 7]);
  expect(part.events).toEqual([
    { kind: 'demo', frame: 0, t: 4, team: 0, player: 0, victim: 1 },
    { kind: 'respawn', frame: 3 * SECOND, t: 7, team: 1, player: 1 },
  ]);
  // Sent to a page, a view would take the whole match along.
  const columns = [part.t, part.ball.x, part.cars[1].flags, part.pads.active];
  expect(columns.map(({ buffer }) => buffer.byteLength)).toEqual(columns.map(({ byteLength }) => byteLength));
  expect(slicePlayback(whole, 20, 30)).toMatchObject({ startFrame: 10 * SECOND - 1, frameCount: 1 });
});

const roundedStep = 0.031;
