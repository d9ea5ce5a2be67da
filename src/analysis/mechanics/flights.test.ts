import { expect, test } from 'vitest';
import { madeTimeline } from '../timeline/made-timeline';
import { findFlights } from './flights';

/** Frames are 1/32 s apart. The car is in the air, except in these frames. */
test.each([
  ['a short landing does not end a flight', [0, 20, 21, 22], [[1, 39, 'ground']]],
  [
    'a longer one does',
    [0, 20, 21, 22, 23],
    [
      [1, 19, 'ground'],
      [24, 39, 'ground'],
    ],
  ],
  [
    'play can begin in the air',
    [30, 31, 32, 33],
    [
      [0, 29, 'unknown'],
      [34, 39, 'ground'],
    ],
  ],
])('%s', (_, grounded, flights) => {
  const timeline = madeTimeline(40, { players: [{ z: frame => (grounded.includes(frame) ? 17 : 300) }] });
  expect(findFlights(timeline).map(({ start, end, launch }) => [start, end, launch])).toEqual(flights);
});

test('a stop in play ends a flight at once, and a wall is a place to leave from', () => {
  const timeline = madeTimeline(40, {
    live: frame => (frame === 30 ? 0 : 1),
    players: [
      {
        x: frame => (frame < 10 ? 4079 : 3000),
        z: frame => 500 + frame,
        roll: -Math.PI / 2,
        yaw: Math.PI / 2,
      },
    ],
  });
  expect(findFlights(timeline)).toMatchObject([
    { start: 10, end: 29, launch: 'wall', maxZ: 529 },
    { start: 31, launch: 'unknown' },
  ]);
});
