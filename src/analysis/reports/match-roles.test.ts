import { expect, test } from 'vitest';
import type { MatchAnalysis } from '../match/match-analysis';
import { computeMatchStats } from '../stats/match-stats';
import { madeTimeline } from '../timeline/made-timeline';
import { inBase, rolesOf } from './match-roles';

const timeline = madeTimeline(32, {
  live: frame => (frame < 16 ? 1 : 0),
  players: [
    { team: 1 },
    { team: 0 },
    { team: 1 },
    { team: 0 },
    // Stands in for a moment, and is nobody's teammate or opponent.
    { team: 1, present: frame => (frame < 3 ? 1 : 0) },
  ],
});
const { players } = computeMatchStats(timeline);

test.each([
  [2, { me: players[2], teammates: [players[0]], opponents: [players[1], players[3]] }],
  [null, null],
  [5, null],
])('the roles around player %s', (mePlayer, roles) => {
  expect(rolesOf({ meta: { mePlayer }, players } as MatchAnalysis)).toEqual(roles);
});

test('a player in live play keeps the scoreboard, and without a live record everything', () => {
  const live = computeMatchStats(timeline, { timeBasis: 'live' }).players[0];
  const { timePlayed, boost, movement, positioning } = live;
  const stored = { ...players[0], live: { timePlayed, boost, movement, positioning } };
  expect(inBase(stored, 'live')).toMatchObject({ timePlayed: 0.5, core: stored.core, movement });
  expect(inBase(stored, 'match').timePlayed).toBe(1);
  expect(inBase(players[0], 'live')).toBe(players[0]);
});
