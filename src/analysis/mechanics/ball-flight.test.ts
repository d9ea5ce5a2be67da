import { expect, test } from 'vitest';
import { madeTimeline } from '../timeline/made-timeline';
import { goalCrossing } from './ball-flight';

const crossingOf = (ball: object) => goalCrossing(madeTimeline(1, { ball }), 0, 1, 3);

test.each([
  ['rolls into the goal', { y: 4000, z: 91.25, vy: 1000 }, { x: 0, z: 91.25, onTarget: true }],
  ['is already in', { y: 5200, z: 200, vy: 1 }, { t: 0, onTarget: true }],
  ['passes the post', { x: 800, y: 4000, z: 100, vx: 200, vy: 1000 }, { onTarget: false }],
  ['passes over the bar', { y: 4000, z: 600, vy: 3000, vz: 500 }, { onTarget: false }],
  ['bounces in under the bar', { y: 1120, z: 1000, vy: 2000 }, { onTarget: true }],
])('a ball %s', (_, ball, crossing) => {
  expect(crossingOf(ball)).toMatchObject(crossing);
});

test.each([
  ['at rest', { y: 5000, z: 100 }],
  ['on its way to the other goal', { y: 5000, z: 100, vy: -100 }],
  ['that takes too long', { y: 0, z: 100, vy: 1500 }],
  ['that meets a side wall before', { x: 3900, y: 4000, z: 100, vx: 500, vy: 1000 }],
])('a ball %s does not cross the line', (_, ball) => {
  expect(crossingOf(ball)).toBeUndefined();
});

test('the other goal lies the other way', () => {
  const timeline = madeTimeline(1, { ball: { x: 100, y: -4900, z: 100, vy: -2000 } });
  expect(goalCrossing(timeline, 0, 0, 3)).toMatchObject({ x: 100, onTarget: true });
});
