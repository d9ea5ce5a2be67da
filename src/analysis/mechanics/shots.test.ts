import { describe, expect, test } from 'vitest';
import { dodgeTorque } from '../timeline/dodge-torque';
import { madeTimeline, SECOND, since } from '../timeline/made-timeline';
import type { BallCarry, CounterEvent } from '../timeline/timeline';
import { frontFlick } from './front-flicks';
import { groundDribble } from './ground-dribbles';
import { ordinaryTouches } from './ordinary-touches';
import { powerShot } from './power-shots';
import { shot } from './shots';

const SHOOTER = 0;
const MATE = 1;
const FOE = 2;
const PLAYERS = [{}, { y: -3000 }, { team: 1 as const, y: 4900 }];
const at = (second: number) => Math.round(second * SECOND);
const touch = ([player, second]: [number, number]) => ({ player, frame: at(second) });

function flip(second: number, degrees: number, player = SHOOTER) {
  const angle = (degrees * Math.PI) / 180;
  return { player, frame: at(second), torque: dodgeTorque(-Math.sin(angle), Math.cos(angle), false) };
}

function carry(from: number, to: number, more: Partial<BallCarry> = {}): BallCarry {
  return {
    player: SHOOTER,
    startFrame: at(from),
    endFrame: at(to),
    start: from,
    end: to,
    duration: to - from,
    surfaceTime: { ground: to - from, wall: 0, air: 0 },
    startSurface: 'ground',
    endSurface: 'ground',
    ending: 'other',
    ...more,
  };
}

describe('shots', () => {
  interface Shots {
    touches?: [player: number, second: number][];
    ball?: object;
    credited?: Partial<CounterEvent>;
    /** Scored by the shooter, in seconds. */
    goal?: number;
  }

  const shotsOf = ({ touches = [[SHOOTER, 1]], ball, credited, goal }: Shots) =>
    shot
      .detect(
        madeTimeline(10 * SECOND, {
          ball: { y: 2000, z: 200, vy: 2000, ...ball },
          players: PLAYERS,
          touches: touches.map(touch),
          counterEvents: credited ? [{ kind: 'shot', player: SHOOTER, frame: at(2), ...credited }] : [],
          goals: goal === undefined ? [] : [{ frame: at(goal), team: 0, scorer: SHOOTER }],
        }),
      )
      .map(({ from, frame, details: { gameShot, goal, onTarget } }) => {
        const marks = { gameShot, goal, onTarget };
        return [from / SECOND, frame / SECOND, ...Object.keys(marks).filter(mark => marks[mark as never])];
      });

  test.each<[string, Shots, unknown[]]>([
    ['fly at the goal', {}, [[1, 1, 'onTarget']]],
    ['may pass near it', { ball: { x: 1700 } }, [[1, 1]]],
    [
      'are off target when the ball comes back off the frame',
      { ball: { vy: since(2, -500, 2000) } },
      [[1, 1]],
    ],
    ['are none far beside it', { ball: { x: 1800 } }, []],
    ['are none from the own half', { ball: { y: -1, vy: 4000 } }, []],
    [
      'count from anywhere when the game counts them',
      { ball: { y: -1 }, credited: {} },
      [[1, 1, 'gameShot', 'onTarget']],
    ],
    ['are not credited to an old touch', { ball: { y: -1 }, credited: { frame: at(4.25) } }, []],
    [
      'are one in quick succession',
      {
        touches: [
          [SHOOTER, 1],
          [SHOOTER, 1.5],
        ],
      },
      [[1, 1.5, 'onTarget']],
    ],
    [
      'are two otherwise',
      {
        touches: [
          [SHOOTER, 1],
          [SHOOTER, 1.625],
        ],
      },
      [
        [1, 1, 'onTarget'],
        [1.625, 1.625, 'onTarget'],
      ],
    ],
    ['score', { goal: 6 }, [[1, 1, 'goal', 'onTarget']]],
    [
      'keep the credit of the first touch',
      {
        touches: [
          [SHOOTER, 1],
          [SHOOTER, 2.5],
        ],
        ball: { x: 1700 },
        credited: { frame: at(1.5) },
      },
      [
        [1, 1, 'gameShot', 'onTarget'],
        [2.5, 2.5],
      ],
    ],
    [
      'score through nobody else',
      {
        goal: 6,
        touches: [
          [SHOOTER, 1],
          [MATE, 2],
        ],
      },
      [
        [1, 1, 'onTarget'],
        [2, 2, 'onTarget'],
      ],
    ],
  ])('%s', (_, shots, found) => {
    expect(shotsOf(shots)).toEqual(found);
  });
});

