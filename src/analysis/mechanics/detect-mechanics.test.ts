import { describe, expect, test } from 'vitest';
import { dodgeTorque } from '../timeline/dodge-torque';
import { madeTimeline, SECOND } from '../timeline/made-timeline';
import { reportAttempt } from './attempt';
import { MECHANIC_IDS } from './definitions';
import { detectMechanics } from './detect-mechanics';
import type { MechanicEvent } from './mechanics-report';
import { decodeMechanics, encodeMechanics } from './stored-mechanics';

describe('the mechanics of a match', () => {
  /** Player 0 flips into a shot and scores; player 1 stood in the way. */
  const timeline = madeTimeline(20 * SECOND, {
    ball: { y: 2000, z: 100, vy: 2000 },
    players: [{ y: 1800 }, { team: 1, y: 4900 }],
    dodges: [{ player: 0, frame: SECOND, torque: dodgeTorque(0, 1, false) }],
    touches: [
      { player: 0, frame: 1.25 * SECOND },
      { player: 1, frame: 10 * SECOND },
    ],
    goals: [{ frame: 2 * SECOND, team: 0, scorer: 0 }],
  });
  const report = detectMechanics(timeline);

  test('are all attempts in order, counted for each player', () => {
    expect(report.events.map(({ id, playerId, success }) => [id, playerId, success])).toEqual([
      ['S2', 0, true],
      ['S1', 0, true],
      ['V1', 1, true],
    ]);
    expect(report.players.map(player => Object.keys(player))).toEqual([MECHANIC_IDS, MECHANIC_IDS]);
    expect(report.players[0].S1).toEqual({ attempts: 1, successes: 1, rate: 1 });
    expect(report.players[1].S1).toEqual({ attempts: 0, successes: 0, rate: null });
  });

  test('lack what the replay cannot show', () => {
    const old = detectMechanics({ ...timeline, dodgeResets: null });
    expect(old.unavailable).toEqual(['X1']);
    expect(old.players[0]).not.toHaveProperty('X1');
  });

  test('read back from the cache as they were', () => {
    const stored = JSON.parse(JSON.stringify(encodeMechanics(report)));
    expect(decodeMechanics(stored)).toEqual(report);
  });
});

test('an attempt that lacks a detail of a later one reads back without it', () => {
  const event = { id: 'S1', playerId: 0, time: 1, frame: 32, success: null, confidence: 1 } as const;
  const events: MechanicEvent[] = [
    { ...event, details: { x: 1 } },
    { ...event, details: { y: 'far', x: true } },
  ];
  const stored = encodeMechanics({ version: 6, events, players: [{}], unavailable: ['X1'] });
  const { events: read, ...rest } = decodeMechanics(stored);
  expect(read.map(({ details }) => details)).toEqual([
    { x: 1, y: null },
    { x: true, y: 'far' },
  ]);
  expect(rest.players[0].S1).toEqual({ attempts: 2, successes: 0, rate: null });
  expect(rest).not.toHaveProperty('baseline');
});

test('a report keeps as much of a number as says something', () => {
  const details = { a: 123.456, b: 0.125, c: Number.NaN, d: 'x', e: null, f: -149.5, g: -0.125 };
  const attempt = {
    id: 'S1',
    player: 0,
    frame: 1,
    from: 1,
    to: 1,
    success: true,
    confidence: 0.856,
    details,
  } as const;
  const reported = reportAttempt(madeTimeline(2, { clock: frame => 300 - frame }), attempt);
  expect(reported).toMatchObject({ playerId: 0, time: 0.03, confidence: 0.86 });
  expect(Object.entries(reported.details)).toEqual(
    Object.entries({ a: 123, b: 0.13, c: null, d: 'x', e: null, f: -149, g: -0.12, clock: 299 }),
  );
});
