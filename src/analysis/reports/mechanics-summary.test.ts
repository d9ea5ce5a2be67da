import { expect, test } from 'vitest';
import type { MatchAnalysis } from '../match/match-analysis';
import { MECHANIC_IDS } from '../mechanics/definitions';
import {
  countAttempts,
  type MechanicEvent,
  type MechanicsReport,
  type PlayerMechanics,
} from '../mechanics/mechanics-report';
import { madeGame } from './made-games';
import { mechanicsSummary } from './mechanics-summary';

/** An aerial of "me" at a second. */
function aerial(
  time: number,
  success: boolean | null,
  details: MechanicEvent['details'] = {},
): MechanicEvent {
  return {
    id: 'P1',
    playerId: 0,
    time,
    frame: 0,
    success,
    confidence: 1,
    details: { clock: 300 - time, ...details },
  };
}

function game(playedAt: number, events: MechanicEvent[], more: PlayerMechanics = {}): MatchAnalysis {
  const mechanics: MechanicsReport = {
    version: 6,
    events: [...events, { ...aerial(1, true), playerId: 1 }],
    players: [{ P1: countAttempts(events), ...more }],
    unavailable: [],
    baseline: [{ touches: 10, impact: 3, goals: 2, goalImpacts: 1 }],
  };
  return { ...madeGame({ playedAt }), mechanics };
}

const shadowing = (quality: number | null, goalSideShare: number | null): PlayerMechanics => ({
  V6: { attempts: 0, successes: 0, rate: null, quality, values: { goalSideShare } },
});

test('adds up the attempts of "me", the latest first', async () => {
  const { mechanics, ...totals } = await mechanicsSummary(
    [
      game(2, [aerial(5, true, { result: 'impact', payoff: 'goal' }), aerial(9, null)], shadowing(0.2, 0.5)),
      game(1, [aerial(7, false, { result: 'no-impact', payoff: 'kept' })], shadowing(null, null)),
      madeGame({ playedAt: 3 }),
      { ...madeGame(), unsupportedMode: 'Hoops' },
      madeGame({ mePlayer: null }),
    ],
    2,
  );
  expect(totals).toEqual({
    games: 2,
    waiting: 1,
    baseline: { touches: 20, impact: 6, goals: 4, goalImpacts: 2, games: 2 },
  });
  expect(mechanics.map(({ id }) => id)).toEqual(MECHANIC_IDS);
  const aerials = mechanics.find(({ id }) => id === 'P1')!;
  expect(aerials).toMatchObject({
    games: 2,
    attempts: 3,
    successes: 1,
    known: 2,
    attemptsPerGame: 1.5,
    rate: 0.5,
  });
  expect(aerials).toMatchObject({
    results: { impact: 1, 'no-impact': 1 },
    payoffs: { goal: 1, kept: 1 },
    noImpactPayoffs: { kept: 1 },
  });
  expect(aerials.points.map(({ playedAt, attempts }) => [playedAt, attempts])).toEqual([
    [1, 1],
    [2, 2],
  ]);
  expect(aerials.events.map(({ playedAt, time, clock }) => [playedAt, time, clock])).toEqual([
    [2, 9, 291],
    [2, 5, 295],
  ]);
  const shadow = mechanics.find(({ id }) => id === 'V6')!;
  expect(shadow).toMatchObject({ games: 2, quality: 0.2, qualityGames: 1, extras: { goalSideShare: 0.5 } });
  expect(mechanics.find(({ id }) => id === 'X1')).toMatchObject({
    games: 0,
    attemptsPerGame: null,
    rate: null,
  });
});
