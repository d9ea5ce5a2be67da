import { describe, expect, it } from 'vitest';
import { madeTimeline } from '../timeline/made-timeline';
import { summarizeTimeline } from './game-timeline';

/**
 * One frame a second: 2 s of countdown, 20 s of play with a pause from 10 to 13, overtime from second 16.
 * The game's clock runs ten times as fast.
 */
const match = madeTimeline(23, {
  time: frame => frame,
  dt: 1,
  live: frame => (frame >= 2 && !(frame >= 10 && frame < 13) ? 1 : 0),
  inPlay: frame => (frame >= 10 && frame < 13 ? 0 : 1),
  clock: frame => 10 * (16 - frame),
  overtimeFrame: 16,
  players: [{ team: 0 }, { team: 1, present: frame => (frame >= 5 && frame < 8 ? 0 : 1) }],
  goals: [{ frame: 20, team: 1, scorer: null }],
  counterEvents: [
    { frame: 9, player: 0, kind: 'shot' },
    { frame: 20, player: 1, kind: 'goal' },
  ],
  demos: [
    { frame: 5, attacker: 0, victim: 1 },
    { frame: 9, attacker: null, victim: 0, attackerUnknown: true },
  ],
});

describe('the game timeline', () => {
  it('puts every event on played seconds and the game clock', () => {
    const { duration, events, minutes, overtime } = summarizeTimeline(match);
    expect(duration).toBe(18);
    expect(minutes.map(({ t, clock }) => [t, clock])).toEqual([
      [2, 120],
      [8, 60],
      [11, 0],
      [17, -60],
    ]);
    expect(overtime).toEqual({ from: 11, seconds: 60 });
    expect(events).toEqual([
      { t: 3, clock: 110, kind: 'demo', player: 0, victim: 1, team: 0 },
      { t: 7, clock: 70, kind: 'shot', player: 0, team: 0 },
      { t: 7, clock: 70, kind: 'demo', player: null, victim: 0, team: 1 },
      { t: 15, clock: -40, kind: 'goal', player: null, team: 1 },
    ]);
  });

  it('keeps one life through a goal replay and starts another after a demolition', () => {
    expect(summarizeTimeline(match).lifeSpans).toEqual([
      [[0, 18]],
      [
        [0, 3],
        [6, 18],
      ],
    ]);
  });
});