describe('a power shot', () => {
  test.each<[string, { angle?: number; hit?: number; foe?: number; carried?: number }, number]>([
    ['follows a forward flip', {}, 1],
    ['may be half sideways', { angle: -67 }, 1],
    ['is no side flip', { angle: 68 }, 0],
    ['comes within half a second', { hit: 1.53 }, 0],
    ['is no 50/50', { foe: 1.53 }, 0],
    ['is no flick', { carried: 0.625 }, 0],
    ['can follow a dribble', { carried: 0.59 }, 1],
  ])('%s', (_, { angle = 0, hit = 1.25, foe, carried }, count) => {
    const timeline = madeTimeline(4 * SECOND, {
      players: PLAYERS,
      dodges: [flip(1, angle)],
      touches: [touch([SHOOTER, hit]), ...(foe === undefined ? [] : [touch([FOE, foe])])],
      carries: carried === undefined ? [] : [carry(0, carried)],
    });
    expect(powerShot.detect(timeline)).toHaveLength(count);
  });
});

test.each([
  ['own', -2000, null],
  ["opponents'", 2000, false],
])('a hard hit out of the %s half that nobody plays: %s', (_, y, success) => {
  const timeline = madeTimeline(6 * SECOND, {
    ball: { y, vx: 2000 },
    players: PLAYERS,
    dodges: [flip(1, 0)],
    touches: [touch([SHOOTER, 1.25])],
  });
  expect(powerShot.detect(timeline)[0].success).toBe(success);
});

test('a front flick is judged by where its touch sends the ball', () => {
  const timeline = madeTimeline(8 * SECOND, {
    ball: { y: 2000, z: 150, vy: since(3.25, 3000, 800) },
    players: PLAYERS,
    carries: [carry(1, 3)],
    dodges: [flip(3, 0)],
    touches: [touch([SHOOTER, 3.25])],
    goals: [{ frame: at(7.5), team: 0, scorer: SHOOTER }],
  });
  expect(frontFlick.detect(timeline)[0].details).toMatchObject({ payoff: 'goal', gain: 2200 });
});

describe('a dribble', () => {
  const onWall = (ground: number): Partial<BallCarry> => ({
    startSurface: 'wall',
    surfaceTime: { ground, wall: 2 - ground, air: 0 },
  });

  test.each<
    [string, Partial<BallCarry>, ReturnType<typeof flip> | undefined, dribbles: number, flicks: number]
  >([
    ['on the floor', {}, undefined, 1, 0],
    ['mostly on the wall is none', onWall(0.9), undefined, 0, 0],
    ['half on the wall is one', onWall(1), undefined, 1, 0],
    ['can end in a front flick', {}, flip(3.375, 0), 1, 1],
    ['that ends in another flick', {}, flip(3, 45), 1, 0],
    ["can precede a teammate's flip", {}, flip(3, 0, MATE), 1, 0],
    ['off the wall can end in a flick', onWall(0.5), flip(3, 0), 0, 1],
    ['all on the wall ends in none', onWall(0), flip(3, 0), 0, 0],
  ])('%s', (_, more, dodge, dribbles, flicks) => {
    const timeline = madeTimeline(6 * SECOND, {
      players: PLAYERS,
      carries: [carry(1, 3, more)],
      dodges: dodge ? [dodge] : [],
    });
    expect(groundDribble.detect(timeline)).toHaveLength(dribbles);
    expect(frontFlick.detect(timeline)).toHaveLength(flicks);
  });
});

test("ordinary touches are outside of the player's own attempts and carries", () => {
  const timeline = madeTimeline(10 * SECOND, {
    players: PLAYERS,
    carries: [carry(5, 6)],
    touches: (
      [
        [SHOOTER, 0.5],
        [SHOOTER, 1],
        [MATE, 1.5],
        [SHOOTER, 2.0625],
        [SHOOTER, 5.5],
        [SHOOTER, 7],
      ] as [number, number][]
    ).map(touch),
    goals: [{ frame: at(8), team: 0, scorer: SHOOTER }],
  });
  const attempt = { player: SHOOTER, from: at(1), to: at(2) } as never;
  expect(ordinaryTouches(timeline, [attempt])).toEqual([
    { touches: 2, impact: 1, goals: 1, goalImpacts: 1 },
    { touches: 1, impact: 0, goals: 0, goalImpacts: 0 },
    { touches: 0, impact: 0, goals: 0, goalImpacts: 0 },
  ]);
});
