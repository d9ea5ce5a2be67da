import { expect, test } from 'vitest';
import { kickoffs } from './kickoffs';
import { madeTimeline, SECOND } from './made-timeline';

test('a kickoff is taken at the first touch, however late, by the nearest of each side', () => {
  const timeline = madeTimeline(40 * SECOND, {
    // The game gives up after 5 s: each time, play goes on without anyone having hit the ball.
    kickoff: frame => (frame % (20 * SECOND) < 5 * SECOND ? 1 : 0),
    live: frame => (frame % (20 * SECOND) < 15 * SECOND ? 1 : 0),
    players: [
      { team: 0, y: frame => (frame < 6 * SECOND ? -900 : -3000) },
      { team: 0, y: -1000 },
      { team: 1, y: 4000 },
    ],
    touches: [{ frame: 8 * SECOND, player: 1 }],
  });
  expect(kickoffs(timeline)).toEqual([{ go: 0, touch: 8 * SECOND, takers: [1, 2] }]);

  // Nobody touches the ball before play stops.
  timeline.touches = [{ frame: 30 * SECOND, player: 0 }];
  expect(kickoffs(timeline).map(({ go }) => go)).toEqual([20 * SECOND]);
});
