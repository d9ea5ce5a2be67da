import { describe, expect, test } from 'vitest';
import { madeTimeline, SECOND, since } from '../timeline/made-timeline';
import type { TimelinePlayer } from '../timeline/timeline';
import { boostManagement } from './boost-management';
import { speedManagement } from './speed-management';
import { wavedash } from './wavedashes';

type CarSketch = NonNullable<NonNullable<Parameters<typeof madeTimeline>[1]>['players']>[number];

const MINUTE = 60;
/** Everything that a car could run into is far away. */
const alone = (seconds: number, car: CarSketch) =>
  madeTimeline(seconds * SECOND, { ball: { y: 4000 }, players: [car] });

describe('boost', () => {
  const pressed = (from: number, frames: number) => (frame: number) =>
    frame >= from && frame < from + frames ? 1 : 0;

  test('is wasted at top speed', () => {
    const car = { boost: 100, boosting: pressed(0, 4 * SECOND), vx: since(3, 2290, 2000) };
    const [{ quality, values }] = boostManagement.measureAll(alone(MINUTE, car));
    expect(quality).toBeCloseTo(0.25, 10);
    expect(values.boostUsed).toBe(133);
  });

  test.each([
    ['0.34 s is a tap', 11, 100, [1, 1]],
    ['0.38 s is none', 12, 100, [1, 0]],
    ['an empty tank burns nothing', 11, 0.39, [0, null]],
  ])('%s', (_, frames, boost, [presses, tapShare]) => {
    const [{ quality, values }] = boostManagement.measureAll(
      alone(10, { boost, boosting: pressed(5, frames) }),
    );
    expect([quality, values.presses, values.tapShare]).toEqual([null, presses, tapShare]);
  });
});

describe('hard slowdowns', () => {
  const braking = { vx: since(10, 590, 1200) };

  test.each<[string, CarSketch, number]>([
    ['count once', braking, 1],
    ['need a loss of 600 uu/s', { vx: since(10, 601, 1200) }, 0],
    ['are none in a powerslide', { ...braking, powerslide: since(10, 1) }, 0],
    [
      'are none after a landing',
      { ...braking, z: frame => (frame > 9 * SECOND && frame < 9.75 * SECOND ? 300 : 17) },
      0,
    ],
    ['are none beside the ball', { ...braking, y: 3200 }, 0],
  ])('%s', (_, car, slowdowns) => {
    // A moving car's velocity is never twice the same.
    const vy = (frame: number) => frame % 7;
    const [{ values }] = speedManagement.measureAll(alone(MINUTE, { vy, ...car }));
    expect(values.slowdownsPerMin).toBe(slowdowns);
  });

  test('speed on the wheels is a share of the time on the wheels', () => {
    const car = { vx: since(45, 1500), z: since(30, 17, 300), boosting: since(50, 1) };
    const [{ quality, values }] = speedManagement.measureAll(alone(MINUTE, car));
    expect([quality, values.fastNoBoostShare]).toEqual([15 / 30, 5 / 30]);
  });
});

describe('a wavedash', () => {
  const FLIP = 2 * SECOND;
  interface Dash {
    z?: number;
    vz?: number;
    /** Seconds. */
    airtime?: number;
    landing?: number;
    /** uu/s */
    kick?: number;
    roll?: TimelinePlayer['roll'][number];
    x?: number;
  }

  const dashes = ({
    z = 100,
    vz = -200,
    airtime = 1,
    landing = 0.125,
    kick = 400,
    roll = 0,
    x = 0,
  }: Dash) => {
    const isUp = (frame: number) => frame > FLIP - airtime * SECOND && frame < FLIP + landing * SECOND;
    const timeline = madeTimeline(4 * SECOND, {
      ball: { y: 4000 },
      players: [
        {
          x,
          z: frame => (isUp(frame) ? z : 17),
          vz: frame => (isUp(frame) ? vz : 0),
          vx: frame => (frame > FLIP ? 1000 + kick : 1000),
          roll,
        },
      ],
      dodges: [{ player: 0, frame: FLIP }],
    });
    return wavedash.detect(timeline).map(({ success }) => success);
  };

  test.each<[string, Dash, boolean[]]>([
    ['lands on its wheels with a push', {}, [true]],
    ['fails without the push', { kick: 299 }, [false]],
    ['fails with a late landing', { landing: 0.28 }, [false]],
    ['is none that high', { z: 151 }, []],
    ['is none on the way up', { vz: 1 }, []],
    ['is none right after the jump', { airtime: 0.1875 }, []],
    ['is none on the side', { roll: 0.9 }, []],
    ['is none at a wall', { x: 3800 }, []],
  ])('%s', (_, dash, successes) => {
    expect(dashes(dash)).toEqual(successes);
  });
});
