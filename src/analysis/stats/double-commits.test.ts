import { describe, expect, test } from 'vitest';
import { hitsAt, madeTimeline, SECOND, since } from '../timeline/made-timeline';
import { computeCoachStats } from './coach-stats';
import { findDoubleCommits } from './double-commits';

describe('double commits', () => {
  test('staying at the ball together is one, coming back to it another', () => {
    const timeline = madeTimeline(12 * SECOND, {
      players: [{ x: 300 }, { x: frame => (frame >= 4 * SECOND && frame < 6 * SECOND ? 301 : -300) }],
    });
    // Who arrive together are seen together one frame later.
    expect(findDoubleCommits(timeline)).toEqual([
      { frame: 1, team: 0, players: [1, 0] },
      { frame: 6 * SECOND, team: 0, players: [0, 1] },
    ]);
    expect(computeCoachStats(timeline).teams[0].doubleCommitsPerMin).toBeCloseTo(10);
  });

  test('touches of teammates in quick succession are one, opponents and slow ones are none', () => {
    const hits = (second: number) =>
      madeTimeline(3 * SECOND, {
        touches: [
          { frame: 10, player: 0 },
          { frame: second, player: 1 },
        ],
        players: [{ x: 310 }, { x: 320 }],
      });
    expect(findDoubleCommits(hits(26))).toEqual([{ frame: 26, team: 0, players: [0, 1] }]);
    expect(findDoubleCommits(hits(27))).toEqual([]);
    const opponents = hits(26);
    opponents.players[1].team = 1;
    expect(findDoubleCommits(opponents)).toEqual([]);
  });

  const save = { frame: 2 * SECOND, player: 0, kind: 'save' } as const;
  test.each([
    ['a save by the own goal excuses it', -2000, { counterEvents: [save] }, true],
    ['not when they lose the ball', -2000, { counterEvents: [save], ballHitTeam: since(1, 1) }, false],
    ['nor farther up the field', -1700, { counterEvents: [save] }, false],
    ['nor a save by the opponents', -2000, { counterEvents: [{ ...save, player: 2 }] }, false],
    ['a clear excuses it too', since(1, -1000, -2000), {}, true],
    ['unless it is short', since(1, -1001, -2000), {}, false],
  ])('%s', (_, y, match, excused) => {
    const timeline = madeTimeline(4 * SECOND, {
      ...match,
      ball: { ...hitsAt(1), y },
      players: [
        { x: 160, y },
        { x: 170, y },
        { team: 1, y: 5000 },
      ],
    });
    expect(findDoubleCommits(timeline).map(hit => hit.frame)).toEqual(excused ? [] : [1]);
  });
});
