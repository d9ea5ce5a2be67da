import { expect, test } from 'vitest';
import { dodgeTorque } from './dodge-torque';

/** The torque of a dodge so many degrees to the right of straight ahead. */
function towards(degrees: number): [tx: number, ty: number] {
  const radians = (degrees * Math.PI) / 180;
  return [-Math.sin(radians), Math.cos(radians)];
}

test.each([
  [towards(0), 'forward', 0],
  [towards(22.5), 'forward', 22.5],
  [towards(22.6), 'diagonal', 22.6],
  [towards(-67.4), 'diagonal', -67.4],
  [towards(-90), 'left', -90],
  [[-1, 0], 'right', 90],
  [towards(157.5), 'back', 157.5],
  [towards(-160), 'back', -160],
  [[0, 0], 'none', null],
  [[0.005, 0.005], 'none', null],
] as const)('a torque of %j goes %s', ([tx, ty], direction, angle) => {
  expect(dodgeTorque(tx, ty, false)).toMatchObject({ direction, angle });
});
