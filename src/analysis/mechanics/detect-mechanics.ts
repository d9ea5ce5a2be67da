// Finds and judges the mechanics of a whole match.
import { mean } from '../../shared/numbers';
import type { MatchTimeline } from '../timeline/timeline';
import { detectAerials } from './aerials';
import { detectAirDribbles } from './air-dribbles';
import { reportAttempt } from './attempt';
import { boostManagement } from './boost-management';
import { detectClears } from './clears';
import { MECHANIC_DEFS, type MechanicId } from './definitions';
import { detectFiftyChallenges } from './fifty-challenges';
import { findFlights } from './flights';
import { accidentalResets, carResets, detectFlipResets } from './flip-resets';
import { detectFrontFlicks, detectGroundDribbles } from './ground-dribbles';
import {
  countAttempts,
  type MechanicEvent,
  type MechanicStats,
  type MechanicsReport,
  type PlayerMechanics,
} from './mechanics-report';
import { ordinaryTouches } from './ordinary-touches';
import { detectPowerShots } from './power-shots';
import { detectSaves } from './saves';
import { shadowDefence } from './shadow-defence';
import { detectShots } from './shots';
import { detectSpeedFlipKickoffs } from './speed-flip-kickoffs';
import { speedManagement } from './speed-management';
import { MECHANICS_VERSION } from './version';
import { detectWavedashes } from './wavedashes';

export function detectMechanics(timeline: MatchTimeline): MechanicsReport {
  const { players, dodgeResets } = timeline;
  const flights = players.flatMap((_, player) => findFlights(timeline, player));
  const attempts = [
    ...detectPowerShots(timeline),
    ...detectShots(timeline),
    ...detectSaves(timeline),
    ...detectClears(timeline),
    ...detectFiftyChallenges(timeline),
    ...detectAerials(timeline, flights),
    ...detectAirDribbles(timeline, flights),
    ...detectFlipResets(timeline),
    ...detectSpeedFlipKickoffs(timeline),
    ...detectWavedashes(timeline),
    ...detectGroundDribbles(timeline),
    ...detectFrontFlicks(timeline),
  ].sort((a, b) => a.frame - b.frame || a.player - b.player);
  const events = attempts.map(attempt => reportAttempt(timeline, attempt));
  const unavailable: MechanicId[] = dodgeResets ? [] : ['X1'];
  return {
    version: MECHANICS_VERSION,
    events,
    players: statsOfPlayers(timeline, events, unavailable),
    unavailable,
    baseline: ordinaryTouches(timeline, attempts),
  };
}

function statsOfPlayers(
  timeline: MatchTimeline,
  events: readonly MechanicEvent[],
  unavailable: readonly MechanicId[],
): PlayerMechanics[] {
  const measures: Partial<Record<MechanicId, MechanicStats[]>> = {
    V6: shadowDefence(timeline),
    G14: boostManagement(timeline),
    G15: speedManagement(timeline),
  };
  const fromCars = carResets(timeline);
  const accidental = accidentalResets(timeline);
  return timeline.players.map((_, player) => {
    const stats: PlayerMechanics = {};
    for (const { id } of MECHANIC_DEFS) {
      if (unavailable.includes(id)) continue;
      const own = events.filter(event => event.id === id && event.playerId === player);
      stats[id] = measures[id]?.[player] ?? countAttempts(own);
      if (id === 'X1') {
        stats[id].values = { carResets: fromCars[player], accidentalResets: accidental[player] };
      }
      if (id === 'K3') stats[id].values = kickoffValues(own);
    }
    return stats;
  });
}

/** What the player's speed flips have in common. */
function kickoffValues(kickoffs: readonly MechanicEvent[]): Record<string, number | null> {
  const cancelled = kickoffs.filter(({ details }) => details.cancelled);
  const fromCorner = kickoffs.filter(({ details }) => details.spawn === 'corner');
  return {
    recovery: meanDetail(cancelled, 'landedAfter'),
    flipHeight: meanDetail(kickoffs, 'flipHeight'),
    flipDelay: meanDetail(kickoffs, 'flipDelay'),
    cornerArrival: meanDetail(fromCorner, 'goToTouch'),
  };
}

/** Null when no attempt has it. */
function meanDetail(events: readonly MechanicEvent[], name: string): number | null {
  return mean(events.map(({ details }) => details[name]).filter(value => typeof value === 'number'));
}
