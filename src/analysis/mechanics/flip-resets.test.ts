import { expect, test } from 'vitest';
import { madeTimeline, SECOND, since } from '../timeline/made-timeline';
import type { DodgeReset } from '../timeline/timeline';
import { flipReset } from './flip-resets';

const FLYER = 0;
const FOE = 1;
const RESET = SECOND;

interface Use {
  source?: DodgeReset['source'];
  z?: number;
  /** Seconds after the reset. */
  touches?: [player: number, after: number][];
  flip?: number;
  landing?: number;
  goal?: number;
  /** uu from the car to the ball at the flip. */
  away?: number;
}

/** A car with its wheels on the ball beneath it, and what it does with the reset. */
function reset({ source = 'ball', z = 1000, touches = [], flip, landing = 5, goal, away = 150 }: Use) {
  const at = (after: number) => RESET + Math.round(after * SECOND);
  const isUp = (frame: number) => frame > 0 && frame < at(landing);
  const pose = { x: 0, y: 0, z, vx: 0, vy: 0, vz: 0, yaw: 0, pitch: 0, roll: 0 };
  return madeTimeline(8 * SECOND, {
    ball: { z: z - 150, x: frame => (frame > RESET ? away : 0) },
    players: [{ z: frame => (isUp(frame) ? z : 17) }, { team: 1, y: since(1.25, -4000, 4000) }],
    dodgeResets: [
      {
        frame: RESET,
        time: 1,
        player: FLYER,
        source,
        ballDistance: 150,
        carDistance: null,
        live: true,
        pose,
      },
    ],
    touches: touches.map(([player, after]) => ({ player, frame: at(after) })),
    dodges: flip === undefined ? [] : [{ player: FLYER, frame: at(flip) }],
    goals: goal === undefined ? [] : [{ frame: at(goal), team: 0, scorer: FLYER }],
  });
}

test.each<[string, Use, object]>([
  [
    'a flip that hits the ball is judged',
    { flip: 1, touches: [[FLYER, 1.5]] },
    { usedBy: 'flip', usedAfter: 1, payoff: 'none' },
  ],
  [
    'a flip that comes too late missed it',
    { flip: 1, touches: [[FLYER, 1.625]] },
    { result: 'no-touch', payoff: 'missed' },
  ],
  ['a flip away from the ball is no miss', { flip: 1, away: 800 }, { result: 'used-away' }],
  ['nor is a flip to land', { flip: 1, away: 260, z: 250 }, { result: 'used-away' }],
  [
    'a touch uses the reset too',
    {
      touches: [
        [FLYER, 0.125],
        [FLYER, 0.5],
      ],
    },
    { usedBy: 'touch', usedAfter: 0.5 },
  ],
  ['landing lets it go', { landing: 1, flip: 1.5 }, { result: 'not-used', usedBy: null }],
  // The opponent guards the goal at the reset, and no longer at the flip.
  [
    'a goal counts from the reset on',
    { flip: 0.5, touches: [[FLYER, 0.75]], goal: 1.5 },
    { result: 'impact', payoff: 'goal' },
  ],
  [
    "the reset's own contact can score",
    { flip: 0.125, goal: 1 },
    { result: 'impact', payoff: 'goal', usedBy: null },
  ],
])('%s', (_, use, details) => {
  expect(flipReset.detect(reset(use)).map(attempt => attempt.details)).toMatchObject([details]);
});

test.each<[string, Use, accidental: number, fromCar: number]>([
  ['too near the floor', { z: 99 }, 0, 0],
  ['in a 50/50', { touches: [[FOE, 0.125]] }, 1, 0],
  ['from another car', { source: 'car' }, 0, 1],
])('a reset %s is no attempt', (_, use, accidental, fromCar) => {
  const timeline = reset(use);
  expect(flipReset.detect(timeline)).toEqual([]);
  const others = [FLYER, FOE].map(player => flipReset.values!(timeline, player, []));
  expect(others).toEqual([
    { carResets: fromCar, accidentalResets: accidental },
    { carResets: 0, accidentalResets: 0 },
  ]);
});
