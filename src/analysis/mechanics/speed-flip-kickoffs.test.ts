import { expect, test } from 'vitest';
import { dodgeTorque } from '../timeline/dodge-torque';
import { madeTimeline, SECOND } from '../timeline/made-timeline';
import { speedFlip } from './speed-flip-kickoffs';

const GO = SECOND;
const FLIP = 2 * SECOND;

interface Kickoff {
  /** Degrees of the first flip. */
  angle?: number;
  /** Degrees that the nose comes up after it. */
  nose?: number;
  /** Seconds after the flip. */
  landing?: number;
  /** Seconds after "go", if ever. */
  touch?: number;
}

function speedFlips({ angle = -45, nose = 0, landing = 1, touch = 2.5 }: Kickoff) {
  const radians = (angle * Math.PI) / 180;
  const isTaken = touch <= 5;
  const end = GO + Math.min(touch, 5) * SECOND;
  const isFlying = (frame: number) => frame >= FLIP && frame < FLIP + landing * SECOND;
  return speedFlip
    .detect(
      madeTimeline(12 * SECOND, {
        kickoff: frame => (frame >= GO && frame < end ? 1 : 0),
        players: [
          {
            x: -2048,
            y: -2560,
            z: frame => (isFlying(frame) ? 60 : 17),
            pitch: frame => (frame === FLIP + SECOND / 2 ? (nose * Math.PI) / 180 : 0),
          },
          { x: -256, y: -3840 },
        ],
        dodges: [
          { player: 0, frame: FLIP, torque: dodgeTorque(-Math.sin(radians), Math.cos(radians), false) },
        ],
        touches: isTaken ? [{ player: 0, frame: end }] : [],
      }),
    )
    .map(({ player, success }) => [player, success]);
}

test.each<[string, Kickoff, [number, boolean | null][]]>([
  ['is clean when cancelled and landed soon', {}, [[0, true]]],
  ['is not cancelled with the nose up', { nose: 20 }, [[0, false]]],
  ['is cancelled with the nose little up', { nose: 19 }, [[0, true]]],
  ['may lift the nose the higher the more it leads forward', { angle: 30, nose: 25 }, [[0, true]]],
  ['is not clean when the landing comes late', { landing: 1.25 }, [[0, false]]],
  ['is open without a landing', { landing: 2.5 }, [[0, null]]],
  ['is none straight ahead', { angle: 9 }, []],
  ['is none to the side', { angle: -81 }, []],
  ['is none when nobody takes the kickoff', { touch: 6 }, []],
])('a speed flip %s', (_, kickoff, found) => {
  expect(speedFlips(kickoff)).toEqual(found);
});
