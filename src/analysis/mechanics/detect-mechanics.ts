// Finds and judges the mechanics of a whole match.
import type { MatchTimeline } from '../timeline/timeline';
import { reportAttempt } from './attempt';
import { MECHANIC_DEFS, type MechanicDef } from './definitions';
import {
  countAttempts,
  type MechanicEvent,
  type MechanicStats,
  type MechanicsReport,
  type PlayerMechanics,
} from './mechanics-report';
import { ordinaryTouches } from './ordinary-touches';
import { MECHANICS_VERSION } from './version';

export function detectMechanics(timeline: MatchTimeline): MechanicsReport {
  const shown = MECHANIC_DEFS.filter(def => def.kind === 'measure' || (def.isShown?.(timeline) ?? true));
  const attempts = shown
    .flatMap(def =>
      def.kind === 'attempts' ? def.detect(timeline).map(attempt => ({ ...attempt, id: def.id })) : [],
    )
    .sort((a, b) => a.frame - b.frame || a.player - b.player);
  const events = attempts.map(attempt => reportAttempt(timeline, attempt));
  const players = timeline.players.map((): PlayerMechanics => ({}));
  for (const def of shown) {
    for (const [player, stats] of statsOf(def, timeline, events).entries()) players[player][def.id] = stats;
  }
  return {
    version: MECHANICS_VERSION,
    events,
    players,
    unavailable: MECHANIC_DEFS.filter(def => !shown.includes(def)).map(({ id }) => id),
    baseline: ordinaryTouches(timeline, attempts),
  };
}

/** Per player. */
function statsOf(
  def: MechanicDef,
  timeline: MatchTimeline,
  events: readonly MechanicEvent[],
): MechanicStats[] {
  if (def.kind === 'measure') {
    return def.measureAll(timeline).map(measured => ({ attempts: 0, successes: 0, rate: null, ...measured }));
  }
  return timeline.players.map((_, player) => {
    const own = events.filter(({ id, playerId }) => id === def.id && playerId === player);
    const details = own.map(event => event.details);
    return { ...countAttempts(own), ...(def.values && { values: def.values(timeline, player, details) }) };
  });
}
