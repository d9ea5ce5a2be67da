import { describe, expect, test } from 'vitest';
import { detectCarries } from './ball-carries';
import { madeTimeline } from './made-timeline';

/** Frames are 1/32 s apart. The ball lies on the car's roof, or out of reach. */
test.each([
  ['half a second is a carry', [[10, 26]], [[10, 26]]],
  ['less is none', [[10, 25]], []],
  [
    'a break of a quarter second is bridged',
    [
      [10, 20],
      [28, 50],
    ],
    [[10, 50]],
  ],
  [
    'a longer break is not',
    [
      [10, 20],
      [29, 50],
    ],
    [[29, 50]],
  ],
])('%s', (_, held, expected) => {
  const isHeld = (frame: number) => held.some(([from, to]) => frame >= from && frame <= to);
  const ball = { x: (frame: number) => (isHeld(frame) ? 14 : 1000), z: 150 };
  const carries = detectCarries(madeTimeline(60, { ball, players: [{ z: 17 }] }));
  expect(carries.map(({ startFrame, endFrame }) => [startFrame, endFrame])).toEqual(expected);
});

test('a carry up a wall counts the time on each surface', () => {
  const onWall = (there: number, before: number) => (frame: number) => (frame >= 16 ? there : before);
  const timeline = madeTimeline(33, {
    ball: { x: onWall(3950, 4079), z: onWall(500, 150) },
    players: [{ x: 4079, z: onWall(500, 17), yaw: Math.PI / 2, roll: onWall(-Math.PI / 2, 0) }],
  });
  expect(detectCarries(timeline)).toMatchObject([
    { startSurface: 'ground', endSurface: 'wall', surfaceTime: { ground: 0.5, wall: 0.5, air: 0 } },
  ]);
});

describe('a carry ends with', () => {
  const END = 40;
  const CARRIER = 0;
  const MATE = 1;
  const FOE = 2;

  interface After {
    /** Who hits the ball and when. */
    hits?: Record<number, number[]>;
    /** uu/s that a hit adds. */
    power?: number;
    ballVz?: number;
    carZ?: number;
    dodge?: number;
    ballHitTeam?: number;
  }

  const endingOf = ({ hits = {}, power = 300, ballVz = 0, carZ = 17, dodge, ballHitTeam = 0 }: After) => {
    const hitFrames = Object.keys(hits).map(Number);
    const when = (player: number, hitting: number, otherwise: number) => (frame: number) =>
      hits[frame]?.includes(player) ? hitting : otherwise;
    const isOver = (frame: number) => frame > END;
    const timeline = madeTimeline(120, {
      ball: {
        z: frame => (isOver(frame) ? 250 : 150),
        vx: frame => power * hitFrames.filter(hit => hit <= frame).length,
        vz: frame => (isOver(frame) ? ballVz : 0),
      },
      players: [
        {
          team: 0,
          x: when(CARRIER, 100, 0),
          z: frame => when(CARRIER, 100, isOver(frame) ? carZ : 17)(frame),
        },
        { team: 0, x: when(MATE, 100, 3000), z: 250 },
        { team: 1, x: when(FOE, 100, 3000), z: 250 },
      ],
      dodges: dodge === undefined ? [] : [{ frame: dodge, player: CARRIER }],
      ballHitTeam: frame => (isOver(frame) ? ballHitTeam : 0),
    });
    const [{ ending, flickDodgeFrame }] = detectCarries(timeline);
    return flickDodgeFrame === undefined ? ending : `${ending} ${flickDodgeFrame}`;
  };

  test.each<[string, After, string]>([
    ['a flick when a dodge speeds the ball up', { dodge: 43, hits: { 44: [] }, power: 600 }, 'flick 43'],
    ['no flick when it barely does', { dodge: 43, hits: { 44: [] }, power: 300 }, 'other'],
    ['a pop when the car follows the ball up', { ballVz: 600, carZ: 120 }, 'pop'],
    ['no pop when it stays down', { ballVz: 600 }, 'other'],
    ["a loss at an opponent's touch", { hits: { 50: [FOE] } }, 'loss'],
    ['no loss when a teammate touches too', { hits: { 50: [MATE, FOE] } }, 'other'],
    ["a loss in spite of the carrier's last touch", { hits: { 43: [CARRIER], 50: [FOE] } }, 'loss'],
    ['no loss when the carrier touches again', { hits: { 50: [CARRIER], 60: [FOE] } }, 'other'],
    ['a loss when only the game saw the opponents touch', { ballHitTeam: 1 }, 'loss'],
    ['nothing when all that comes later', { hits: { 75: [FOE] } }, 'other'],
  ])('%s', (_, after, expected) => {
    expect(endingOf(after)).toBe(expected);
  });
});
